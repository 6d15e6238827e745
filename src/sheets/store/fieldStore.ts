import { isNone, isOk, isUndecided, type ApiResponse } from '@/backend/answers'
import { allCells, changeCells, isGrid } from '../core/cells'
import { signPrivate } from '../core/cellHtml'
import type { DocumentLayout } from '../core/documentLayout'
import { applyPlan, lookChange, type FieldPlan, type FieldRecords } from '../core/fieldChanges'
import { cellOf } from '../core/fieldLayout'
import { parseFields, type FieldContent, type FieldRecord } from '../core/fields'
import { keepSame } from '../core/keepSame'
import type { Cell, CellChanges, Sheet } from '../core/model'
import type { Random } from '../core/orderKeys'
import { holdsText } from '../core/mergeTexts'
import type { Planner } from '../core/sheetPlans'
import { isOthersText, isWrittenOver, writerOf } from '../core/writers'
import { createCellWriter, type Clock, type Keeper, type LostText, type Stale } from './cellWriter'
import type { DocumentCells, FieldBackend } from './fieldBackend'
import { createPlanWriter, done, insist, outcomeOf, overtaken, unheard } from './planWriter'
import type { DocumentStore, Outcome, SheetNews } from './sheetStore'

export interface FieldStoreOptions {
  readonly backend: FieldBackend
  readonly uid: string
  /** Names the document among the unsent texts kept on the phone. */
  readonly document: string
  readonly layout: DocumentLayout
  readonly stale: (key: string) => Stale
  readonly isInHand?: (key: string) => boolean
  /**
   * Asks whether texts may go that somebody wrote into what this person deletes, and that they have never
   * seen. By then they show.
   */
  readonly mayGo: (texts: string[]) => Promise<boolean>
  readonly clock: Clock
  readonly keeper: Keeper
  readonly random: Random
}

export interface FieldStore extends DocumentStore {
  /** Reads the document. The answer says whether it has cells (700: none yet). */
  load(): Promise<ApiResponse>
  refresh(): Promise<boolean>
  /** After a conflict: sends my text after all, or leaves theirs. By default the last of this cell. */
  settle(key: string, mine: boolean, text?: string): void
  isTaken(key: string): boolean
  /** True while something isn't accepted yet. */
  readonly unsaved: boolean
  /** True while some of that waits for an answer, and not for its author to close the cell. */
  readonly isWaiting: boolean
  /** Sends everything typed at once: when the page hides or closes, or the network is back. */
  flush(): Promise<void>
}

interface Change {
  readonly planner: Planner
  /** How often to look for the network before the change is taken back. */
  readonly tries?: number
  /** The texts that this person saw when they made the change. */
  readonly seen: ReadonlyMap<string, string>
  plan?: FieldPlan
}

interface Ending extends Outcome {
  /** Texts that the change would take away although this person has never seen them. */
  readonly unseen?: string[]
}

/** A minute: people write into a new row at once, also where the line is gone for a while. */
const PATIENT = 8

const sentLater: Outcome = { ok: false, msg: '网络不通，恢复后会自动保存', isKept: true }

/** How often others may be faster before a change gives way. */
const TURNS = 12

const nothingDone: Outcome = { ok: false, msg: '' }

const placeNames = ['isuse', 'show', 'paixu', 'x', 'y', 'pid', 'newpid'] as const
const lookNames = ['data', 'lsid', 'bgcolor', 'color', 'weight', 'theme']

/** The part of the edits that concerns looks, or the part that concerns place and visibility. */
function partOf(edits: FieldPlan['edits'], looks: boolean): FieldPlan['edits'] {
  const wanted = ([name]: [string, unknown]) => lookNames.includes(name) === looks
  return edits
    .map(({ k, change }) => ({
      k,
      change: Object.fromEntries(Object.entries(change).filter(wanted)),
    }))
    .filter(({ change }) => Object.keys(change).length > 0)
}

const withChange = (record: FieldRecord, change: FieldContent): FieldRecord => ({
  ...record,
  content: { ...record.content, ...change },
})

/** Sheets whose cells are versioned records of the document. */
export function createFieldStore(options: FieldStoreOptions): FieldStore {
  const { backend, clock, layout, random, uid } = options
  const stored = new Map<string, FieldRecord>()
  const changes: Change[] = []
  const listeners = new Set<(news: SheetNews) => void>()
  const waiting = new Map<string, ((outcome: Outcome) => void)[]>()
  /** Texts accepted since others were last heard: their cells may have been gone by then. */
  const arrived = new Map<string, string>()
  /** Cells that this person took away, whatever was written in them. */
  const dropped = new Set<string>()
  let groups: readonly (readonly Sheet[])[] = layout.read([])
  let last: Promise<unknown> = Promise.resolve()
  let writing = false
  // Two phones of one person may add something in the same moment.
  let stamps = Math.floor(random() * 36 ** 4)
  // The newest change in an answer that listed all up to then. Own writes don't count: others may
  // have written before them without our knowing.
  let listed = ''

  const tell = (news: SheetNews) => listeners.forEach((listener) => listener(news))

  // ---- what shows: what is stored, with everything on its way there ----

  function withDrafts(records: FieldRecords) {
    const result = new Map(records)
    for (const [k, { change }] of writer.drafts) {
      const record = result.get(k)
      if (record) result.set(k, withChange(record, change))
      else if (change.isuse) result.set(k, { k, version: 0, uidLast: uid, content: change })
    }
    return result
  }

  function records(count = changes.length): FieldRecords {
    return changes.slice(0, count).reduce<FieldRecords>((result, change) => {
      change.plan ??= change.planner(result)
      return change.plan ? withDrafts(applyPlan(result, change.plan)) : result
    }, withDrafts(stored))
  }

  function recordNow(k: string): FieldRecord | undefined {
    const record = stored.get(k)
    if (!record) return records().get(k)
    const draft = writer.drafts.get(k)
    return draft ? withChange(record, draft.change) : record
  }

  const find = (title: string, among = groups) =>
    among.flat().find((sheet) => sheet.title.key === title)

  function rebuild() {
    const old = new Map(groups.flat().map((sheet) => [sheet.title.key, sheet]))
    groups = layout
      .read(records().values())
      .map((group) => group.map((sheet) => keepSame(old.get(sheet.title.key), sheet)))
    tell({ type: 'shape' })
  }

  function show(looks: CellChanges) {
    const next = groups.map((group) => group.map((sheet) => changeCells(sheet, looks)))
    const isNew = next.some((group, at) =>
      group.some((sheet, place) => sheet !== groups[at]?.[place]),
    )
    if (!isNew) return
    groups = next
    tell({ type: 'cells', keys: new Set(looks.keys()) })
  }

  function showNow(keys: readonly string[]) {
    const looks = new Map<string, Cell>()
    for (const key of keys) {
      const record = recordNow(key)
      if (record) looks.set(key, cellOf(record))
    }
    show(looks)
  }

  /** Takes in newer records. Texts being typed stay; only what changed is told. */
  function take(fields: readonly FieldRecord[]) {
    const keys: string[] = []
    const over: FieldRecord[] = []
    let moved = false
    for (const field of fields) {
      const known = stored.get(field.k)
      if (known && known.version >= field.version) continue
      stored.set(field.k, field)
      if (known && isWrittenOver(known, field, uid)) over.push(known)
      if (!known || placeNames.some((name) => known.content[name] !== field.content[name])) {
        moved = true
      } else keys.push(field.k)
    }
    // While a change is being written, its own records come back one by one: it shows already.
    if (!moved || writing) showNow(keys)
    else replan()
    over.forEach(tellOver)
  }

  /** A text of this person went under one whose author had never seen it. */
  function tellOver({ k, content }: FieldRecord) {
    // Who writes on there takes the cell back.
    if (!writer.drafts.has(k)) tellSent(k, content.data ?? '')
  }

  /** A text that had arrived and is gone can still be copied. */
  function tellSent(k: string, data: string) {
    const lost = { change: { data }, wasSent: true }
    if (writer.lose(k, lost)) tellConflict(k, lost)
  }

  /** What is on its way is made anew for the document as it is now. */
  function replan() {
    for (const change of changes) change.plan = undefined
    rebuild()
    tellGone()
  }

  /** Cells that don't show any more although this person has just written in them. */
  function gone(): string[] {
    const own = new Set([...writer.drafts.keys(), ...arrived.keys()])
    if (!own.size) return []
    for (const { key } of groups.flat().flatMap(allCells)) own.delete(key)
    return [...own].filter((k) => !dropped.has(k))
  }

  /** What was just written doesn't vanish with a cell that somebody else takes away. */
  function tellGone() {
    const lost = gone()
    if (!lost.length) return
    const unsent = lost.filter((k) => writer.drafts.has(k))
    const sent = lost.filter((k) => !writer.drafts.has(k))
    // With a whole sheet many may go: one question for all of them.
    const mine = sent.map((k) => arrived.get(k)).join('')
    for (const k of lost) arrived.delete(k)
    writer.keepArrived(arrived)
    unsent.forEach(giveUp)
    if (sent[0]) tellSent(sent[0], mine)
  }

  // ---- texts ----

  /** A text that belongs to its author is joined with what they write on another phone. */
  function staleIn(k: string): Stale {
    const rule = options.stale(k)
    const record = stored.get(k)
    return rule === 'theirs' && record && writerOf(record) === uid ? 'join' : rule
  }

  const writer = createCellWriter({
    ...options,
    stale: staleIn,
    name: options.document,
    stored,
    learn: (record) => take([record]),
    done(k, result, text) {
      if (result.state === 'merged') return showNow([k])
      if (result.state !== 'accepted' || !writer.drafts.has(k)) {
        end(k, result.state === 'unheard' ? sentLater : outcomeOf(result))
      }
      if (result.state === 'accepted') {
        if (text.change.data) {
          arrived.set(k, text.change.data)
          writer.keepArrived(arrived)
        }
        showNow([k]) // others may have written on before the answer came
        tell({ type: 'saved', key: k })
        if (result.as && isWrittenOver(result.as, stored.get(k)!, uid)) tellOver(result.as)
      }
      if (result.state === 'refused') tell({ type: 'refused', key: k, answer: result.answer })
      if (result.state === 'conflict') tellConflict(k, text)
    },
  })

  function end(k: string, outcome: Outcome) {
    waiting.get(k)?.forEach((resolve) => resolve(outcome))
    waiting.delete(k)
  }

  /** A text that has lost its cell is no longer sent. */
  function giveUp(k: string) {
    const lost = writer.strand(k)!
    end(k, overtaken)
    tellConflict(k, lost)
  }

  /** Nobody misses a text whose cell its author took away, such as one that was refused. */
  function forget(k: string) {
    if (writer.strand(k)) writer.settle(k, false)
    arrived.delete(k)
    writer.keepArrived(arrived)
    end(k, nothingDone)
  }

  function tellConflict(k: string, { change, from, wasSent }: LostText) {
    showNow([k])
    const theirs = stored.get(k)?.content.data ?? ''
    const isOver = wasSent || staleIn(k) === 'theirs'
    tell({
      type: 'conflict',
      key: k,
      mine: change.data ?? '',
      theirs,
      ...(from && { from }),
      ...(isOver && { isOver }),
    })
  }

  /** Where texts of others stay, a text on its way there is told when it arrives. */
  function isTaken(k: string): boolean {
    const record = stored.get(k)
    if (!record || options.stale(k) !== 'theirs' || writer.drafts.has(k)) return false
    return isOthersText(record, uid)
  }

  /** The last letters before the cell closed. */
  function turnAway(k: string, data: string) {
    const lost = { change: { data } }
    if (writer.lose(k, lost)) tellConflict(k, lost)
  }

  async function writeLooks(edits: FieldPlan['edits']): Promise<Outcome> {
    const results = edits.map(({ k, change: { data, ...look } }) => {
      writer.edit(k, data === undefined ? look : { ...look, data: signPrivate(data, uid) }, 0)
      return new Promise<Outcome>((resolve) => {
        waiting.set(k, [...(waiting.get(k) ?? []), resolve])
      })
    })
    showNow(edits.map(({ k }) => k))
    return (await Promise.all(results)).find((outcome) => !outcome.ok) ?? done
  }

  // ---- shape ----

  const writePlan = createPlanWriter({
    backend,
    clock,
    uid,
    stored,
    heard: writer.heard,
    catchUp,
  })

  function takeList(list: unknown, newer: readonly unknown[] = []) {
    const fields = parseFields(list)
    for (const { dateUpdate = '' } of fields) if (dateUpdate > listed) listed = dateUpdate
    take([...fields, ...parseFields(newer)])
  }

  /**
   * Others have been heard since these texts arrived, and their cells still show. Whoever still writes in
   * one is told when it goes.
   */
  function stand(texts: ReadonlyMap<string, string>) {
    if (!texts.size) return
    for (const [k, text] of texts) {
      if (arrived.get(k) === text && !options.isInHand?.(k)) arrived.delete(k)
    }
    writer.keepArrived(arrived)
  }

  async function catchUp(): Promise<Outcome | undefined> {
    const before = new Map(arrived)
    const answer = await writer.heard(backend.changed(listed || undefined))
    if (!answer || isUndecided(answer)) return undefined
    if (!isOk(answer) && !isNone(answer)) return { ok: false, msg: answer.msg }
    takeList(answer.data)
    if (writing) return done
    tellGone() // the cell may have gone before the text was written: nothing moved since
    stand(before)
    return done
  }

  /** The cells that go with a change of shape. */
  function taken(plan: FieldPlan): string[] {
    const takes = ({ change }: FieldPlan['edits'][number]) =>
      change.show === false || change.isuse === false
    if (!plan.edits.some(takes)) return []
    const shown = (now: FieldRecords) => layout.read(now.values()).flat().flatMap(allCells)
    const remains = new Set(shown(applyPlan(stored, plan)).map(({ key }) => key))
    return shown(stored)
      .map(({ key }) => key)
      .filter((key) => stored.has(key) && !remains.has(key))
  }

  const shownTexts = () =>
    new Map(
      groups
        .flat()
        .flatMap(allCells)
        .map(({ key, html }) => [key, html]),
    )

  /** The text of a cell if it says more than this person saw there. */
  function unseenIn(k: string, seen: Change['seen']): string {
    const [text, known] = [stored.get(k)?.content.data ?? '', seen.get(k) ?? '']
    return text === known || holdsText(known, text) ? '' : text
  }

  async function run(change: Change): Promise<Ending> {
    for (let turn = 0; turn < TURNS; turn++) {
      const news = (await insist(clock, catchUp, Boolean, change.tries)) ?? unheard
      if (!news.ok) return news
      records(1)
      if (!change.plan) return overtaken
      const gone = taken(change.plan)
      const unseen = gone.map((k) => unseenIn(k, change.seen)).filter(Boolean)
      if (unseen.length) return { ...nothingDone, unseen }
      writing = true
      const outcome = await writePlan(change.plan, gone).finally(() => (writing = false))
      if (outcome !== 'stale') return outcome
      replan()
    }
    return overtaken
  }

  /** Shows a change at once, and writes it after those before it to the document as it is then. */
  async function submit(
    planner: Planner,
    plan = planner(records()),
    tries?: number,
  ): Promise<Outcome> {
    let ending = await attempt(planner, plan, tries)
    while (ending.unseen) {
      const seen = shownTexts()
      // An own text that waits or was refused may still hide what the question tells.
      for (const [k, { content }] of stored) {
        if (content.data && ending.unseen.includes(content.data)) seen.set(k, content.data)
      }
      if (!(await options.mayGo(ending.unseen))) return nothingDone
      ending = await attempt(planner, planner(records()), tries, seen)
    }
    return ending
  }

  async function attempt(
    planner: Planner,
    plan: FieldPlan | undefined,
    tries?: number,
    seen = shownTexts(),
  ): Promise<Ending> {
    if (!plan) return nothingDone
    const change: Change = { planner, plan, tries, seen }
    changes.push(change)
    rebuild()
    const left = gone()
    for (const k of left) dropped.add(k)
    const turn = last.then(() => run(change))
    last = turn.catch(() => {})
    let isDone = false
    try {
      const outcome = await turn
      isDone = outcome.ok
      return outcome
    } finally {
      changes.splice(changes.indexOf(change), 1)
      for (const k of left) {
        if (isDone) forget(k)
        else dropped.delete(k)
      }
      replan()
      sendIntoNewCells(new Set(change.plan?.created.map(({ k }) => k)))
    }
  }

  /** Texts typed into new cells wait until those are stored. Some never are. */
  function sendIntoNewCells(created: ReadonlySet<string>) {
    const now = records()
    for (const k of writer.drafts.keys()) {
      if (!now.has(k)) giveUp(k)
      else if (created.has(k)) void writer.flush([k])
    }
  }

  return {
    get groups() {
      return groups
    },
    get unsaved() {
      return writer.drafts.size > 0 || changes.length > 0
    },
    get isWaiting() {
      return changes.length > 0 || [...writer.drafts.values()].some((draft) => !draft.isDisputed)
    },
    holds: (kind) => kind !== 'write',
    sheet: (title) => find(title),

    edit(key, { html, ...look }) {
      if (html !== undefined && isTaken(key)) return turnAway(key, html)
      const record = recordNow(key)
      const change = html === undefined ? look : { ...look, html: signPrivate(html, uid) }
      // Flow sheets of older documents may lack a cell: the first text makes it.
      const fields = record
        ? lookChange(cellOf(record), change)
        : {
            ...layout.place(key),
            ...lookChange(cellOf({ k: key, version: 0, uidLast: '', content: {} }), change),
          }
      if (!Object.keys(fields).length) return
      writer.edit(key, fields)
      show(new Map([[key, change]]))
    },

    async change(title, edit) {
      const stamp = `${clock.now()}-${uid}-${++stamps}`
      // What shows may be older than the records while another change is on its way: its texts must not
      // come back.
      const planOf = (now: FieldRecords) => {
        const sheet = find(title, layout.read(now.values()))
        const next = sheet && edit(sheet)
        if (!sheet || !next || next === sheet) return undefined
        return layout.changes(now, sheet, next, { random, stamp })
      }
      const plan = planOf(records())
      if (!plan) return nothingDone
      // Looks are written like typed text; only place and visibility follow what others do meanwhile.
      const looks = writeLooks(partOf(plan.edits, true))
      if (!plan.created.length && !partOf(plan.edits, false).length) return looks
      // Every change of shape counts the title up. So a row that comes while a column does is made anew,
      // as wide as the others.
      const shapeOf = ({ created, edits }: FieldPlan) => ({
        created,
        edits: [...partOf(edits, false), { k: title, change: {} }],
      })
      const planner = (now: FieldRecords) => {
        const plan = planOf(now)
        return plan && shapeOf(plan)
      }
      const shape = submit(planner, shapeOf(plan), PATIENT)
      const outcomes = await Promise.all([looks, shape])
      return outcomes.find((outcome) => !outcome.ok) ?? done
    },

    async replace(title, sheet) {
      const flow = [find(title), sheet].find((one) => one && !isGrid(one))
      const outcome = await submit(layout.replace(title, sheet))
      // Its summary came or went with it: whoever keeps that elsewhere hears of it.
      if (outcome.ok && flow) tell({ type: 'saved', key: flow.summary.key })
      return outcome
    },
    add: (group, at, sheet) => submit(layout.add(group, at, sheet)),
    move: (title, step) => submit(layout.move(title, step)),

    isTaken,

    async load() {
      const answer = await backend.all()
      if (!isOk(answer)) return answer
      const { extFields, newer, before = [] } = (answer.data ?? {}) as DocumentCells
      for (const [k, text] of writer.lastArrived()) if (!arrived.has(k)) arrived.set(k, text)
      const earlier = new Map(arrived)
      takeList(extFields, newer)
      const found = writer.restore()
      showNow([...writer.drafts.keys()])
      for (const { k, lost } of found) tellConflict(k, lost)
      const older = before.filter(({ k, version }) => version !== stored.get(k)?.version)
      for (const mine of parseFields(older)) {
        const now = stored.get(mine.k)
        if (now && isWrittenOver(mine, now, uid)) tellOver(mine)
      }
      tellGone()
      if (extFields?.length) stand(earlier)
      return answer
    },
    refresh: async () => !!(await catchUp())?.ok,
    settle(key, mine, text) {
      writer.settle(key, mine, text)
      showNow([key])
    },
    flush: () => writer.flush(),
    listen(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
