// Sheets, rows and cells travel between documents through the phone's clipboard as texts of our own:
// something in front, a marker that names the form, and JSON.
import { parseStored } from '@/text/storedText'
import { isPlaceholder, textCell } from './cellHtml'
import { allCells, flowLabels, isGrid, mapCells, newCell } from './cells'
import { readContentSheet, writeContentSheet } from './contentLayout'
import { linkOf, storedLink } from './fieldLayout'
import type { Cell, CellChange, CellChanges, Column, GridKind, Sheet } from './model'
import { newGridSheet } from './newSheet'

/** `content`: as sheets inside articles lie; `field`: as sheets of single records do. */
export type ClipForm = 'content' | 'field'
/** Sheets of documents that people write together have a form of their own. */
export type SheetForm = ClipForm | 'shared'

export type Clip =
  | { readonly type: 'sheet'; readonly form: ClipForm; readonly sheet: Sheet }
  | { readonly type: 'row'; readonly cells: readonly CellChange[] }
  | { readonly type: 'cell'; readonly form?: ClipForm; readonly cell: CellChange }

const markers = {
  contentSheet: '$#@!',
  gridSheet: '##$$',
  flowSheet: '$$##',
  sharedSheet: '!@#$',
  contentRow: '#@ROWS$',
  fieldRow: '#@ROWP$',
  fieldCell: '#$%#',
  contentCell: '#@!~',
  flowCell: '##%%',
  flowCellTurned: '%%##',
} as const

type Marker = keyof typeof markers

// ---- sheets as they lie in memory of editors whose cells are records ----

interface FieldCell {
  content?: { data?: string; lsid?: unknown; bgcolor?: string; color?: string; weight?: string }
}

const fieldCell = ({ key, html, link, bg, color, weight }: Cell) => ({
  k: key,
  version: 1,
  content: { data: html, lsid: storedLink(link), bgcolor: bg, color, weight },
})

const lookOf = (value: unknown): CellChange => {
  const { data, lsid, bgcolor, color, weight } = (value as FieldCell | null)?.content ?? {}
  return { html: data ?? '', link: linkOf(lsid), bg: bgcolor, color, weight }
}

const toCell = (value: unknown): Cell => {
  const given = Object.entries(lookOf(value)).filter(([, look]) => look !== undefined)
  return newCell(Object.fromEntries(given))
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? (value as unknown[]) : [])

function writeFieldTable(sheet: Sheet): object {
  const frame = {
    biaoti: fieldCell(sheet.title),
    onezong: fieldCell(sheet.summary),
    jinju: fieldCell(sheet.golden),
  }
  if (!isGrid(sheet)) {
    return {
      ...frame,
      sheettype: sheet.kind,
      lefttext: sheet.kind === 'lian' ? 'lian' : flowLabels,
      cateInfo: sheet.columns.map((column) => fieldCell(column.head)),
      jilu: sheet.columns.map(({ flow, summary }) => [fieldCell(flow), fieldCell(summary)]),
    }
  }
  const grid = { ...frame, sheettype: 'quanjing', type: sheet.kind }
  if (sheet.kind === 'shuang') {
    return {
      ...grid,
      cateInfo: sheet.heads.map(fieldCell),
      yiju: sheet.totals.map(fieldCell),
      jilu: sheet.layers.map(({ head, rows }) => ({
        ren: head && fieldCell(head),
        clue: rows.map((row) => row.map(fieldCell)),
      })),
    }
  }
  const cateInfo = sheet.groups.map((group) => ({
    outCates: fieldCell(group.head),
    inCates: group.columns.map(fieldCell),
  }))
  const jilu = sheet.layers[0]!.rows.map((row) => row.map(fieldCell))
  return { ...grid, ...(sheet.kind === 'dan2' && { cateInfo }), jilu }
}

function readFieldTable(value: unknown): Sheet | undefined {
  if (!value || typeof value !== 'object') return undefined
  const table = value as Record<string, unknown>
  if (!Array.isArray(table.jilu)) return undefined
  const heads = listOf(table.cateInfo)
  const frame = {
    title: toCell(table.biaoti),
    summary: toCell(table.onezong),
    golden: toCell(table.jinju),
  }
  const { sheettype } = table
  if (sheettype !== 'quanjing') {
    const columns = heads.map((head, at): Column => {
      const [flow, summary] = listOf((table.jilu as unknown[])[at])
      return { head: toCell(head), flow: toCell(flow), summary: toCell(summary) }
    })
    return { kind: sheettype === 'lian' ? 'lian' : 'liushui', ...frame, columns }
  }
  const kind = table.type as GridKind
  const rowsOf = (rows: unknown) => listOf(rows).map((row) => listOf(row).map(toCell))
  if (kind === 'shuang') {
    const layers = table.jilu.map((layer: { ren?: unknown; clue?: unknown }) => ({
      head: toCell(layer.ren),
      rows: rowsOf(layer.clue),
    }))
    const totals = listOf(table.yiju).map(toCell)
    return newGridSheet(kind, '', { ...frame, layers, heads: heads.map(toCell), totals })
  }
  const groups = heads.map((group) => {
    const { outCates, inCates } = group as { outCates?: unknown; inCates?: unknown }
    return { head: toCell(outCates), columns: listOf(inCates).map(toCell) }
  })
  const layers = [{ head: null, rows: rowsOf(table.jilu) }]
  if (kind === 'dan2') return newGridSheet(kind, '', { ...frame, groups, layers })
  return newGridSheet(kind === 'luoxuan' ? kind : 'dan', '', { ...frame, layers })
}

// ---- writing ----

const clip = (front: string, marker: Marker, value: unknown) =>
  front + markers[marker] + JSON.stringify(value)

/** Whether a copy would take links to other documents along: then the user is asked. */
export const hasLinks = (sheet: Sheet) => allCells(sheet).some((cell) => cell.link !== '')

export const withoutLinks = (sheet: Sheet): Sheet =>
  mapCells(sheet, (cell) => (cell.link ? { ...cell, link: '' } : cell))

export function sheetClipText(sheet: Sheet, form: SheetForm): string {
  if (form === 'shared') return clip('复制', 'sharedSheet', writeFieldTable(sheet))
  if (form === 'field') {
    return clip('复制', isGrid(sheet) ? 'gridSheet' : 'flowSheet', writeFieldTable(sheet))
  }
  const lefttext = sheet.kind === 'lian' ? 'lian' : flowLabels
  const record = writeContentSheet(sheet)
  return clip('复制', 'contentSheet', isGrid(sheet) ? record : { ...record, lefttext })
}

const contentCell = ({ html, link, bg, color, weight }: Cell) => ({
  bgcolor: bg || '#fff',
  color: color || '#333',
  lsid: storedLink(link),
  weight: weight || 'normal',
  text: html,
})

export const rowClipText = (cells: readonly Cell[], form: ClipForm): string =>
  form === 'field'
    ? clip('复制', 'fieldRow', cells.map(fieldCell))
    : clip('复制', 'contentRow', cells.map(contentCell))

/** One cell of a grid; `documentId` tells where it comes from. */
export const cellClipText = (cell: Cell, form: ClipForm, documentId: string): string =>
  form === 'field'
    ? clip(documentId, 'fieldCell', fieldCell(cell).content)
    : clip(documentId, 'contentCell', contentCell(cell))

export const flowClipText = (cell: Cell): string => clip('复制', 'flowCell', cell.html)

// ---- reading ----

/** What a template says in a cell gives way to the first letter typed; what was pasted must not. */
const kept = (html: string) => (isPlaceholder(html) ? `<p>${html}</p>` : html)

const contentLook = (value: unknown): CellChange => {
  const { text, lsid, bgcolor, color } = (value ?? {}) as Record<string, string | undefined>
  return { html: kept(text ?? ''), link: linkOf(lsid), bg: bgcolor ?? '', color: color ?? '' }
}

const fieldLook = (value: unknown): CellChange => {
  const { html, link, bg = '', color = '' } = lookOf(value)
  return { html: kept(html ?? ''), link, bg, color }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
const flowLook = (value: unknown): CellChange => ({ html: kept(textOf(value)) })

const sheetClip = (form: ClipForm, sheet: Sheet | undefined): Clip | undefined =>
  sheet && { type: 'sheet', form, sheet: mapCells(sheet, (cell) => ({ ...cell, key: '' })) }

const readers: Record<Marker, (value: unknown) => Clip | undefined> = {
  contentSheet: (value) => sheetClip('content', readContentSheet(value)),
  gridSheet: (value) => sheetClip('field', readFieldTable(value)),
  flowSheet: (value) => sheetClip('field', readFieldTable(value)),
  sharedSheet: (value) => sheetClip('field', readFieldTable(value)),
  contentRow: (value) => ({ type: 'row', cells: listOf(value).map(contentLook) }),
  fieldRow: (value) => ({ type: 'row', cells: listOf(value).map(fieldLook) }),
  fieldCell: (value) => ({ type: 'cell', cell: fieldLook({ content: value }) }),
  contentCell: (value) => ({ type: 'cell', form: 'content', cell: contentLook(value) }),
  flowCell: (value) => ({ type: 'cell', cell: flowLook(value) }),
  flowCellTurned: (value) => ({ type: 'cell', cell: flowLook(value) }),
}

/**
 * Where a clipboard text holds something of ours. The first marker counts: the texts inside may hold others.
 * Some editors stored the whole text as a JSON text: that is read too.
 */
export function findClip(text: string): { marker: Marker; json: string } | undefined {
  const whole = text.startsWith('"') ? textOf(parseStored(text)) || text : text
  const found = (Object.keys(markers) as Marker[])
    .map((marker) => ({ marker, at: whole.indexOf(markers[marker]) }))
    .filter(({ at }) => at > 0)
    .toSorted((one, other) => one.at - other.at)[0]
  return found && { ...found, json: whole.slice(found.at + markers[found.marker].length) }
}

/** What a clipboard text holds of ours, or undefined. */
export function readClip(text: string): Clip | undefined {
  const found = findClip(text)
  const value = found && parseStored(found.json)
  return found && value !== undefined ? readers[found.marker](value) : undefined
}

/** Our own clip as part of a text that is being written; undefined for other texts. */
export function clipHtml(text: string): string | undefined {
  const found = readClip(text)
  if (found?.type === 'cell') return found.cell.html
  return found?.type === 'row' ? found.cells.map(({ html }) => html).join('') : found && ''
}

/** What a single cell gets from the clipboard: a copied cell, or else the text as a paragraph. */
export function readCellClip(text: string): CellChange | undefined {
  const found = readClip(text)
  if (found) return found.type === 'cell' ? found.cell : undefined
  return text.trim() ? { html: textCell(text), bg: '', color: '' } : undefined
}

// ---- rows ----

export type Line = 'heads' | 'flows' | 'summaries' | 'totals'

/** The cells that are copied and pasted as a row: without the titles at their start. */
export function lineOf(sheet: Sheet, line: Line): readonly Cell[] {
  if (!isGrid(sheet)) {
    const part = line === 'heads' ? 'head' : line === 'flows' ? 'flow' : 'summary'
    return sheet.columns.map((column) => column[part])
  }
  if (line === 'totals') return sheet.totals
  if (sheet.kind === 'dan2') return sheet.groups.flatMap((group) => group.columns)
  return sheet.heads.slice(2)
}

/** Puts copied texts and links into a row, as many as both have. Colours stay. */
export function pasteLine(target: readonly Cell[], cells: readonly CellChange[]): CellChanges {
  return new Map(
    target
      .slice(0, cells.length)
      .map(({ key }, at) => [key, { html: cells[at]!.html ?? '', link: cells[at]!.link ?? '' }]),
  )
}
