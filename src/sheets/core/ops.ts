// What people do to the shape of a sheet. Each operation names cells by their keys and gives an edit
// that can be applied to any state of the sheet; when its cells are gone it changes nothing.
import { changeCells, findCell, headCell, isGrid, newCell, placeOf } from './cells'
import type {
  Cell,
  CellChange,
  CellChanges,
  Column,
  ColumnGroup,
  GridSheet,
  Layer,
  Look,
  Row,
  Sheet,
  SheetEdit,
} from './model'
import { newColumn } from './newSheet'

function insert<T>(list: readonly T[], at: number, ...items: T[]): T[] {
  return [...list.slice(0, at), ...items, ...list.slice(at)]
}

const without = <T>(list: readonly T[], at: number): T[] => list.filter((_, index) => index !== at)

/** Moves an item so that it stands at `to` afterwards. */
function move<T>(list: readonly T[], from: number, to: number): readonly T[] {
  if (to < 0 || to >= list.length || from === to) return list
  return insert(without(list, from), to, list[from])
}

const indexOfKey = (cells: readonly (Cell | null)[], key: string) =>
  cells.findIndex((cell) => cell?.key === key)

const sum = (numbers: readonly number[]) => numbers.reduce((total, one) => total + one, 0)

const onGrid =
  (edit: (sheet: GridSheet) => Sheet): SheetEdit =>
  (sheet) =>
    isGrid(sheet) ? edit(sheet) : sheet

function withLayer(sheet: GridSheet, at: number, change: Partial<Layer>): GridSheet {
  const layers = sheet.layers.map((layer, index) =>
    index === at ? { ...layer, ...change } : layer,
  )
  return { ...sheet, layers }
}

const mapRows = (sheet: GridSheet, change: (row: Row, at: number, layer: Layer) => Row): Layer[] =>
  sheet.layers.map((layer) => ({
    ...layer,
    rows: layer.rows.map((row, at) => change(row, at, layer)),
  }))

// ---- rows (small layers in a double-layer sheet, circles in a spiral) ----

/** The first and last row that can be moved or deleted: the header and the closing row stay. */
export function movableRows(sheet: GridSheet, layer: number): { first: number; last: number } {
  const last = sheet.layers[layer].rows.length - 1
  if (sheet.kind === 'shuang') return { first: 0, last }
  return { first: sheet.kind === 'dan2' ? 0 : 1, last: last - 1 }
}

function newRow(sheet: GridSheet, width: number, color: string): Row {
  const spiral = sheet.kind === 'luoxuan'
  const head = spiral ? headCell('主题', '#fff') : headCell('', color)
  const body = spiral ? '内容' : ''
  return [head, ...Array.from({ length: width - 1 }, () => newCell({ html: body }))]
}

/** Adds rows below the row of the cell `key`. */
export const addRows = (key: string, count: number, color: string): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { rows } = sheet.layers[place.layer]
    const width = sheet.kind === 'shuang' ? rows[place.row].length : rows[0].length
    const added = Array.from({ length: count }, () => newRow(sheet, width, color))
    return withLayer(sheet, place.layer, { rows: insert(rows, place.row + 1, ...added) })
  })

/** Deletes the row of the cell `key`; with `following` also all after it, up to the closing row. */
export const removeRows = (key: string, following = false): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { first, last } = movableRows(sheet, place.layer)
    if (place.row < first || place.row > last) return sheet
    const end = following ? last : place.row
    const { rows } = sheet.layers[place.layer]
    const left = rows.filter((_, at) => at < place.row || at > end)
    // A big layer doesn't stay behind without rows.
    if (sheet.kind === 'shuang' && left.length === 0) {
      return { ...sheet, layers: without(sheet.layers, place.layer) }
    }
    return withLayer(sheet, place.layer, { rows: left })
  })

/** Puts the row of the cell `key` at another place of its layer. */
export const moveRowTo = (key: string, to: number): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    if (!place) return sheet
    const { first, last } = movableRows(sheet, place.layer)
    if (place.row < first || place.row > last || to < first || to > last) return sheet
    const { rows } = sheet.layers[place.layer]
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

/** Adds a big layer with two empty rows below the one whose head is `key`. */
export const addLayer = (key: string, color: string): SheetEdit =>
  onGrid((sheet) => {
    const at = layerIndex(sheet, key)
    if (at < 0) return sheet
    const width = sheet.heads.length - 1
    const rows = [newRow(sheet, width, color), newRow(sheet, width, color)]
    return { ...sheet, layers: insert(sheet.layers, at + 1, { head: headCell('', color), rows }) }
  })

export const removeLayer = (key: string): SheetEdit =>
  onGrid((sheet) => {
    const at = layerIndex(sheet, key)
    return at < 0 ? sheet : { ...sheet, layers: without(sheet.layers, at) }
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

/** Moves the row of the cell `key` to the end of the big layer whose head is `layerKey`. */
export const moveRowToLayer = (key: string, layerKey: string): SheetEdit =>
  onGrid((sheet) => {
    const place = placeOf(sheet, key)
    const to = layerIndex(sheet, layerKey)
    if (!place || to < 0) return sheet
    const row = sheet.layers[place.layer].rows[place.row]
    const layers = sheet.layers.map((layer, at) => {
      const rows = at === place.layer ? without(layer.rows, place.row) : layer.rows
      return at === to ? { ...layer, rows: [...rows, row] } : { ...layer, rows }
    })
    return { ...sheet, layers }
  })

// ---- columns ----

/** Where the cells of a column stand: its place among the heads, and in every row. */
interface ColumnPlace {
  readonly at: number
  readonly group: number
  readonly cell: number
}

function columnPlace(sheet: GridSheet, key: string): ColumnPlace | undefined {
  if (sheet.kind === 'shuang') {
    const at = indexOfKey(sheet.heads, key)
    return at < 2 ? undefined : { at, group: -1, cell: at - 1 }
  }
  if (sheet.kind === 'dan2') {
    let cell = 1
    for (const [group, { columns }] of sheet.groups.entries()) {
      const at = indexOfKey(columns, key)
      if (at >= 0) return { at, group, cell: cell + at }
      cell += columns.length
    }
    return undefined
  }
  const at = indexOfKey(sheet.layers[0]?.rows[0] ?? [], key)
  return at < 1 ? undefined : { at, group: -1, cell: at }
}

function newBodyCell(sheet: GridSheet, color: string, row: number, layer: Layer): Cell {
  if (sheet.kind === 'shuang') return newCell()
  const closing = row === layer.rows.length - 1
  const header = row === 0 && sheet.kind !== 'dan2'
  if (header) return headCell('', color)
  return newCell({ bg: closing ? color : '#fff', weight: closing ? 'bold' : 'normal' })
}

function changeGroup(sheet: GridSheet, at: number, columns: readonly Cell[]): ColumnGroup[] {
  return sheet.groups.map((group, index) => (index === at ? { ...group, columns } : group))
}

/** Adds a column right of the one whose head is `key`. */
export const addColumn =
  (key: string, color: string): SheetEdit =>
  (sheet) => {
    if (!isGrid(sheet)) {
      const at = sheet.columns.findIndex((column) => column.head.key === key)
      if (at < 0) return sheet
      return { ...sheet, columns: insert(sheet.columns, at + 1, newColumn()) }
    }
    const place = columnPlace(sheet, key)
    if (!place) return sheet
    const layers = mapRows(sheet, (row, at, layer) =>
      insert(row, place.cell + 1, newBodyCell(sheet, color, at, layer)),
    )
    if (sheet.kind === 'shuang') {
      const heads = insert(sheet.heads, place.at + 1, newColumn().head)
      return { ...sheet, layers, heads, totals: insert(sheet.totals, place.at - 1, newCell()) }
    }
    if (sheet.kind !== 'dan2') return { ...sheet, layers }
    const { columns } = sheet.groups[place.group]
    const widened = insert(columns, place.at + 1, headCell('', color))
    return { ...sheet, layers, groups: changeGroup(sheet, place.group, widened) }
  }

/** Adds an empty column or ring behind the last one. */
export const appendColumn: SheetEdit = (sheet) =>
  isGrid(sheet) ? sheet : { ...sheet, columns: [...sheet.columns, newColumn()] }

export const removeColumn =
  (key: string): SheetEdit =>
  (sheet) => {
    if (!isGrid(sheet)) {
      const columns = sheet.columns.filter((column) => column.head.key !== key)
      return columns.length === sheet.columns.length ? sheet : { ...sheet, columns }
    }
    const place = columnPlace(sheet, key)
    if (!place) return sheet
    const layers = mapRows(sheet, (row) => without(row, place.cell))
    if (sheet.kind === 'shuang') {
      const heads = without(sheet.heads, place.at)
      return { ...sheet, layers, heads, totals: without(sheet.totals, place.at - 2) }
    }
    if (sheet.kind !== 'dan2') return { ...sheet, layers }
    const columns = without(sheet.groups[place.group].columns, place.at)
    // A big column doesn't stay behind without small ones.
    const groups = columns.length
      ? changeGroup(sheet, place.group, columns)
      : without(sheet.groups, place.group)
    return { ...sheet, layers, groups }
  }

/**
 * Puts the column whose head is `key` where the column with the head `target` stands now. In a sheet
 * with big columns it joins the target's.
 */
export const moveColumnTo =
  (key: string, target: string): SheetEdit =>
  (sheet) => {
    if (!isGrid(sheet)) {
      const heads = sheet.columns.map((column) => column.head)
      const [from, to] = [indexOfKey(heads, key), indexOfKey(heads, target)]
      const columns: readonly Column[] = from < 0 ? sheet.columns : move(sheet.columns, from, to)
      return columns === sheet.columns ? sheet : { ...sheet, columns }
    }
    const from = columnPlace(sheet, key)
    const to = columnPlace(sheet, target)
    if (!from || !to || from.cell === to.cell) return sheet
    const layers = mapRows(sheet, (row) => move(row, from.cell, to.cell))
    if (sheet.kind === 'shuang') {
      const totals = move(sheet.totals, from.at - 2, to.at - 2)
      return { ...sheet, layers, heads: move(sheet.heads, from.at, to.at), totals }
    }
    if (sheet.kind !== 'dan2') return { ...sheet, layers }
    const head = sheet.groups[from.group].columns[from.at]
    if (from.group === to.group) {
      const { columns } = sheet.groups[from.group]
      const groups = changeGroup(sheet, from.group, move(columns, from.at, to.at))
      return { ...sheet, layers, groups }
    }
    // Dragged to the right it passes its target, so it stands behind it.
    const at = from.cell < to.cell ? to.at + 1 : to.at
    const groups = sheet.groups
      .map((group, index) => {
        if (index === from.group) return { ...group, columns: without(group.columns, from.at) }
        if (index === to.group) return { ...group, columns: insert(group.columns, at, head) }
        return group
      })
      .filter((group) => group.columns.length > 0)
    return { ...sheet, layers, groups }
  }

/** The heads among which a column can be moved one place: in a two-level sheet its big column's. */
export function columnHeads(sheet: Sheet, key: string): readonly Cell[] {
  if (!isGrid(sheet)) return sheet.columns.map((column) => column.head)
  if (sheet.kind === 'shuang') return sheet.heads.slice(2)
  if (sheet.kind === 'dan2') {
    return sheet.groups.find((group) => indexOfKey(group.columns, key) >= 0)?.columns ?? []
  }
  return sheet.layers[0]?.rows[0]?.slice(1) ?? []
}

/** Moves a column one place to the front (-1) or to the back (1). */
export const moveColumn =
  (key: string, step: -1 | 1): SheetEdit =>
  (sheet) => {
    const heads = columnHeads(sheet, key)
    const target = heads[indexOfKey(heads, key) + step]
    return target ? moveColumnTo(key, target.key)(sheet) : sheet
  }

// ---- big columns ----

const groupIndex = (sheet: GridSheet, key: string) =>
  indexOfKey(
    sheet.groups.map((group) => group.head),
    key,
  )

const firstCellOf = (groups: readonly ColumnGroup[], at: number) =>
  1 + sum(groups.slice(0, at).map((group) => group.columns.length))

/** Adds a big column with three small ones behind the one whose head is `key`. */
export const addGroup = (key: string, color: string): SheetEdit =>
  onGrid((sheet) => {
    const at = groupIndex(sheet, key)
    if (at < 0) return sheet
    const columns = Array.from({ length: 3 }, () => headCell('', color))
    const cell = firstCellOf(sheet.groups, at + 1)
    const layers = mapRows(sheet, (row, index, layer) => {
      const bg = index === layer.rows.length - 1 ? color : '#fff'
      return insert(row, cell, ...columns.map(() => newCell({ bg })))
    })
    const groups = insert(sheet.groups, at + 1, { head: headCell('', color), columns })
    return { ...sheet, layers, groups }
  })

export const removeGroup = (key: string): SheetEdit =>
  onGrid((sheet) => {
    const at = groupIndex(sheet, key)
    if (at < 0) return sheet
    const first = firstCellOf(sheet.groups, at)
    const end = firstCellOf(sheet.groups, at + 1)
    const layers = mapRows(sheet, (row) => row.filter((_, index) => index < first || index >= end))
    return { ...sheet, layers, groups: without(sheet.groups, at) }
  })

export const moveGroupTo = (key: string, to: number): SheetEdit =>
  onGrid((sheet) => {
    const at = groupIndex(sheet, key)
    const groups = at < 0 ? sheet.groups : move(sheet.groups, at, to)
    if (groups === sheet.groups) return sheet
    const starts = sheet.groups.map((_, index) => firstCellOf(sheet.groups, index))
    const layers = mapRows(sheet, (row) => [
      ...row.slice(0, 1),
      ...groups.flatMap((group) => {
        const start = starts[sheet.groups.indexOf(group)]
        return row.slice(start, start + group.columns.length)
      }),
    ])
    return { ...sheet, layers, groups }
  })

export const moveGroup =
  (key: string, step: -1 | 1): SheetEdit =>
  (sheet) =>
    isGrid(sheet) ? moveGroupTo(key, groupIndex(sheet, key) + step)(sheet) : sheet

// ---- cells ----

export const setCells =
  (changes: CellChanges): SheetEdit =>
  (sheet) =>
    changeCells(sheet, changes)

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
    const { rows } = sheet.layers[place.layer]
    const row = change(rows[place.row], place.col)
    if (row === rows[place.row]) return sheet
    return withLayer(sheet, place.layer, { rows: rows.with(place.row, row) })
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
  return place && isGrid(sheet) ? sheet.layers[place.layer].rows[place.row].at(-1) : undefined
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

/** Adds a circle behind the last one of a spiral. */
export const addCircle = (petals: readonly string[]): SheetEdit =>
  onGrid((sheet) => {
    const { rows } = sheet.layers[0]
    const circle = [headCell('主题', '#fff'), ...petals.map((html) => newCell({ html }))]
    return withLayer(sheet, 0, { rows: insert(rows, rows.length - 1, circle) })
  })
