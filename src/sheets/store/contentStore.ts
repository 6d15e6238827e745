import { signPrivate } from '../core/cellHtml'
import { changeCells, mapCells } from '../core/cells'
import {
  changeAround,
  findSheet,
  isSheet,
  mapSheets,
  readGroups,
  sheetsOf,
  writeGroups,
  type Groups,
  type StoredGroups,
} from '../core/contentGroups'
import { keepSame } from '../core/keepSame'
import { insert, move, without } from '../core/listEdits'
import { cellsOf, mergeGroups } from '../core/mergeSheets'
import type { Sheet } from '../core/model'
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
  /** Shows records of an earlier moment. Cells keep their names: other phones may be writing in them. */
  bringBack(records: StoredGroups): void
  /** What `restore` needs beside the records. */
  left(): LeftSheets
  /**
   * Takes up what an earlier visit left unsaved. When the document is newer by now (`isSame` is false),
   * both are joined.
   */
  restore(records: StoredGroups, left: LeftSheets, isSame: boolean): void
  /** True while something isn't accepted yet. */
  readonly unsaved: boolean
}

/** How the sheets were stored before somebody wrote in them. */
export interface LeftSheets {
  /** Cells with another text by now: the stored one, and behind it those that were sent since. */
  readonly earlier: Readonly<Record<string, readonly string[]>>
  /** The stored sheets; those in which only texts of cells have changed are only named. */
  readonly shapes?: StoredGroups
}

/** All of a sheet but the texts in its cells. */
const frameOf = (sheet: Sheet) => JSON.stringify(mapCells(sheet, (cell) => ({ ...cell, html: '' })))

function shapesOf(was: Groups, now: Groups): StoredGroups {
  const records = writeGroups(was)
  return was.map((list, group) =>
    list.map((entry, at) => {
      const own = isSheet(entry) && findSheet(now, entry.title.key)
      const isNamed = own && (own === entry || frameOf(own) === frameOf(entry))
      return isNamed ? entry.title.key : records[group]![at]
    }),
  )
}

const readShapes = (shapes: StoredGroups, now: Groups): Groups =>
  readGroups(shapes).map((list) =>
    list.map((entry) => (isSheet(entry) ? entry : (findSheet(now, String(entry.record)) ?? entry))),
  )

const unnamed = (sheet: Sheet) => mapCells(sheet, (cell) => ({ ...cell, key: '' }))

/** All sheets inside the content of a document, which its host saves as a whole. */
export function createContentStore(
  first: StoredGroups,
  { uid, random, changed }: ContentStoreOptions,
): ContentStore {
  const listeners = new Set<(news: SheetNews) => void>()
  /** What is stored, as far as this phone knows, and what it shows. */
  let stored = readGroups(first)
  let groups = stored
  let shown = sheetsOf(groups)
  /** The different texts of each cell that went out since something was heard: one may have arrived. */
  let sent = new Map<string, readonly string[]>()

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

  function put(next: Groups, news: SheetNews = { type: 'shape' }): Outcome {
    if (next === groups) return { ok: false, msg: '' }
    show(next, news)
    changed()
    return { ok: true, msg: '' }
  }

  const isUnsaved = () =>
    groups !== stored &&
    groups.some(
      (list, at) =>
        list.length !== stored[at]?.length ||
        list.some((entry, place) => entry !== stored[at]![place]),
    )

  /** Of the texts that went out, those remain that stand there now. */
  function hear() {
    const now = cellsOf(stored)
    const standing = [...sent].flatMap(([key, texts]) =>
      texts.filter((html) => html === now.get(key)?.html).map((html) => [key, [html]] as const),
    )
    sent = new Map(standing)
  }

  /** Shows what came of `mine` in the newest sheets, and tells of words whose cells others took away. */
  function join(was: Groups, mine: Groups, newest = stored) {
    const before = new Map(
      sheetsOf(groups)
        .flat()
        .map((sheet) => [sheet.title.key, sheet]),
    )
    const kept = new Set(newest.flat())
    const joined = mergeGroups(was, mine, newest, sent, newName)
    hear()
    show(
      mapSheets(joined, (sheet) =>
        kept.has(sheet) ? sheet : keepSame(before.get(sheet.title.key), sheet),
      ),
      { type: 'shape' },
    )
    const [old, now] = [cellsOf(was), cellsOf(groups)]
    const lost = [...cellsOf(mine).values()].filter(
      ({ key, html }) => !now.has(key) && old.get(key)?.html !== html && !isBlankHtml(html),
    )
    const words = lost.map(({ html }) => html).join('')
    if (lost[0]) tell({ type: 'conflict', key: lost[0].key, mine: words, theirs: '' })
  }

  return {
    get groups() {
      return shown
    },
    get unsaved() {
      return isUnsaved()
    },
    // The layout has no place for the big columns of a two-level sheet.
    holds: (kind) => kind !== 'dan2',
    sheet: find,
    edit(key, { html, ...look }) {
      const sheet = findSheet(groups, key)
      const change = html === undefined ? look : { ...look, html: signPrivate(html, uid) }
      const next = sheet && changeCells(sheet, new Map([[key, change]]))
      if (!next || next === sheet) return
      put(
        changeAround(groups, key, (list, at) => list.with(at, next)),
        { type: 'cells', keys: new Set([key]) },
      )
    },
    async change(title, edit) {
      const sheet = find(title)
      const next = sheet && nameCells(edit(sheet), newName)
      if (!next || next === sheet) return { ok: false, msg: '' }
      return put(changeAround(groups, title, (list, at) => list.with(at, next)))
    },
    async replace(title, next) {
      const old = find(title)
      if (!old) return { ok: false, msg: '' }
      // The sheet keeps its name and what the host noted on it.
      const { rest } = old
      const filled =
        next && nameCells({ ...next, title: { ...next.title, key: title }, rest }, newName)
      return put(
        changeAround(groups, title, (list, at) =>
          filled ? list.with(at, filled) : without(list, at),
        ),
      )
    },
    async add(group, at, sheet) {
      const list = groups[group]
      if (!list) return { ok: false, msg: '' }
      return put(groups.with(group, insert(list, at, nameCells(unnamed(sheet), newName))))
    },
    move: async (title, step) =>
      put(changeAround(groups, title, (list, at) => move(list, at, at + step))),

    records: () => writeGroups(groups),
    sending() {
      const [base, now, old] = [stored, groups, cellsOf(stored)]
      for (const { key, html } of cellsOf(now).values()) {
        const texts = sent.get(key) ?? []
        if (old.get(key)?.html !== html && !texts.includes(html)) sent.set(key, [...texts, html])
      }
      return () => {
        if (stored !== base) return
        stored = now
        hear()
      }
    },
    reset(records) {
      const [was, mine] = [stored, groups]
      const before = new Map(
        sheetsOf(mine)
          .flat()
          .map((sheet) => [sheet.title.key, sheet]),
      )
      stored = mapSheets(readGroups(records), (sheet) =>
        keepSame(before.get(sheet.title.key), sheet),
      )
      join(was, mine)
    },
    bringBack(records) {
      const earlier = readGroups(records)
      put(groups.map((list, group) => earlier[group] ?? list))
    },
    left() {
      const [was, now] = [cellsOf(stored), cellsOf(groups)]
      const texts = [...now.values()].filter(({ key, html }) => html !== was.get(key)?.html)
      const changed = new Set([...texts.map(({ key }) => key), ...sent.keys()])
      const earlier = [...changed].map((key) => [
        key,
        [was.get(key)?.html ?? '', ...(sent.get(key) ?? [])],
      ])
      return {
        earlier: Object.fromEntries(earlier) as LeftSheets['earlier'],
        shapes: shapesOf(stored, groups),
      }
    },
    restore(records, { earlier, shapes }, isSame) {
      const mine = readGroups(records)
      const was = shapes ? readShapes(shapes, mine) : mine
      const before = mapSheets(was, (sheet) =>
        mapCells(sheet, (cell) => {
          const [html = cell.html] = earlier[cell.key] ?? []
          return html === cell.html ? cell : { ...cell, html }
        }),
      )
      // A page that closed may have sent what it left, after it was kept.
      const last = cellsOf(mine)
      sent = new Map(
        Object.entries(earlier).map(([key, [, ...texts]]) => {
          const html = last.get(key)?.html
          return [key, html === undefined || texts.includes(html) ? texts : [...texts, html]]
        }),
      )
      if (!isSame) return join(before, mine, groups) // with what another window left
      // The page may have begun with a copy that is older than what was left here.
      stored = before
      show(mine, { type: 'shape' })
    },
    listen(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
