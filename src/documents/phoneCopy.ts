import {
  answered,
  isOk,
  isSignedOut,
  NO_ANSWER,
  silence,
  type ApiResponse,
} from '@/backend/answers'
import { getTempStorageData, removeTempStorageData, saveTempStorageData } from '@/platform/cache'
import { store } from '@/session/store'
import type { FieldBackend } from '@/sheets/store/fieldBackend'

/** How long an answer may take before the phone's copy stands in for it. */
const PATIENCE = 1500

export interface Heard<T> {
  answer: ApiResponse<T>
  /** Nobody answered in time: this is what the phone kept of the last answer. */
  isKept: boolean
  /** What the back end said in the end. */
  heard: Promise<ApiResponse<T>>
}

/** An answer of the back end, or on a bad line the last good one. */
export async function heardOrKept<T>(
  name: string,
  call: Promise<ApiResponse<T>>,
  patience = PATIENCE,
): Promise<Heard<T>> {
  const { uid } = store
  const heard = answered(call).then((answer) => {
    if (store.uid !== uid) return answer // signed out meanwhile: nothing of the document stays
    if (isOk(answer)) saveTempStorageData(name, answer.data)
    else if (answer.code !== NO_ANSWER && !isSignedOut(answer)) removeTempStorageData(name)
    return answer
  })
  const kept = getTempStorageData<T>(name)
  const wait = new Promise<ApiResponse<T>>((done) => setTimeout(() => done(silence), patience))
  const answer = await (kept ? Promise.race([heard, wait]) : heard)
  return kept && answer.code === NO_ANSWER
    ? { answer: { code: 0, msg: 'success', data: kept }, isKept: true, heard }
    : { answer, isKept: false, heard }
}

interface RawField {
  k: string
  version: number
  content?: unknown
}

/** The cells of a document with a copy on the phone, which follows everything read and written. */
export function keptFields(backend: FieldBackend, name: string) {
  const fields = new Map<string, RawField>()
  const { uid } = store
  let isKept = false

  function learn(answer: ApiResponse): ApiResponse {
    const data = answer.data as { extFields?: RawField[] } | RawField[] | RawField | null
    const list = Array.isArray(data) ? data : data && 'k' in data ? [data] : (data?.extFields ?? [])
    for (const field of list) {
      const known = fields.get(field.k)
      if (!known || known.version <= field.version) fields.set(field.k, field)
    }
    return answer
  }

  const kept: FieldBackend = {
    async all() {
      const heard = await heardOrKept(name, backend.all())
      isKept = heard.isKept
      return learn(heard.answer)
    },
    changed: async (since) => learn(await backend.changed(since)),
    set: async (...cell) => learn(await backend.set(...cell)),
    create: (cells) => backend.create(cells),
  }
  return {
    backend: kept,
    /** Whether the cells shown are the phone's copy, which may be old. */
    get isKept() {
      return isKept
    },
    keep() {
      if (fields.size && store.uid === uid)
        saveTempStorageData(name, { extFields: [...fields.values()] })
    },
  }
}
