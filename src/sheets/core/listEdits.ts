/*
 * Builds changed copies of lists, layers and rows and leaves the input untouched, with `move` made
 * of `without` and `insert`.
 */
import { isGrid } from './cells'
import type { Cell, GridSheet, Layer, Row, Sheet, SheetEdit } from './model'

export function insert<T>(list: readonly T[], at: number, ...items: T[]): T[] {
  return [...list.slice(0, at), ...items, ...list.slice(at)]
}

export const without = <T>(list: readonly T[], at: number): T[] =>
  list.filter((_, index) => index !== at)

/** Moves an item so that it stands at `to` afterwards. */
export function move<T>(list: readonly T[], from: number, to: number): readonly T[] {
  // A target outside the list, or no movement, hands back the same array, not a copy.
  if (to < 0 || to >= list.length || from === to) return list
  // `to` counts after the removal: moving 0 to 2 in [a, b, c] gives [b, c], then [b, c, a].
  return insert(without(list, from), to, list[from]!)
}

export const indexOfKey = (cells: readonly (Cell | null)[], key: string) =>
  cells.findIndex((cell) => cell?.key === key)

export const onGrid =
  (edit: (sheet: GridSheet) => Sheet): SheetEdit =>
  (sheet) =>
    isGrid(sheet) ? edit(sheet) : sheet

export function withLayer(sheet: GridSheet, at: number, change: Partial<Layer>): GridSheet {
  const layers = sheet.layers.map((layer, index) =>
    index === at ? { ...layer, ...change } : layer,
  )
  return { ...sheet, layers }
}

/**
 * `at` starts again at 0 in each layer.
 */
export const mapRows = (
  sheet: GridSheet,
  change: (row: Row, at: number, layer: Layer) => Row,
): Layer[] =>
  sheet.layers.map((layer) => ({
    ...layer,
    rows: layer.rows.map((row, at) => change(row, at, layer)),
  }))
