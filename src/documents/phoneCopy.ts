import {
  answered,
  isOk,
  isSignedOut,
  isUndecided,
  silence,
  type ApiResponse,
} from '@/backend/answers'
import type { Id } from '@/backend/operations'
import {
  getTempStorageData,
  RECENT,
  removeTempStorageData,
  saveTempStorageData,
} from '@/platform/cache'
import {
  getStorage,
  removeStorage,
  setStorage,
  storageKeys,
  storageSettled,
} from '@/platform/storage'
import { parseAudio } from '@/records/audioLink'
import { lastKnown, lookAt } from '@/records/rewrite'
import { store } from '@/session/store'
import type { DocumentCells, FieldBackend } from '@/sheets/store/fieldBackend'
import type { OpenedDocument } from './openDocument'

/** How long an answer may take before the phone's copy stands in for it. */
const PATIENCE = 1500

export interface Heard<T> {
  answer: ApiResponse<T>
  /** Nobody answered in time, or could: this is what the phone kept of the last answer. */
  isKept: boolean
  /** What the back end said in the end. */
  heard: Promise<ApiResponse<T>>
}

/** An answer of the back end, which `keep` stores, or on a bad line the last good one. */
export async function heardOrKept<T>(
  name: string,
  call: Promise<ApiResponse<T>>,
  patience = PATIENCE,
  keep = (data: T) => saveTempStorageData(name, data),
): Promise<Heard<T>> {
  const { uid } = store
  const heard = answered(call).then((answer) => {
    if (store.uid !== uid) return answer // signed out meanwhile: nothing of the document stays
    if (isOk(answer)) keep(answer.data)
    else if (!isUndecided(answer) && !isSignedOut(answer)) removeTempStorageData(name)
    return answer
  })
  const kept = getTempStorageData<T>(name)
  const wait = new Promise<ApiResponse<T>>((done) => setTimeout(() => done(silence), patience))
  const answer = await (kept ? Promise.race([heard, wait]) : heard)
  return kept && isUndecided(answer)
    ? { answer: { code: 0, msg: 'success', data: kept }, isKept: true, heard }
    : { answer, isKept: false, heard }
}

/** What an answer was kept under a name for has changed since: the next visit on a bad line begins with it. */
export const keepAnswer = (name: string, data: unknown) => saveTempStorageData(name, data)

/** The phone's copy of a document, if there is one, learns what was written to its article. */
export function renewCopy(id: Id, change: (kept: OpenedDocument) => Partial<OpenedDocument>) {
  const name = `document-${id}`
  const kept = getTempStorageData<OpenedDocument>(name)
  if (kept) keepAnswer(name, { ...kept, ...change(kept) })
}

/**
 * The kind that a document was made as, for a host that opens it: what the host keeps may say another,
 * and counts only for a record that doesn't say.
 */
export async function kindMadeAs(id: Id, kept: string): Promise<string> {
  const copy = lastKnown(id)?.info ?? getTempStorageData<OpenedDocument>(`document-${id}`)?.article
  const answer = copy ? undefined : await lookAt(id)
  const article = isOk(answer) ? answer.data.info : copy
  return parseAudio(article?.audio).kind || kept
}

interface RawField {
  k: string
  version: number
  uidLast?: string | number
  content?: unknown
}
interface RawFields {
  extFields?: RawField[]
}

/**
 * The cells of a document with a copy on the phone, which follows everything read and written. The copy
 * is big and comes after a while: until then each accepted text is kept beside it, so that no reload
 * shows a cell without the text that was just written there.
 */
export function keptFields(backend: FieldBackend, name: string) {
  const fields = new Map<string, RawField>()
  const { uid } = store
  const start = `${RECENT}${name}-`
  let isKept = false
  /** All cells, from an answer that came too late for one reading: it is for the next. */
  let late: ApiResponse<RawFields> | undefined

  const besides = () =>
    storageKeys()
      .filter((key) => key.startsWith(start))
      .map((key) => getStorage<RawField>(key))
      .filter((field) => field !== '')

  function learn(list: readonly RawField[]) {
    for (const field of list) {
      const known = fields.get(field.k)
      if (!known || known.version <= field.version) fields.set(field.k, field)
    }
  }

  /** `isHeard`: the back end has just told all this, so that nothing depends on the copy. */
  async function keep(isHeard = false) {
    if (!fields.size || store.uid !== uid) return
    // Another page of the same document may know more.
    if (!isHeard) learn(getTempStorageData<RawFields>(name)?.extFields ?? [])
    const saved = new Map(fields)
    saveTempStorageData(name, { extFields: [...saved.values()] })
    if (!(await storageSettled()) && !isHeard) return
    for (const { k, version } of besides()) {
      if (version <= (saved.get(k)?.version ?? 0)) removeStorage(start + k)
    }
  }

  const kept: FieldBackend = {
    async all() {
      const before = [...(getTempStorageData<RawFields>(name)?.extFields ?? []), ...besides()]
      const call = backend.all() as Promise<ApiResponse<RawFields>>
      // The copy goes on only with what the page takes in: else nobody learns whose text went meanwhile.
      const found = await heardOrKept(name, call, PATIENCE, () => {})
      const answer = (found.isKept && late) || found.answer
      isKept = answer !== late && found.isKept
      late = undefined
      if (found.isKept) void found.heard.then((heard) => (late = isOk(heard) ? heard : late))
      if (!isOk(answer)) return answer
      const extFields = isKept ? [] : (answer.data?.extFields ?? [])
      learn(extFields)
      // An answer may have left before the last texts arrived.
      learn(isKept ? before : besides())
      if (!isKept) void keep(true)
      const versions = new Map(extFields.map(({ k, version }) => [k, version]))
      const newer = [...fields.values()].filter(
        ({ k, version }) => version > (versions.get(k) ?? 0),
      )
      return { ...answer, data: { extFields, newer, before } satisfies DocumentCells }
    },
    async changed(since) {
      const answer = await backend.changed(since)
      if (Array.isArray(answer.data)) learn(answer.data as RawField[])
      return answer
    },
    async set(...cell) {
      const answer = await backend.set(...cell)
      const field = answer.data as RawField | null
      if (!field || typeof field !== 'object' || !('k' in field)) return answer
      learn([field])
      // What arrived although its answer was lost comes back with a refusal.
      if (String(field.uidLast) === uid && store.uid === uid) setStorage(start + field.k, field)
      return answer
    },
    create: (cells) => backend.create(cells),
  }
  return {
    backend: kept,
    /** Whether the cells shown are the phone's copy, which may be old. */
    get isKept() {
      return isKept
    },
    keep: () => keep(),
  }
}
