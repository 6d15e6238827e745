import { headCell, isGrid, newCell } from './cells'
import { indexOfKey, insert, mapRows, move, onGrid, without } from './listEdits'
import type { Cell, Column, ColumnGroup, GridSheet, Layer, Sheet, SheetEdit } from './model'
import { newColumn } from './newSheet'
import { widthOf } from './repair'

const sum = (numbers: readonly number[]) => numbers.reduce((total, one) => total + one, 0)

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
  return header ? headCell('', color) : newCell({ bg: closing ? color : '#fff' })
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
    const { columns } = sheet.groups[place.group]!
    const widened = insert(columns, place.at + 1, headCell('', color))
    return { ...sheet, layers, groups: changeGroup(sheet, place.group, widened) }
  }

/** Adds an empty column or ring behind the last one. */
export const appendColumn: SheetEdit = (sheet) =>
  isGrid(sheet) ? sheet : { ...sheet, columns: [...sheet.columns, newColumn()] }

/** Deletes a column; an empty one takes the place of the last. */
export const removeColumn =
  (key: string): SheetEdit =>
  (sheet) => {
    if (!isGrid(sheet)) {
      const columns = sheet.columns.filter((column) => column.head.key !== key)
      if (columns.length === sheet.columns.length) return sheet
      return columns.length ? { ...sheet, columns } : appendColumn({ ...sheet, columns })
    }
    const place = columnPlace(sheet, key)
    if (!place) return sheet
    if (widthOf(sheet) === 2) {
      const { bg } = columnHeads(sheet, key)[0]!
      return removeColumn(key)(addColumn(key, bg)(sheet))
    }
    const layers = mapRows(sheet, (row) => without(row, place.cell))
    if (sheet.kind === 'shuang') {
      const heads = without(sheet.heads, place.at)
      return { ...sheet, layers, heads, totals: without(sheet.totals, place.at - 2) }
    }
    if (sheet.kind !== 'dan2') return { ...sheet, layers }
    const columns = without(sheet.groups[place.group]!.columns, place.at)
    // A big column doesn't stay behind without small ones.
    const groups = columns.length
      ? changeGroup(sheet, place.group, columns)
      : without(sheet.groups, place.group)
    return { ...sheet, layers, groups }
  }

/**
 * Puts the column whose head is `key` where the column with the head `target` stands now. In a sheet
 * with big columns it joins the target's; one that gave its last column keeps an empty one to go on from.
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
    const { columns } = sheet.groups[from.group]!
    if (from.group === to.group) {
      const groups = changeGroup(sheet, from.group, move(columns, from.at, to.at))
      return { ...sheet, layers, groups }
    }
    if (columns.length === 1)
      return moveColumnTo(key, target)(addColumn(key, columns[0]!.bg)(sheet))
    // Dragged to the right it passes its target, so it stands behind it.
    const at = from.cell < to.cell ? to.at + 1 : to.at
    const groups = sheet.groups.map((group, index) => {
      if (index === from.group) return { ...group, columns: without(group.columns, from.at) }
      if (index !== to.group) return group
      return { ...group, columns: insert(group.columns, at, columns[from.at]!) }
    })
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

/** Deletes a big column; an empty one takes the place of the last. */
export const removeGroup = (key: string): SheetEdit =>
  onGrid((sheet) => {
    const at = groupIndex(sheet, key)
    if (at < 0) return sheet
    if (sheet.groups.length === 1) {
      return removeGroup(key)(addGroup(key, sheet.groups[at]!.head.bg)(sheet))
    }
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
    const layers = mapRows(sheet, (row) => [
      ...row.slice(0, 1),
      ...groups.flatMap((group) => {
        const start = firstCellOf(sheet.groups, sheet.groups.indexOf(group))
        return row.slice(start, start + group.columns.length)
      }),
    ])
    return { ...sheet, layers, groups }
  })

export const moveGroup =
  (key: string, step: -1 | 1): SheetEdit =>
  (sheet) =>
    isGrid(sheet) ? moveGroupTo(key, groupIndex(sheet, key) + step)(sheet) : sheet
