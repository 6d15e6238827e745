import { isOk, isStale, isUndecided, type ApiResponse } from '@/backend/answers'
import { unsentKey } from '@/text/ids'
import { oneByOne } from '@/text/oneByOne'
import { hasOthersPrivate } from '../core/cellHtml'
import { parseField, type FieldContent, type FieldRecord } from '../core/fields'
import { holdsText, lastOf, leaveTrace, mergeTexts, sourceOf } from '../core/mergeTexts'
import { changedContent, wasUnseen, writerOf } from '../core/writers'
import type { FieldBackend } from './fieldBackend'

export interface Clock {
  now(): number
  /** Runs something later; the result takes it back. */
  after(milliseconds: number, run: () => void): () => void
  /** The same for another try, which comes sooner when the line returns. */
  retry(milliseconds: number, run: () => void): () => void
}

/** Where unsent texts outlive the page. */
export interface Keeper {
  get(key: string): unknown
  set(key: string, value: unknown): void
  remove(key: string): void
  keys(): string[]
}

export type Written =
  /** As it was stored: others may have written there before the answer came. */
  | { readonly state: 'accepted'; readonly as?: FieldRecord }
  /** Merged: the text now holds what others wrote too, and goes out once more. */
  | { readonly state: 'unheard' | 'merged' }
  | { readonly state: 'refused'; readonly answer: ApiResponse }
  | { readonly state: 'conflict'; readonly theirs: FieldRecord }

/**
 * What becomes of a typed text when somebody else has written in its cell meanwhile: it takes the place of
 * theirs, which they get back to copy; both are joined; or theirs stays.
 */
export type Stale = 'mine' | 'join' | 'theirs'

/** What somebody typed and the back end hasn't accepted yet. */
interface Draft {
  change: FieldContent
  /** The record that the typing goes on from. */
  version: number
  text: string
  /**
   * The texts that went without an answer, and the own one that it goes on from: one of them in the record
   * says that it arrived.
   */
  sent: readonly string[]
  /** When it was typed; none for a text of an earlier visit. */
  typed?: number
  failures: number
  /** Others wrote the same words: it waits until its author closes the cell, and then asks them. */
  isDisputed?: boolean
  /** Its author chose it over the words of others, who may still be writing there: they hear of it. */
  isChosen?: boolean
  cancel?: () => void
}

/** A text that has lost its place and waits for the person to decide. */
export interface LostText {
  readonly change: FieldContent
  /** The text that it grew from. */
  readonly from?: string
  /** It stood in the document and went unseen: it can only be copied. */
  readonly wasSent?: boolean
}

export interface WriterOptions {
  readonly backend: FieldBackend
  readonly uid: string
  /** Begins the keys of kept texts; names the document. */
  readonly name: string
  readonly clock: Clock
  readonly keeper: Keeper
  readonly stale: (key: string) => Stale
  /** Somebody has the cell open on this phone: no other words come under their caret. */
  readonly isInHand?: (key: string) => boolean
  /** The newest record of each cell that the back end is known to hold. */
  readonly stored: Map<string, FieldRecord>
  readonly learn: (record: FieldRecord) => void
  readonly done: (k: string, result: Written, draft: LostText) => void
}

const PAUSE = 1000
const PATIENCE = 20_000
const LONGEST_RETRY = 30_000
const ATTEMPTS = 5
/** Ends the keys of lost texts: what is typed in the cell meanwhile has a key of its own. */
const LOST = '~'
/** A text that took longer than this no longer replaces what others wrote since. */
const FRESH = 60_000

/** True when the change takes nothing away that somebody typed. */
const holdsAll = ({ data }: FieldContent, theirs: FieldContent) =>
  data === undefined || holdsText(data, theirs.data ?? '')

/** True when the record says all this already. */
const holds = ({ content }: FieldRecord, change: FieldContent) =>
  (Object.keys(change) as (keyof FieldContent)[]).every((name) => content[name] === change[name])

let writers = 0
/** The writer that a document was opened or written with last: others leave newer texts to it. */
const newest = new Map<string, number>()
export const hasWriter = (uid: string, document: string) => newest.has(unsentKey(uid, document, ''))

/**
 * Saves cells one by one. Each cell has one write under way; what is typed meanwhile follows with the
 * version that the write gave back. A text counts as unsaved until it is accepted, and outlives the
 * page.
 */
export function createCellWriter(options: WriterOptions) {
  const { backend, uid, clock, keeper, stored } = options
  const drafts = new Map<string, Draft>()
  let isRestored = false
  /** Lost texts that were told already. */
  const told = new Set<string>()
  const id = ++writers
  const keptKey = (k: string) => unsentKey(uid, options.name, k)
  const lostKey = (k: string) => keptKey(`${k}${LOST}`)
  /** Whoever writes on an earlier page again goes on from there. */
  const lead = () => newest.set(keptKey(''), id)
  const isNewest = () => newest.get(keptKey('')) === id
  lead()

  /** The answer, or nothing when none came in time. */
  function heard<T>(call: Promise<T>): Promise<T | undefined> {
    return new Promise((resolve) => {
      const cancel = clock.after(PATIENCE, () => resolve(undefined))
      const end = (answer?: T) => {
        cancel()
        resolve(answer)
      }
      call.then(end, () => end())
    })
  }

  /** Texts that are joined tell from which one they grew, so that no part is joined twice. */
  function traces(k: string, { data }: FieldContent, known?: FieldRecord): FieldContent {
    const { data: before = '', earlier } = known?.content ?? {}
    if (data === undefined || data === before || options.stale(k) !== 'join') return {}
    return { earlier: leaveTrace(before, earlier) }
  }

  /** Changes some fields of a record, whatever version it has by now, unless somebody's text must stay. */
  async function put(k: string, draft: Draft): Promise<Written> {
    const { change, typed, text, sent } = draft
    // What was sent before may be what the record holds now: that is no one else's text.
    const own = [text, change.data, ...sent]
    const isOld = typed === undefined || Math.abs(clock.now() - typed) > FRESH
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      const known = stored.get(k)
      const theirs = known?.content.data ?? ''
      const isSeen = !known || own.includes(theirs) || holdsAll(change, known.content)
      // What the same person wrote elsewhere isn't old either, and a newer page decides by itself.
      const staysAnyway = () =>
        isOld || !isNewest() || writerOf(known!) === uid || hasOthersPrivate(theirs, uid, uid)
      if (!isSeen && (options.stale(k) !== 'mine' || staysAnyway())) {
        return { state: 'conflict', theirs: known }
      }
      const unheard = isSeen ? undefined : draft.version
      const content = {
        ...changedContent(known, change, uid, draft.isChosen ? known!.version - 1 : unheard),
        ...traces(k, change, known),
      }
      const answer = await heard(backend.set(k, JSON.stringify(content), known?.version ?? 0))
      if (!answer) return { state: 'unheard' }
      const record = parseField(answer.data)
      if (record) options.learn(record)
      if (isOk(answer)) return { state: 'accepted', as: record }
      if (!isStale(answer) || !record) return { state: 'refused', answer }
      // An earlier attempt arrived although its answer was lost.
      if (holds(record, content)) return { state: 'accepted', as: record }
    }
    return { state: 'unheard' }
  }

  function keep(k: string, { change, version, text, sent }: Draft) {
    if (!isNewest()) return
    try {
      keeper.set(keptKey(k), { change, version, text, sent })
    } catch (error) {
      console.error('an unsent text was not kept', error) // the store is full: it is still sent
    }
  }

  function forget(k: string, change: FieldContent) {
    drafts.get(k)?.cancel?.()
    drafts.delete(k)
    // A page opened since may have read the document before this text arrived there: it needs it.
    if (!isNewest()) return
    // Another window may have kept something newer.
    const kept = keeper.get(keptKey(k)) as Draft | '' | undefined
    if (kept && kept.change.data === change.data) keeper.remove(keptKey(k))
  }

  const send = (k: string) =>
    oneByOne(`cells-${id} ${k}`, async () => {
      const draft = drafts.get(k)
      // A cell of a row that is still being added waits until the row is there.
      if (!draft || !(stored.has(k) || draft.change.isuse)) return
      draft.cancel?.()
      draft.isDisputed = false
      const { change } = draft
      if (change.data !== undefined && !draft.sent.includes(change.data)) {
        draft.sent = [change.data, ...draft.sent]
      }
      keep(k, draft)
      let result = await put(k, draft)
      if (drafts.get(k) !== draft) return
      const both = result.state === 'conflict' && isNewest() && merged(k, draft, result.theirs)
      if (both) {
        drafts.delete(k)
        edit(k, both, 0, draft)
        result = { state: 'merged' }
      }
      let text: LostText = { change }
      const isFallen = result.state === 'refused' && isUndecided(result.answer)
      if (isFallen || result.state === 'unheard') {
        // Its author hears once that the back end fell over it.
        if (draft.failures) result = { state: 'unheard' }
        const wait = Math.min(2 ** draft.failures++ * 2000, LONGEST_RETRY)
        if (isNewest()) draft.cancel = clock.retry(wait, () => void send(k))
      } else if (result.state === 'conflict') {
        // Nobody is stopped in the middle of a word: it goes out once more when the hand rests.
        if (draft.change !== change) return
        draft.isDisputed = options.stale(k) !== 'theirs' && options.isInHand?.(k)
        if (draft.isDisputed) return
        text = strand(k)!
      } else if (result.state === 'accepted') {
        draft.failures = 0
        draft.isChosen = false
        draft.text = change.data ?? draft.text
        draft.sent = [draft.text]
        // Others may have written since: that text is still unseen where the typing goes on.
        draft.version = (result.as ?? stored.get(k))?.version ?? draft.version
        if (draft.change === change) forget(k, change)
      }
      options.done(k, result, text)
    })

  /** The text that a draft and what others have made of its cell both grew from, as far as it is known. */
  function originOf(draft: Draft, theirs: FieldRecord | undefined): string {
    const { change, text, sent, version } = draft
    const { data: other = '', earlier } = theirs?.content ?? {}
    if (theirs && wasUnseen(version, theirs) && !holdsText(other, text)) {
      return ''
    }
    const own = [change.data ?? '', ...sent]
    const last = lastOf([text, ...own], earlier)
    return last ?? sourceOf(other, [text, ...own.filter((one) => holdsText(other, one))])
  }

  /** A long text joined with what others wrote meanwhile; nothing when the person has to decide. */
  function merged(k: string, draft: Draft, theirs: FieldRecord) {
    const { change } = draft
    if (change.data === undefined || options.stale(k) !== 'join') return undefined
    const origin = originOf(draft, theirs)
    const both = [theirs.content.data ?? '', change.data] as const
    // Who was writing there goes on with the word that the other phone saw the beginning of.
    const [first, second] = draft.sent.includes(origin) ? both.toReversed() : both
    const data = mergeTexts([origin], first!, second!)
    return data === undefined ? undefined : { ...change, data }
  }

  const lostTexts = (k: string) => (keeper.get(lostKey(k)) || []) as LostText[]
  const toldKey = (k: string, { change }: LostText) => `${k}${LOST}${change.data}`

  /** Keeps a text that has lost its place until somebody decides. False when a newer page tells it. */
  function lose(k: string, lost: LostText): boolean {
    if (!isNewest()) return false
    told.add(toldKey(k, lost))
    const others = lostTexts(k).filter(({ change }) => change.data !== lost.change.data)
    try {
      keeper.set(lostKey(k), [...others, lost])
    } catch (error) {
      console.error('a lost text was not kept', error) // the store is full: it is still told
    }
    return true
  }

  const lostOf = (k: string, draft: Draft): LostText => ({
    change: draft.change,
    from: originOf(draft, stored.get(k)),
  })

  /** Gives a text up without forgetting it. */
  function strand(k: string): LostText | undefined {
    const draft = drafts.get(k)
    if (!draft) return undefined
    const lost = lostOf(k, draft)
    lose(k, lost)
    forget(k, draft.change)
    return lost
  }

  /** Somebody writes where an earlier visit left a text that wasn't taken up yet: it is told with the rest. */
  function setAside(k: string) {
    const left = keeper.get(keptKey(k)) as Draft | ''
    const text = left && left.change.data
    if (!text || holdsText(stored.get(k)?.content.data ?? '', text)) return
    keeper.set(lostKey(k), [...lostTexts(k), lostOf(k, left)])
  }

  /** The last argument says when it was typed, and which texts were sent on the way to it. */
  function edit(
    k: string,
    change: FieldContent,
    pause: number,
    { typed, sent = [], isChosen }: Partial<Draft>,
  ) {
    let draft = drafts.get(k)
    if (!draft) {
      if (!isRestored) setAside(k)
      const known = stored.get(k)
      const text = known?.content.data ?? ''
      const own = known && writerOf(known) === uid ? [text, ...sent] : sent
      draft = { change, version: known?.version ?? 0, text, sent: own, failures: 0 }
      drafts.set(k, draft)
    }
    draft.change = { ...draft.change, ...change }
    draft.typed = typed
    draft.isChosen ||= isChosen
    draft.cancel?.()
    draft.cancel = clock.after(pause, () => void send(k))
    keep(k, draft)
  }

  /** True when nobody else's text stands where the draft shall go. */
  const isUntouched = ({ version, uidLast, content }: FieldRecord, { change, ...draft }: Draft) =>
    version <= draft.version ||
    (content.data ?? '') === draft.text ||
    (uidLast === uid && draft.sent.includes(content.data ?? '')) ||
    holdsAll(change, content)

  /** Unsent texts of an earlier visit: those to send now, and those that have lost their place. */
  function restore() {
    if (!isNewest()) return []
    isRestored = true
    const start = keptKey('')
    const found: { k: string; lost: LostText }[] = []
    const names = keeper.keys().filter((name) => name.startsWith(start))
    for (const key of names.filter((name) => !name.endsWith(LOST))) {
      const k = key.slice(start.length)
      if (drafts.has(k)) continue
      const draft = keeper.get(key) as Draft
      const record = stored.get(k)
      const both = record && merged(k, draft, record)
      const sent = [draft.text, ...draft.sent]
      if (record && holds(record, draft.change)) {
        keeper.remove(key)
        options.done(k, { state: 'accepted' }, { change: draft.change })
      } else if (record ? isUntouched(record, draft) : draft.change.isuse) {
        edit(k, draft.change, 0, { sent })
      } else if (both) edit(k, both, 0, { sent })
      else {
        const lost = lostOf(k, draft)
        lose(k, lost)
        keeper.remove(key)
        found.push({ k, lost })
      }
    }
    for (const key of names.filter((name) => name.endsWith(LOST) && name !== lostKey(''))) {
      const k = key.slice(start.length, -LOST.length)
      for (const lost of lostTexts(k).filter((one) => !told.has(toldKey(k, one)))) {
        told.add(toldKey(k, lost))
        found.push({ k, lost })
      }
    }
    return found
  }

  return {
    /** Texts that arrived in cells which others may have taken away before. */
    lastArrived: () => (keeper.get(lostKey('')) || []) as [k: string, html: string][],
    keepArrived(texts: ReadonlyMap<string, string>) {
      if (!isNewest()) return
      try {
        if (texts.size) keeper.set(lostKey(''), [...texts])
        else keeper.remove(lostKey(''))
      } catch {
        // The store is full: they are told as long as the page is open.
      }
    },
    drafts: drafts as ReadonlyMap<string, Readonly<Pick<Draft, 'change' | 'isDisputed'>>>,
    edit(k: string, change: FieldContent, pause = PAUSE) {
      lead()
      edit(k, change, pause, { typed: clock.now() })
    },
    restore,
    heard,
    strand,
    lose,
    /** Decides about a lost text, by default the last one: sends it after all, or drops it. */
    settle(k: string, mine: boolean, html?: string) {
      const texts = lostTexts(k)
      const text = texts.findLast(({ change }) => html === undefined || change.data === html)
      if (!text) return
      const others = texts.filter((one) => one !== text)
      if (others.length) keeper.set(lostKey(k), others)
      else keeper.remove(lostKey(k))
      if (!mine) return
      lead()
      edit(k, text.change, 0, { typed: clock.now(), isChosen: stored.has(k) })
    },
    /** Sends everything now: the page hides, or the network is back. */
    async flush(keys: Iterable<string> = drafts.keys()) {
      await Promise.all([...keys].map(send))
    },
  }
}
