import { contentSheet } from '@/documents/contentSheets'
import type { SheetDefinition } from '@/records/modeTemplate'
import { allCells } from '@/sheets/core/cells'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import type { ColumnSheet, Sheet } from '@/sheets/core/model'
import {
  fillBase,
  outlineReader,
  sheetFill,
  type FillBase,
  type SheetFill,
} from '@/sheets/fill/sheetFill'
import { createContentStore } from '@/sheets/store/contentStore'
import { extractTextFromHTML, linesOf, textToHtml } from '@/text/html'
import { withoutPrivate } from '@/text/privateText'
import type { AnswerTable } from './allSwitch'
import { sectionReader } from './answerParts'

/** Signs of one cell, and the columns of one table. */
export const COLUMN = 150

/** Cuts a text into cells; a sign that counts as two stays whole. */
export function cutWords(text: string, length = COLUMN): string[] {
  const cells: string[] = []
  for (let at = 0; at < text.length;) {
    const end = at + length
    const isInside = /[\uD800-\uDBFF]/.test(text[end - 1] ?? '') && end < text.length
    cells.push(text.slice(at, isInside ? end - 1 : end))
    at = isInside ? end - 1 : end
  }
  return cells
}

export const SIMPLE = 'AIParse_Simple_Markdown'

const hexadecimal = (value: number, length: number) =>
  value.toString(16).toUpperCase().padStart(length, '0')

/** The name of a table: the time, then chance. */
export const generateShortUUID = (now = Date.now(), random = Math.random) =>
  hexadecimal(now % 65_536, 4) +
  Array.from({ length: 12 }, () => hexadecimal(Math.floor(random() * 16), 1)).join('')

const nameOf = (sheet: Sheet) => String(sheet.rest?.uuid ?? '')
const hasText = (html: string) => !!extractTextFromHTML(html)
const isFlow = (sheet: Sheet | undefined): sheet is ColumnSheet => sheet?.kind === 'liushui'

/** A place in a table from which on somebody's words are written. */
export interface Writing {
  /** Writes the whole text so far; a correction takes back what it no longer needs. Gives the last cell's key. */
  write(text: string): string
  /** The tables that it has reached. */
  readonly tables: readonly string[]
}

/** The tables of a conversation; each is told by the `uuid` that its messages carry. */
export function flowTables(stored: StoredGroups, options: { uid: string; changed: () => void }) {
  const store = createContentStore(stored.length ? stored : [[]], {
    ...options,
    random: Math.random,
  })
  const all = () => store.groups.flat()
  const find = (uuid: string) => all().find((sheet) => nameOf(sheet) === uuid)

  /** Puts a new table behind the others. */
  function put({ sheet, aitip }: AnswerTable): string {
    const uuid = generateShortUUID()
    const rest = { ...sheet.rest, uuid, ...(aitip && { aitip }) }
    void store.add(0, store.groups[0]?.length ?? 0, { ...sheet, rest })
    return uuid
  }
  function add(entry: SheetDefinition): string {
    const sheet = contentSheet(entry)
    return sheet ? put({ sheet, aitip: entry.aitip ?? '' }) : ''
  }
  function remove(uuid: string) {
    const sheet = find(uuid)
    if (sheet) void store.replace(sheet.title.key, null)
  }

  /** Takes back what stands in a table that has to stay. */
  function clear(uuid: string) {
    const sheet = find(uuid)
    for (const { key, html } of sheet ? allCells(sheet) : []) {
      if (html) store.edit(key, { html: '' })
    }
  }

  /** The first column behind all that hold something. */
  function freeColumn(uuid: string): number {
    const sheet = find(uuid)
    if (!isFlow(sheet)) return 0
    return sheet.columns.findLastIndex(({ flow }) => hasText(flow.html)) + 1
  }
  const hasRoom = (uuid: string) => {
    const sheet = find(uuid)
    return isFlow(sheet) && freeColumn(uuid) < sheet.columns.length
  }

  /** Begins in the free columns of `uuid`; `more` makes each further table. */
  function writeFrom(uuid: string, more: () => string): Writing {
    const tables = [uuid]
    const start = freeColumn(uuid)
    let written = 0
    const cellAt = (at: number) => {
      let column = start + at
      for (let place = 0; ; place++) {
        if (place === tables.length) tables.push(more())
        const sheet = find(tables[place]!)
        if (!isFlow(sheet) || !sheet.columns.length) return undefined
        if (column < sheet.columns.length) return sheet.columns[column]!.flow
        column -= sheet.columns.length
      }
    }
    return {
      tables,
      write(text) {
        const cells = cutWords(text)
        let last = ''
        for (let at = 0; at < Math.max(cells.length, written); at++) {
          const cell = cellAt(at)
          const words = cells[at]
          const html = words ? `<p>${textToHtml(words)}</p>` : ''
          if (cell && words) last = cell.key
          if (cell && cell.html !== html) store.edit(cell.key, { html })
        }
        written = cells.length
        return last
      },
    }
  }

  const bases = new Map<string, FillBase>()
  /** Lets an answer flow into a table. Asked for once more, it leaves what somebody wrote there since. */
  function fill(uuid: string): SheetFill | undefined {
    const sheet = find(uuid)
    if (!sheet) return undefined
    const isSimple = sheet.rest?.aitip === SIMPLE
    const read = isSimple ? sectionReader(sheet) : outlineReader(sheet)
    const base = bases.get(uuid) ?? fillBase([sheet])
    bases.set(uuid, base)
    return sheetFill(store, sheet, read, base)
  }

  const wordsOf = (sheet: Sheet) => {
    const heads =
      'columns' in sheet ? new Set(sheet.columns.map(({ head }) => head.key)) : new Set()
    return allCells(sheet)
      .filter(({ key }) => key !== sheet.title.key && !heads.has(key))
      .flatMap(({ html }) => linesOf(withoutPrivate(html)) || [])
      .join('\n')
  }

  return {
    store,
    find,
    put,
    add,
    remove,
    clear,
    /** Where the next words go: the last table, and its first free column. */
    place(): [table: number, column: number] {
      const last = Math.max((store.groups[0]?.length ?? 0) - 1, 0)
      const sheet = store.groups[0]?.[last]
      return [last, sheet ? freeColumn(nameOf(sheet)) : 0]
    },
    hasRoom,
    writeFrom,
    fill,
    /** What stands in one table, or in all flows, without titles, heads and private words. */
    textOf: (uuid: string) => (find(uuid) ? wordsOf(find(uuid)!) : ''),
    hasFlow: () => all().some(isFlow),
    allText: () => all().filter(isFlow).map(wordsOf).filter(Boolean).join('\n\n'),
  }
}

export type FlowTables = ReturnType<typeof flowTables>
