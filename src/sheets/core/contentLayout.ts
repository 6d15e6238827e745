// Sheets that lie inside an article's text: plain records, whose cells have no keys of their own.
// When read, each cell is named after its place; new ones get their names from the store.
import { newCell } from './cells'
import { linkOf, storedLink } from './fieldLayout'
import type { Cell, Column, ColumnKind, GridKind, Rest, Row, Sheet } from './model'
import { newGridSheet } from './newSheet'

const recordOf = (value: unknown): Record<string, unknown> =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : {}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? (value as unknown[]) : [])

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

const textCell = (key: string, html: unknown, rest?: Rest): Cell => ({
  ...newCell({ key, html: textOf(html), bg: '', color: '', weight: '' }),
  ...(rest && { rest }),
})

function readCell(key: string, value: unknown): Cell {
  const { text, lsid, bgcolor, color, weight, ...rest } = recordOf(value)
  return {
    key,
    html: textOf(text),
    link: linkOf(lsid),
    bg: textOf(bgcolor),
    color: textOf(color),
    weight: textOf(weight),
    ...(Object.keys(rest).length > 0 && { rest }),
  }
}

const readRow = (key: string, value: unknown): Row =>
  listOf(value).map((cell, col) => readCell(`${key}-${col}`, cell))

function readHead(key: string, value: unknown): Cell {
  const { cate1Name, ...rest } = recordOf(value)
  return textCell(key, cate1Name, Object.keys(rest).length ? rest : undefined)
}

const gridKinds = ['dan', 'luoxuan', 'shuang'] as const

function kindOf(record: Record<string, unknown>): GridKind | ColumnKind {
  const { sheettype, type, lefttext } = record
  if (sheettype === 'liushui' || sheettype === 'lian') return sheettype
  const grid = gridKinds.find((kind) => kind === type)
  if (grid || sheettype === 'quanjing') return grid ?? 'dan'
  return lefttext === 'lian' ? 'lian' : 'liushui'
}

/** Reads one sheet record; undefined for anything else. */
export function readContentSheet(value: unknown): Sheet | undefined {
  const record = recordOf(value)
  const { biaoti, onezong, jinju, cateInfo, jilu, yiju, ...rest } = record
  if (!Array.isArray(jilu)) return undefined
  const kind = kindOf(record)
  const frame = {
    title: textCell('biaoti', biaoti),
    summary: textCell('zong', onezong),
    golden: textCell('jinju', jinju),
    rest,
  }
  const heads = listOf(cateInfo).map((head, at) => readHead(`th${at + 1}`, head))
  if (kind === 'liushui' || kind === 'lian') {
    const columns = Array.from({ length: Math.max(heads.length, jilu.length) }, (_, at): Column => {
      const [flow, summary] = listOf(jilu[at])
      return {
        head: heads[at] ?? textCell(`th${at + 1}`, ''),
        flow: textCell(`td1${at + 1}`, flow),
        summary: textCell(`td2${at + 1}`, summary),
      }
    })
    return { kind, ...frame, columns }
  }
  if (kind !== 'shuang') {
    const rows = jilu.map((row, at) => readRow(`td1${at}`, row))
    return newGridSheet(kind, '', { ...frame, layers: [{ head: null, rows }] })
  }
  const layers = jilu.map((layer, at) => {
    const { ren, clue } = recordOf(layer)
    const rows = listOf(clue).map((row, index) => readRow(`td1${at}-${index}`, row))
    return { head: readCell(`td0${at}`, ren), rows }
  })
  const totals = listOf(yiju).map((total, at) => textCell(`td2${at + 1}`, listOf(total)[0]))
  return newGridSheet(kind, '', { ...frame, heads, layers, totals })
}

const writeCell = ({ html, link, bg, color, weight, rest }: Cell) => ({
  ...rest,
  text: html,
  bgcolor: bg,
  color,
  lsid: storedLink(link),
  weight,
})

const writeHead = ({ html, rest }: Cell) => ({ ...rest, cate1Name: html })

/** The record to store for a sheet; fields that the engine doesn't know come along unchanged. */
export function writeContentSheet(sheet: Sheet): Rest {
  const frame = {
    ...sheet.rest,
    biaoti: sheet.title.html,
    onezong: sheet.summary.html,
    jinju: sheet.golden.html,
  }
  if ('columns' in sheet) {
    return {
      ...frame,
      sheettype: sheet.kind,
      cateInfo: sheet.columns.map((column) => writeHead(column.head)),
      jilu: sheet.columns.map(({ flow, summary }) => [flow.html, summary.html]),
    }
  }
  const grid = { ...frame, sheettype: 'quanjing', type: sheet.kind }
  if (sheet.kind !== 'shuang') {
    return { ...grid, jilu: (sheet.layers[0]?.rows ?? []).map((row) => row.map(writeCell)) }
  }
  return {
    ...grid,
    cateInfo: sheet.heads.map(writeHead),
    jilu: sheet.layers.map(({ head, rows }) => ({
      ren: head && writeCell(head),
      clue: rows.map((row) => row.map(writeCell)),
    })),
    yiju: sheet.totals.map((cell) => [cell.html]),
  }
}
