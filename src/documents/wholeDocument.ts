import {
  answered,
  isNone,
  isOk,
  isUndecided,
  NO_ANSWER,
  refusedWords,
  type ApiResponse,
} from '@/backend/answers'
import type { Article, ArticleDetail } from '@/backend/operations'
import type { Change, Changing } from '@/records/rewrite'
import type { Clock, Keeper } from '@/sheets/store/cellWriter'
import { unsentKey } from '@/text/ids'
import { addSnapshot, autoBackup, dayKey, isSnapshotDue, snapshotKey } from './backups'
import { deviceGate, type Notes } from './deviceGate'

/** What a document keeps in its article's text, while it is open. */
export interface WholeContent {
  /** The text to store. */
  write(): string
  /** The text of this moment is on its way: the result is called once it is stored. */
  sending(): () => void
  /** Takes in what another device has stored. What isn't accepted yet stays, in its place there. */
  take(text: string): void
  readonly unsaved: boolean
  /** The state that a backup holds. */
  backup(): unknown
  /** Puts the state of a backup in the place of what is there, to be saved like any change. */
  bringBack(state: unknown): void
  /** What the phone keeps of it until it is accepted, and taking that up again: perhaps of two windows. */
  keep(): unknown
  restore(kept: unknown, isSame: boolean): void
}

export interface WholeBackend {
  read(): Promise<ApiResponse<ArticleDetail>>
  /** Asks for the change again when somebody else has written meanwhile (`records/rewrite`). */
  rewrite(change: Changing): Promise<ApiResponse>
  readonly notes: Notes
}

export type WholeNews =
  /** Another device is saving; whether that is still so. */
  | { readonly type: 'waiting'; readonly isWaiting: boolean }
  /** Another device's version came in: the page takes title, settings and pictures from it too. */
  | { readonly type: 'reloaded'; readonly article: ArticleDetail }
  | { readonly type: 'saved' }
  /** What was typed stays on the phone. */
  | { readonly type: 'refused'; readonly answer: ApiResponse }

export interface WholeOptions {
  readonly backend: WholeBackend
  readonly clock: Clock
  readonly keeper: Keeper
  readonly uid: string
  /** Names this opening of the document: two on one phone are two devices. */
  readonly deviceId: string
  /** Every ten minutes, or one a day. */
  readonly hasSnapshots: boolean | 'daily'
  /** What the person's other devices hear when it opens; by default that it was saved. */
  readonly begins?: 'save' | 'load'
  /** Fields of the article that follow from its content. */
  readonly fields?: (stored: Article) => Change
  /** Those that an earlier visit left unsaved with the content. */
  readonly restored?: (fields: Change) => void
  readonly tell: (news: WholeNews) => void
}

const SAVE = 2000
const KEEP = 300
const LONGEST_RETRY = 60_000

interface Kept {
  /** The opening that left it. */
  readonly by?: string
  readonly revision?: number
  readonly content: unknown
  readonly fields?: Change
}

/** What openings of a document left on the phone: two windows of one browser may be writing in it. */
export const leftStates = (kept: unknown) => [kept || []].flat() as Kept[]

/**
 * A document that is kept whole in its article's text, as its owner has it open. It begins with the
 * article as it was read, so nothing is saved that wasn't loaded. One save is on its way at a time and
 * at most one waits, which takes the newest state. A text stays on the phone until it is accepted.
 */
export function wholeDocument<C extends WholeContent>(
  article: ArticleDetail,
  open: (text: string, changed: () => void) => C,
  options: WholeOptions,
) {
  const { backend, clock, keeper, tell } = options
  const id = String(article.info.id)
  const keptKey = unsentKey(options.uid, 'whole', id)
  const gate = deviceGate(backend.notes, clock, id, options.deviceId, options.begins)
  const content = open(article.info.content, changed)
  /** The newest text of the article that this page took in or wrote. */
  let known: { text: string; revision?: number } = {
    text: article.info.content,
    revision: article.info.revision,
  }
  let attempt: { readonly text: string; readonly accepted: () => void } | undefined
  let lastSnapshot = clock.now()
  let isPrivate = false
  let isAnnounced = false
  let isClosed = false
  let failures = 0
  let cancelSave = () => {}
  let cancelKeep = () => {}

  // ---- the phone ----

  /** Keeps what is unsaved, also in place of what this opening has taken up from earlier ones. */
  function keep(takenUp: readonly Kept[] = []) {
    cancelKeep()
    const by = options.deviceId
    const all = leftStates(keeper.get(keptKey))
    const others = all.filter((one) => one.by !== by && !takenUp.some((left) => left.by === one.by))
    const isThere = others.length < all.length
    // After it was closed, a later opening may have gone on from there.
    if (isClosed && !isThere) return
    if (!content.unsaved) {
      if (others.length && isThere) keeper.set(keptKey, others)
      else if (isThere) keeper.remove(keptKey)
      return
    }
    const fields = options.fields?.(article.info)
    const own: Kept = { by, revision: known.revision, content: content.keep(), fields }
    try {
      keeper.set(keptKey, [...others, own])
    } catch (error) {
      console.error('an unsent document was not kept', error) // the store is full: it is still sent
    }
  }

  function changed() {
    if (!isAnnounced) {
      isAnnounced = true
      void gate.write('temp')
    }
    cancelKeep()
    cancelKeep = clock.after(KEEP, () => keep())
    saveIn(SAVE)
  }

  function saveIn(pause: number) {
    cancelSave()
    cancelSave = clock.after(pause, () => void save())
  }

  /** What was sent is known to be stored before anything else is read or sent. */
  const inTurn = (job: () => Promise<void>) => (last = last.then(job))
  let last = Promise.resolve()

  // ---- what others stored ----

  function settle() {
    if (!attempt) return
    attempt.accepted()
    attempt = undefined
  }

  /** Takes in a newer text; the sheets as they were go into a backup. */
  function take({ info }: ArticleDetail): boolean {
    // Without revisions, the text itself says whether it is another.
    if (info.revision && info.revision <= (known.revision ?? 0)) return false
    const isNew = info.content !== known.text
    known = { text: info.content, revision: info.revision }
    if (!isNew) return false
    // An answer may have been lost: then it is this page's own text.
    if (info.content === attempt?.text) {
      settle()
      return false
    }
    const before = content.backup()
    content.take(info.content)
    attempt = undefined // it never arrived, or others have gone on from it
    void autoBackup(backend.notes, id, before, clock.now())
    return true
  }

  async function takeNewest(): Promise<void> {
    const answer = await answered(backend.read())
    if (!isOk(answer)) return
    const isNew = take(answer.data)
    await gate.write('load')
    if (isNew) tell({ type: 'reloaded', article: answer.data })
  }

  /** Lets another device finish first, and takes in what it saved. */
  async function giveWay(): Promise<void> {
    const others = await gate.others()
    if (!others || isClosed) return
    tell({ type: 'waiting', isWaiting: true })
    if (others === 'temp') await gate.wait(() => isClosed)
    await inTurn(takeNewest)
    tell({ type: 'waiting', isWaiting: false })
  }

  let giving: Promise<void> | undefined
  const check = () => (giving ??= giveWay().finally(() => (giving = undefined)))

  // ---- saving ----

  function change(stored: ArticleDetail, snapshot?: string): Change | undefined {
    if (take(stored)) tell({ type: 'reloaded', article: stored })
    if (!content.unsaved) return undefined
    attempt = { text: content.write(), accepted: content.sending() }
    keep() // with what is being sent: a page that closes now gets no answer
    return {
      ...options.fields?.(stored.info),
      ...(isPrivate && { isDraft: true }),
      ...(snapshot && listSnapshot(stored, snapshot)),
      content: attempt.text,
    }
  }

  function listSnapshot({ extJson = {} }: ArticleDetail, key: string): Change {
    const saveTempStamps = addSnapshot(extJson.saveTempStamps, key, clock.now())
    return { postJsonString: JSON.stringify({ ...extJson, saveTempStamps }) }
  }

  function takeSnapshot(): string | undefined {
    const now = clock.now()
    if (options.hasSnapshots !== true || !isSnapshotDue(lastSnapshot, now)) return undefined
    const key = snapshotKey(id, now)
    void answered(backend.notes.set(key, JSON.stringify(content.backup())))
    return key
  }

  /** The day of which this page knows that its snapshot stands. */
  let keptDay = ''
  async function keepDay() {
    const key = dayKey(id, clock.now())
    if (options.hasSnapshots !== 'daily' || key === keptDay) return
    const text = JSON.stringify({ deviceId: options.deviceId, data: content.backup() })
    const known = await answered(backend.notes.get(key))
    const isKept = isNone(known) ? isOk(await answered(backend.notes.set(key, text))) : isOk(known)
    if (isKept) keptDay = key
  }

  async function write(): Promise<void> {
    cancelSave()
    if (!content.unsaved) return
    keep()
    const snapshot = takeSnapshot()
    const answer = await answered(backend.rewrite((stored) => change(stored, snapshot)))
    if (isOk(answer)) {
      failures = 0
      isPrivate = false // once it is stored, its author may publish it again
      if (snapshot) lastSnapshot = clock.now()
      if (attempt) known = { text: attempt.text, revision: revisionOf(answer) ?? known.revision }
      settle()
      keep()
      isAnnounced = content.unsaved
      await gate.write('save')
      void keepDay()
      return tell({ type: 'saved' })
    }
    const isLater = isUndecided(answer)
    if (isLater && !isClosed) saveIn(Math.min(LONGEST_RETRY, SAVE * 2 ** ++failures))
    // That the back end fell over it, its author hears once.
    if (answer.code === NO_ANSWER || (isLater && failures > 1)) return
    tell({ type: 'refused', answer })
    // Words that may not be published are still their author's.
    if (refusedWords(answer).length && !isPrivate) {
      isPrivate = true
      saveIn(0)
    }
  }

  let waiting: Promise<void> | undefined
  const send = () =>
    (waiting ??= inTurn(() => {
      waiting = undefined
      return write()
    }))

  async function save(): Promise<void> {
    if (content.unsaved) await check()
    await send()
  }

  return {
    content,
    /** Once the page listens: takes up what an earlier visit couldn't save. */
    start() {
      const left = leftStates(keeper.get(keptKey))
      if (!left.length) return void gate.begin()
      left.forEach(({ revision = 0, content: kept, fields }, at) => {
        // Without a network the page began with a copy, which may be older than what was left here.
        const isFirst = !known.text.trim() // only its title or its place has changed since
        const isSame = isFirst || (revision > 0 && revision >= (known.revision ?? 0))
        // Else the answer to a save that was on its way would count as another phone's text.
        if (revision > (known.revision ?? 0)) known = { text: '', revision }
        content.restore(kept, isSame && at === 0)
        if (isSame && at === 0 && fields) options.restored?.(fields)
      })
      keep(left)
      changed()
    },
    /** An answer that came after the phone's copy was opened in its place. */
    learn: (newer: ArticleDetail) =>
      inTurn(async () => {
        if (take(newer)) tell({ type: 'reloaded', article: newer })
      }),
    /** Looks whether another device has written, such as when a cell opens. */
    check,
    save,
    /** Sends what is unsaved without waiting for anybody: when the page hides, or the network is back. */
    flush() {
      keep()
      return send()
    },
    close() {
      keep()
      isClosed = true
      return send()
    },
  }
}

export type WholeDocument = ReturnType<typeof wholeDocument>

const revisionOf = ({ data }: ApiResponse) => (data as { revision?: number } | null)?.revision
