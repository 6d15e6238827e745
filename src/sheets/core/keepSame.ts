/*
 * Puts the old objects back into a rebuilt sheet, so that comparing by identity shows what really
 * changed. Cells are matched by key and exchanged first; rows can only be compared after that.
 */
import { allCells, isGrid, mapCells } from './cells'
import type { Cell, Row, Sheet } from './model'

const names = ['html', 'link', 'bg', 'color', 'weight'] as const

const looksSame = (one: Cell, other: Cell) =>
  names.every((name) => one[name] === other[name]) && one.rest?.theme === other.rest?.theme

/**
 * Compares by identity, so one changed cell makes the whole row new.
 */
const sameItems = (one: Row, other: Row) =>
  one.length === other.length && one.every((cell, at) => cell === other[at])

/** `after` with the cells and rows of `before` wherever they look the same: views skip those. */
export function keepSame(before: Sheet | undefined, after: Sheet): Sheet {
  if (!before) return after
  const cells = new Map(allCells(before).map((cell) => [cell.key, cell]))
  const sheet = mapCells(after, (cell) => {
    const known = cells.get(cell.key)
    return known && looksSame(known, cell) ? known : cell
  })
  if (!isGrid(sheet) || !isGrid(before)) return sheet
  // A row is found by its first cell object; where that cell changed, the lookup misses and the
  // new row stays.
  const rows = new Map(before.layers.flatMap((layer) => layer.rows.map((row) => [row[0], row])))
  const keepRow = (row: Row) => {
    const known = rows.get(row[0])
    return known && sameItems(known, row) ? known : row
  }
  return {
    ...sheet,
    layers: sheet.layers.map((layer) => ({ ...layer, rows: layer.rows.map(keepRow) })),
  }
}
