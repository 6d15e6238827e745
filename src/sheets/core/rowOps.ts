import { headCell, isGrid, newCell, placeOf } from './cells'
import { indexOfKey, insert, move, onGrid, withLayer, without } from './listEdits'
import type { GridSheet, Row, SheetEdit } from './model'

// Rows are small layers in a double-layer sheet and circles in a spiral.

/** The first and last row that can be moved or deleted: the header and the closing row stay. */
export function movableRows(sheet: GridSheet, layer: number): { first: number; last: number } {
  const last = sheet.layers[layer]!.rows.length - 1
  if (sheet.kind === 'shuang') return { first: 0, last }
  return { first: sheet.kind === 'dan2' ? 0 : 1, last: last - 1 }
}

/** The rows that people write in: without column heads and the closing row. */
export const bodyRows = (sheet: GridSheet): Row[] =>
  sheet.layers.flatMap(({ rows }, layer) => {
    const { first, last } = movableRows(sheet, layer)
    return rows.slice(first, last + 1)
  })

function newRow(sheet: GridSheet, width: number, color: string, isNamed = false): Row {
  const spiral = sheet.kind === 'luoxuan'
  const head = spiral ? headCell('主题', '#fff') : headCell('', color)
  const names = isNamed ? sheet.layers[0]!.rows[0] : undefined
  const body = (at: number) => (spiral ? names?.[at]?.html || '内容' : '')
  return [head, ...Array.from({ length: width - 1 }, (_, at) => newCell({ html: body(at + 1) }))]
}

/** Adds rows below the row of the cell `key`; petals may say what the heads of their columns say. */
export const addRows = (key: string, count: number, color: string, isNamed = false): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { rows } = sheet.layers[place.layer]!
    const width = rows[sheet.kind === 'shuang' ? place.row : 0]!.length
    const added = Array.from({ length: count }, () => newRow(sheet, width, color, isNamed))
    return withLayer(sheet, place.layer, { rows: insert(rows, place.row + 1, ...added) })
  })

/**
 * Deletes the row of the cell `key`; with `following` also all after it, up to the closing row. Where no
 * row would be left to add others from, an empty one stays.
 */
export const removeRows = (key: string, following = false): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { first, last } = movableRows(sheet, place.layer)
    if (place.row < first || place.row > last) return sheet
    const end = following ? last : place.row
    const { rows } = sheet.layers[place.layer]!
    const left = rows.filter((_, at) => at < place.row || at > end)
    if (place.row > first || end < last || sheet.kind === 'luoxuan') {
      return withLayer(sheet, place.layer, { rows: left })
    }
    // A big layer doesn't stay behind without rows.
    if (sheet.layers.length > 1) return { ...sheet, layers: without(sheet.layers, place.layer) }
    const old = rows[first]!
    const empty = newRow(sheet, old.length, old[0]!.bg)
    return withLayer(sheet, place.layer, { rows: insert(left, first, empty) })
  })

/** Puts the row of the cell `key` at another place of its layer. */
export const moveRowTo = (key: string, to: number): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { first, last } = movableRows(sheet, place.layer)
    if (place.row < first || place.row > last || to < first || to > last) return sheet
    const { rows } = sheet.layers[place.layer]!
    const moved = move(rows, place.row, to)
    return moved === rows ? sheet : withLayer(sheet, place.layer, { rows: moved })
  })

/** Moves a row up (-1) or down (1) by one place. */
export const moveRow =
  (key: string, step: -1 | 1): SheetEdit =>
  (sheet) => {
    const place = placeOf(sheet, key)
    return place ? moveRowTo(key, place.row + step)(sheet) : sheet
  }

// ---- big layers ----

const layerIndex = (sheet: GridSheet, key: string) =>
  indexOfKey(
    sheet.layers.map((layer) => layer.head),
    key,
  )

/** Adds a big layer with empty rows below the one whose head is `key`. */
export const addLayer = (key: string, color: string, count = 2): SheetEdit =>
  onGrid((sheet) => {
    const at = layerIndex(sheet, key)
    if (at < 0) return sheet
    const width = sheet.heads.length - 1
    const rows = Array.from({ length: count }, () => newRow(sheet, width, color))
    return { ...sheet, layers: insert(sheet.layers, at + 1, { head: headCell('', color), rows }) }
  })

/** Deletes a big layer; an empty one takes the place of the last. */
export const removeLayer = (key: string): SheetEdit =>
  onGrid((sheet) => {
    const at = layerIndex(sheet, key)
    if (at < 0) return sheet
    if (sheet.layers.length > 1) return { ...sheet, layers: without(sheet.layers, at) }
    return removeLayer(key)(addLayer(key, sheet.layers[at]!.head!.bg)(sheet))
  })

export const moveLayerTo = (key: string, to: number): SheetEdit =>
  onGrid((sheet) => {
    const at = layerIndex(sheet, key)
    const layers = at < 0 ? sheet.layers : move(sheet.layers, at, to)
    return layers === sheet.layers ? sheet : { ...sheet, layers }
  })

export const moveLayer =
  (key: string, step: -1 | 1): SheetEdit =>
  (sheet) =>
    isGrid(sheet) ? moveLayerTo(key, layerIndex(sheet, key) + step)(sheet) : sheet

/**
 * Moves the row of the cell `key` to the end of the big layer whose head is `layerKey`. A layer that gave
 * its last row keeps an empty one to go on from.
 */
export const moveRowToLayer = (key: string, layerKey: string): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    const to = layerIndex(sheet, layerKey)
    if (!place || to < 0) return sheet
    const row = sheet.layers[place.layer]!.rows[place.row]!
    const layers = sheet.layers.map((layer, at) => {
      const rows = at === place.layer ? without(layer.rows, place.row) : layer.rows
      if (at === to) return { ...layer, rows: [...rows, row] }
      return { ...layer, rows: rows.length ? rows : [newRow(sheet, row.length, row[0]!.bg)] }
    })
    return { ...sheet, layers }
  })
