import { signPrivate } from '../core/cellHtml'
import { allCells, changeCells, mapCells } from '../core/cells'
import {
  changeAround,
  findSheet,
  mapSheets,
  readGroups,
  sheetsOf,
  writeGroups,
  type Groups,
  type StoredGroups,
} from '../core/contentGroups'
import { keepSame } from '../core/keepSame'
import { keepWords, takeUp, type EarlierTexts } from '../core/keepWords'
import { insert, move, without } from '../core/listEdits'
import type { Cell, CellChange, Sheet, SheetEdit } from '../core/model'
import { nameCells } from '../core/nameCells'
import type { Random } from '../core/orderKeys'
import { isBlankHtml } from '@/text/html'
import type { DocumentStore, Outcome, SheetNews } from './sheetStore'

export interface ContentStoreOptions {
  readonly uid: string
  readonly random: Random
  /** Something is to be saved: the host asks for the records when that is due. */
  readonly changed: () => void
}

export interface ContentStore extends DocumentStore {
  /** The groups as they are to be stored. */
  records(): StoredGroups
  /** The records of this moment are on their way: call the result once they are stored. */
  sending(): () => void
  /** Takes in what another device has stored. What isn't accepted yet is done again there. */
  reset(stored: StoredGroups): void
  /** What may be stored of the cells that have another text by now, for `restore`. */
  earlier(): EarlierTexts
  /**
   * Takes up what an earlier visit left unsaved. When the document is newer by now (`isSame` is false),
   * each text goes to its cell.
   */
  restore(records: StoredGroups, earlier: EarlierTexts, isSame: boolean): void
  /** True while something isn't accepted yet. */
  readonly unsaved: boolean
}

/** Something that was done since the last save, to be done again on what others stored meanwhile. */
type Step = (now: Groups, sent?: (key: string) => readonly string[]) => Groups

const REMEMBERED = 5

/** A cell as it was stored before somebody wrote in it. */
const before = (cell: Cell, earlier: EarlierTexts): Cell =>
  earlier[cell.key] ? { ...cell, html: earlier[cell.key]![0] ?? '' } : cell

const unnamed = (sheet: Sheet) => mapCells(sheet, (cell) => ({ ...cell, key: '' }))

const textsIn = (groups: Groups) =>
  new Map(
    sheetsOf(groups)
      .flat()
      .flatMap(allCells)
      .map(({ key, html }) => [key, html]),
  )

/** All sheets inside the content of a document, which its host saves as a whole. */
export function createContentStore(
  first: StoredGroups,
  { uid, random, changed }: ContentStoreOptions,
): ContentStore {
  const listeners = new Set<(news: SheetNews) => void>()
  let stored = readGroups(first)
  let groups = stored
  let shown = sheetsOf(groups)
  let steps: Step[] = []
  /** What was sent since the last answer. */
  let sent: { readonly texts: ReadonlyMap<string, string>; readonly steps: ReadonlySet<Step> }[] =
    []
  const sentWith = (step: Step) => (key: string) =>
    sent.flatMap(({ texts, steps }) => (steps.has(step) && texts.get(key)) || [])
  /** What an earlier visit left unsaved, and may have sent. */
  let left: EarlierTexts = {}
  /** The last step, while one types on in the same cell. */
  let typing: { readonly key: string; change: CellChange } | undefined

  // Two devices never make the same name.
  const device = `n${Math.floor(random() * 36 ** 5).toString(36)}.`
  let names = 0
  const newName = () => device + (++names).toString(36)

  const tell = (news: SheetNews) => listeners.forEach((listener) => listener(news))
  const find = (title: string, among = groups) => {
    const sheet = findSheet(among, title)
    return sheet?.title.key === title ? sheet : undefined
  }

  function show(next: Groups, news: SheetNews) {
    groups = next
    shown = sheetsOf(groups)
    tell(news)
  }

  function put(step: Step): Outcome {
    const next = step(groups)
    if (next === groups) return { ok: false, msg: '' }
    typing = undefined
    steps.push(step)
    show(next, { type: 'shape' })
    changed()
    return { ok: true, msg: '' }
  }

  /** An edit of one sheet, which was made on `seen`. */
  function sheetStep(seen: Sheet, edit: SheetEdit): Step {
    const title = seen.title.key
    const given = new Map<string, string>()
    const nameOf = (cell: string) => {
      if (!given.has(cell)) given.set(cell, newName())
      return given.get(cell)!
    }
    /** True when it is there already: its answer was lost. */
    const isDone = (sheet: Sheet) => {
      const names = [...given.values()]
      return allCells(sheet).some(({ key }) => names.some((name) => key.endsWith(name)))
    }
    return (now, sent) => {
      const sheet = find(title, now)
      if (sheet && given.size && isDone(sheet)) return now
      const next = sheet && nameCells(edit(sheet), nameOf)
      if (!next || next === sheet) return now
      const result = sheet === seen ? next : keepWords(seen, sheet, next, sent)
      return result ? changeAround(now, title, (list, at) => list.with(at, result)) : now
    }
  }

  /** Words that were never stored, in cells that another device took away. `old` are the stored ones. */
  function tellLost(before: Groups, old: ReadonlyMap<string, string>) {
    const now = textsIn(groups)
    const lost = [...textsIn(before)].filter(
      ([key, html]) => !now.has(key) && old.get(key) !== html && !isBlankHtml(html),
    )
    const mine = lost.map(([, html]) => html).join('')
    if (lost[0]) tell({ type: 'conflict', key: lost[0][0], mine, theirs: '' })
  }

  return {
    get groups() {
      return shown
    },
    get unsaved() {
      return steps.length > 0
    },
    // The layout has no place for the big columns of a two-level sheet.
    holds: (kind) => kind !== 'dan2',
    sheet: find,
    edit(key, { html, ...look }) {
      const sheet = findSheet(groups, key)
      const change = html === undefined ? look : { ...look, html: signPrivate(html, uid) }
      const next = sheet && changeCells(sheet, new Map([[key, change]]))
      if (!next || next === sheet) return
      if (typing?.key === key) typing.change = { ...typing.change, ...change }
      else {
        const typed = { key, change }
        typing = typed
        steps.push(sheetStep(sheet, (now) => changeCells(now, new Map([[key, typed.change]]))))
      }
      show(
        changeAround(groups, key, (list, at) => list.with(at, next)),
        { type: 'cells', keys: new Set([key]) },
      )
      changed()
    },
    async change(title, edit) {
      const sheet = find(title)
      return sheet ? put(sheetStep(sheet, edit)) : { ok: false, msg: '' }
    },
    async replace(title, next) {
      const old = find(title)
      if (!old) return { ok: false, msg: '' }
      // The sheet keeps its name and what the host noted on it.
      const { rest } = old
      const filled =
        next && nameCells({ ...next, title: { ...next.title, key: title }, rest }, newName)
      return put((now, sent) => {
        const sheet = find(title, now)
        if (!sheet) return now
        const result = sheet === old ? filled : keepWords(old, sheet, filled, sent)
        return changeAround(now, title, (list, at) => {
          if (result) return list.with(at, result)
          if (result === null) return without(list, at)
          // It got words that nobody saw when it went: it stays, beside the new one if there is one.
          const copy = filled && nameCells(unnamed(sheet), newName)
          return copy ? insert(list.with(at, filled), at + 1, copy) : list
        })
      })
    },
    async add(group, at, sheet) {
      const named = nameCells(unnamed(sheet), newName)
      return put((now) => {
        const list = now[group]
        if (!list || find(named.title.key, now)) return now
        return now.with(group, insert(list, at, named))
      })
    },
    move: async (title, step) =>
      put((now) => changeAround(now, title, (list, at) => move(list, at, at + step))),

    records: () => writeGroups(groups),
    sending() {
      typing = undefined
      const [base, now, done] = [stored, groups, new Set(steps)]
      sent = [...sent, { texts: textsIn(now), steps: done }].slice(-REMEMBERED)
      return () => {
        if (stored !== base) return
        stored = now
        sent = []
        left = {}
        steps = steps.filter((step) => !done.has(step))
      }
    },
    reset(records) {
      const [before, old] = [groups, textsIn(stored)]
      typing = undefined
      stored = readGroups(records)
      const now = steps.reduce((all, step) => step(all, sentWith(step)), stored)
      show(
        mapSheets(now, (sheet) => keepSame(find(sheet.title.key, before), sheet)),
        {
          type: 'shape',
        },
      )
      tellLost(before, old)
    },
    earlier() {
      const all = [textsIn(stored), ...sent.map(({ texts }) => texts)]
      const changed = [...textsIn(groups)].filter(([key, html]) => html !== all[0]?.get(key))
      return Object.fromEntries(
        changed.map(([key]) => {
          const [now = '', ...more] = all.map((texts) => texts.get(key) ?? '')
          // What was stored at that visit is behind what is stored now.
          const [, ...late] = left[key] ?? []
          return [key, [now, ...late, ...more]]
        }),
      )
    },
    restore(records, earlier, isSame) {
      const [base, mine] = [groups, readGroups(records)]
      left = earlier
      // The records may have grown from something newer than what shows.
      if (isSame)
        stored = mapSheets(mine, (sheet) => mapCells(sheet, (cell) => before(cell, earlier)))
      put((now, sent) => {
        if (isSame && now === base) return mine
        return mapSheets(now, (sheet) => {
          const own = findSheet(mine, sheet.title.key)
          return own ? takeUp(own, sheet, earlier, sent) : sheet
        })
      })
      tellLost(
        mine,
        new Map([...textsIn(mine)].map(([key, html]) => [key, earlier[key]?.[0] ?? html])),
      )
    },
    listen(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
