import { isEditedHtml } from '@/text/html'
import { cleanHtmlFormat } from './cellHtml'
import { changeCells, findCell, isGrid, newCell, placeOf } from './cells'
import { addColumn, columnHeads } from './columnOps'
import { insert, onGrid, withLayer, without } from './listEdits'
import type { Cell, CellChange, CellChanges, Look, Row, Sheet, SheetEdit } from './model'

export const setCells =
  (changes: CellChanges): SheetEdit =>
  (sheet) =>
    changeCells(sheet, changes)

/** What to change so that these cells have no formats; their words, lists and line breaks stay. */
export function withoutFormats(sheet: Sheet, keys: Iterable<string>): CellChanges {
  const plain = (key: string): CellChange => {
    const lines = findCell(sheet, key)?.html.replace(/<\/p>\s*<p(\s[^>]*)?>/gi, '<br>') ?? ''
    const text = cleanHtmlFormat(lines)
    // Text without any tag would count as one of the template's.
    const html = text && !isEditedHtml(text) ? `<p>${text}</p>` : text
    return { html, bg: '#FFF', color: '#333' }
  }
  return new Map([...keys].map((key) => [key, plain(key)]))
}

const looksOf = ({ html, link, bg, color, weight }: Look): Look => ({
  html,
  link,
  bg,
  color,
  weight,
})

/** Exchanges text, link and colours of two cells; in a flow sheet only the texts. */
export const swapCells =
  (one: string, other: string): SheetEdit =>
  (sheet) => {
    const [first, second] = [findCell(sheet, one), findCell(sheet, other)]
    if (!first || !second || first === second) return sheet
    const content = isGrid(sheet) ? looksOf : ({ html }: Look): CellChange => ({ html })
    return changeCells(
      sheet,
      new Map([
        [one, content(second)],
        [other, content(first)],
      ]),
    )
  }

/** Changes the row of the cell `key`; `change` gets the row and the place of the cell in it. */
export const changeRow = (key: string, change: (row: Row, at: number) => Row): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { rows } = sheet.layers[place.layer]!
    const row = rows[place.row]!
    const changed = change(row, place.col)
    if (changed === row) return sheet
    return withLayer(sheet, place.layer, { rows: rows.with(place.row, changed) })
  })

/** Takes a cell out of its row; the cells behind it close up and an empty one ends the row. */
export const removeCell = (key: string): SheetEdit =>
  changeRow(key, (row, at) => (at > 0 ? [...without(row, at), newCell()] : row))

/** Puts a cell in front of the cell `key`; the last cell of the row drops out. */
export const insertCell = (key: string, look: Partial<Look>): SheetEdit =>
  changeRow(key, (row, at) => (at > 0 ? insert(row, at, newCell(look)).slice(0, -1) : row))

/** The cell that drops out of its row when another is inserted before the cell `key`. */
export function lastOfRow(sheet: Sheet, key: string): Cell | undefined {
  const place = placeOf(sheet, key)
  return place && isGrid(sheet) ? sheet.layers[place.layer]!.rows[place.row]!.at(-1) : undefined
}

/** Several edits as one. */
export const inTurn =
  (...edits: readonly SheetEdit[]): SheetEdit =>
  (sheet) =>
    edits.reduce((result, edit) => edit(result), sheet)

/** `insertCell` in a sheet that first gets a new column when the last cell of the row is written. */
export const insertCellWidening =
  (key: string, look: Partial<Look>, color: string): SheetEdit =>
  (sheet) => {
    const insertion = insertCell(key, look)
    const lastHead = columnHeads(sheet, key).at(-1)
    if (!lastHead || !lastOfRow(sheet, key)?.html) return insertion(sheet)
    return inTurn(addColumn(lastHead.key, color), insertion)(sheet)
  }

/** Gives a circle another number of petals. Fewer keep the last one. */
export const setPetals = (key: string, count: number, body = '内容'): SheetEdit =>
  changeRow(key, (row) => {
    const missing = count - (row.length - 1)
    if (missing <= 0) return [...row.slice(0, count), row.at(-1)!]
    return [...row, ...Array.from({ length: missing }, () => newCell({ html: body }))]
  })
