// Sheets that lie inside an article's text: plain records. A cell is named after its place when it is
// read. One that has moved since it got its name carries that along (`k`), and so does a sheet: an open
// cell stays the same cell while somebody adds a row above it.
import { plainColour } from '@/text/textOn'
import { mapCells, newCell } from './cells'
import { linkOf, storedLink } from './fieldLayout'
import type { Cell, Column, ColumnKind, GridKind, Rest, Row, Sheet } from './model'
import { newGridSheet } from './newSheet'

const recordOf = (value: unknown): Record<string, unknown> =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : {}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? (value as unknown[]) : [])

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

// ---- names: that of the sheet, "_", and the cell's own ----

const SEPARATOR = '_'

/** The name of the sheet that a cell belongs to. */
export const sheetOf = (key: string) => key.slice(0, key.indexOf(SEPARATOR))
export const cellName = ({ key }: Cell) => key.slice(key.indexOf(SEPARATOR) + 1)
export const keyOf = (sheet: string, cell: string) => sheet + SEPARATOR + cell

/** The cells of a column share a name, which lies with the head: the others are mere texts. */
const columnName = (head: unknown, at: number) => textOf(recordOf(head).k) || `${at + 1}`

// ---- reading ----

const textCell = (key: string, html: unknown, rest?: Rest): Cell => ({
  ...newCell({ key, html: textOf(html), bg: '', color: '', weight: '' }),
  ...(rest && Object.keys(rest).length > 0 && { rest }),
})

function readCell(place: string, value: unknown): Cell {
  const { text, lsid, bgcolor, color, weight, k, ...rest } = recordOf(value)
  return {
    key: textOf(k) || place,
    html: textOf(text),
    link: linkOf(lsid),
    bg: plainColour(textOf(bgcolor)),
    color: textOf(color),
    weight: textOf(weight),
    ...(Object.keys(rest).length > 0 && { rest }),
  }
}

const readRow = (place: string, value: unknown): Row =>
  listOf(value).map((cell, col) => readCell(`${place}-${col}`, cell))

function readHead(value: unknown, at: number): Cell {
  const { cate1Name, k: _, bg, color, ...rest } = recordOf(value)
  return {
    ...textCell(`th${columnName(value, at)}`, cate1Name, rest),
    bg: plainColour(textOf(bg)),
    color: textOf(color),
  }
}

const gridKinds = ['dan', 'luoxuan', 'shuang'] as const

function kindOf(record: Record<string, unknown>): GridKind | ColumnKind {
  const { sheettype, type, lefttext } = record
  if (sheettype === 'liushui' || sheettype === 'lian' || sheettype === 'write') return sheettype
  const grid = gridKinds.find((kind) => kind === type)
  if (grid || sheettype === 'quanjing') return grid ?? 'dan'
  return lefttext === 'lian' ? 'lian' : 'liushui'
}

/** Flows that other clients stored without columns have nine to write in. */
const firstHeads = Array.from({ length: 9 }, (_, at) => ({ cate1Name: `标题${at + 1}` }))

function readParts(record: Record<string, unknown>): Sheet {
  const { biaoti, onezong, jinju, cateInfo, jilu, yiju, k: _, ...rest } = record
  const kind = kindOf(record)
  const frame = {
    title: textCell('biaoti', biaoti),
    summary: textCell('zong', onezong),
    golden: textCell('jinju', jinju),
    rest,
  }
  const isBare = (kind === 'liushui' || kind === 'lian') && !rest.type && !listOf(cateInfo).length
  const heads = isBare ? firstHeads : listOf(cateInfo)
  if (kind === 'liushui' || kind === 'lian' || kind === 'write') {
    // A composition is one long text.
    const cells = kind === 'write' ? [[jilu]] : listOf(jilu)
    const columns = Array.from(
      { length: Math.max(heads.length, cells.length) },
      (_, at): Column => {
        const [flow, summary] = listOf(cells[at])
        const name = columnName(heads[at], at)
        return {
          head: readHead(heads[at], at),
          flow: textCell(`td1${name}`, flow),
          summary: textCell(`td2${name}`, summary),
        }
      },
    )
    return { kind, ...frame, columns }
  }
  if (kind !== 'shuang') {
    const rows = listOf(jilu).map((row, at) => readRow(`td1${at}`, row))
    return newGridSheet(kind, '', { ...frame, layers: [{ head: null, rows }] })
  }
  const layers = listOf(jilu).map((layer, at) => {
    const { ren, clue } = recordOf(layer)
    const rows = listOf(clue).map((row, index) => readRow(`td1${at}-${index}`, row))
    return { head: readCell(`td0${at}`, ren), rows }
  })
  const totals = listOf(yiju).map((total, at) =>
    textCell(`td2${columnName(heads[at + 2], at + 2)}`, listOf(total)[0]),
  )
  return newGridSheet(kind, '', { ...frame, heads: heads.map(readHead), layers, totals })
}

/** Where a copy brought a cell's name along, the second one gets another. */
function nameApart(sheet: Sheet, name: string): Sheet {
  const taken = new Set<string>()
  return mapCells(sheet, (cell) => {
    let key = keyOf(name, cell.key)
    while (taken.has(key)) key += '+'
    taken.add(key)
    return { ...cell, key }
  })
}

/**
 * Reads one sheet record; undefined for anything else. `place` names the sheet unless it has a name of
 * its own; `claim` sees to it that no other has the same.
 */
export function readContentSheet(
  value: unknown,
  place = '',
  claim = (name: string) => name,
): Sheet | undefined {
  const { child, ...record } = recordOf(value)
  if (!Array.isArray(record.jilu) && record.sheettype !== 'write') return undefined
  const name = claim(textOf(record.k).replaceAll(SEPARATOR, '') || place)
  const sheet = nameApart(readParts(record), name)
  const circles = listOf(child).map((one, at) => readContentSheet(one, `${name}c${at}`, claim))
  if (circles.length && circles.every((circle) => !!circle)) return { ...sheet, circles }
  return child === undefined ? sheet : { ...sheet, rest: { ...sheet.rest, child } }
}

// ---- writing ----

/**
 * The record to store for a sheet; fields that the engine doesn't know come along unchanged. With its
 * place in the document also the names of what doesn't stand where it got them.
 */
export function writeContentSheet(sheet: Sheet, place?: string): Rest {
  const note = (name: string, from: string) =>
    place !== undefined && name !== from ? { k: name } : undefined
  const writeCell = (cell: Cell, from: string) => ({
    ...cell.rest,
    text: cell.html,
    bgcolor: cell.bg,
    color: cell.color,
    lsid: storedLink(cell.link),
    weight: cell.weight,
    ...note(cellName(cell), from),
  })
  const writeRow = (row: Row, from: string) =>
    row.map((cell, col) => writeCell(cell, `${from}-${col}`))
  const writeHead = (head: Cell, at: number) => ({
    ...head.rest,
    cate1Name: head.html,
    ...(head.bg && { bg: head.bg }),
    ...(head.color && { color: head.color }),
    ...note(cellName(head).slice('th'.length), `${at + 1}`),
  })

  const frame = {
    ...sheet.rest,
    ...(sheet.circles && {
      child: sheet.circles.map((circle, at) =>
        writeContentSheet(
          circle,
          place === undefined ? place : `${sheetOf(sheet.title.key)}c${at}`,
        ),
      ),
    }),
    ...note(sheetOf(sheet.title.key), place ?? ''),
    biaoti: sheet.title.html,
  }
  if (sheet.kind === 'write') {
    return { ...frame, sheettype: sheet.kind, jilu: sheet.columns[0]?.flow.html ?? '' }
  }
  const ends = { onezong: sheet.summary.html, jinju: sheet.golden.html }
  if ('columns' in sheet) {
    return {
      ...frame,
      ...ends,
      sheettype: sheet.kind,
      cateInfo: sheet.columns.map(({ head }, at) => writeHead(head, at)),
      jilu: sheet.columns.map(({ flow, summary }) => [flow.html, summary.html]),
    }
  }
  const grid = { ...frame, ...ends, sheettype: 'quanjing', type: sheet.kind }
  if (sheet.kind !== 'shuang') {
    const rows = sheet.layers[0]?.rows ?? []
    return { ...grid, jilu: rows.map((row, at) => writeRow(row, `td1${at}`)) }
  }
  return {
    ...grid,
    cateInfo: sheet.heads.map(writeHead),
    jilu: sheet.layers.map(({ head, rows }, at) => ({
      ren: head && writeCell(head, `td0${at}`),
      clue: rows.map((row, index) => writeRow(row, `td1${at}-${index}`)),
    })),
    yiju: sheet.totals.map((cell) => [cell.html]),
  }
}
