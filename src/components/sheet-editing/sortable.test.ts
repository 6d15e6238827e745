/*
 * Checks which heads can be dragged in each kind of sheet and where they end up. Small sheets get
 * their texts as keys, so a test can name a head by one character, apply the edit from `dropEdit`
 * and compare the new order as a string.
 */
import { expect, test } from 'vitest'
import { allCells, findCell, mapCells } from '@/sheets/core/cells'
import type { ColumnSheet, GridSheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import { canDrag, dropEdit } from './sortable'

/**
 * In `dan2` a `row` entry names a group and then its columns; in `shuang` a `col` entry names a
 * layer and then its rows.
 */
const kinds = {
  dan: { row: ['角', 'A', 'B', 'C'], col: ['1', '2', '3', '总'] },
  dan2: { row: ['X,A,B', 'Y,C'], col: ['1', '2', '3', '总'] },
  shuang: { row: ['大', '小', 'A', 'B', 'C'], col: ['X,1,2', 'Y,3'] },
  luoxuan: { row: ['角', 'A', 'B'], col: ['1', '2', '3', '总'] },
}

/** Cells are named by their texts, which are all different here. */
function sheetOf(type: keyof typeof kinds): GridSheet {
  const sheet = newSheet({ type, ...kinds[type] }, 'quanjing')!
  let unnamed = 0
  // Any text that isn't exactly one character gets a numbered key, which keeps keys unique and out
  // of the strings `order` builds.
  return mapCells(sheet, (cell) => ({
    ...cell,
    key: /^\S$/.test(cell.html) ? cell.html : `_${unnamed++}`,
  })) as GridSheet
}

const order = (sheet: GridSheet, names: string) =>
  allCells(sheet)
    .map(({ key }) => key)
    .filter((key) => names.includes(key))
    .join('')

test.each([
  ['dan', 'A', 'C', 'BCA'],
  ['dan2', 'C', 'A', 'CAB'],
  ['dan2', 'Y', 'X', 'YX'],
  ['dan2', '3', '1', '312'],
  ['shuang', 'A', 'B', 'BAC'],
  ['shuang', 'X', 'Y', 'YX'],
  ['shuang', '2', '1', '213'],
  ['luoxuan', '1', '3', '231'],
] as const)('%s: %s dropped on %s', (type, key, target, expected) => {
  const sheet = sheetOf(type)
  const moved = dropEdit(sheet, key, target)!(sheet) as GridSheet
  expect(order(moved, expected)).toBe(expected)
  // The move may change only the place: the dragged head itself stays as it was.
  expect(findCell(moved, key)).toEqual(findCell(sheet, key))
})

test('where all can be dragged, rows of a single layer and columns of a flow sheet can, too', () => {
  const sheet = sheetOf('dan')
  expect(order(dropEdit(sheet, '1', '3', true)!(sheet) as GridSheet, '123')).toBe('231')
  expect(dropEdit(sheet, '1', '总', true)).toBeUndefined()
  const flow = newSheet({ biaoti: 'A,B,C' }, 'liushui') as ColumnSheet
  // Heads of a flow sheet need their texts as keys as well, since `dropEdit` finds them by key.
  const columns = flow.columns.map((column) => ({
    ...column,
    head: { ...column.head, key: column.head.html },
  }))
  const moved = dropEdit({ ...flow, columns }, 'C', 'A', true)!({ ...flow, columns }) as ColumnSheet
  expect(moved.columns.slice(0, 3).map(({ head }) => head.html)).toEqual(['C', 'A', 'B'])
})

// Both ends must be in one list: `A` is a column but `X` a group, and `1` and `3` are rows of
// different layers.
test.each([
  ['dan', '1', '2'], // rows of a single layer stay
  ['dan2', '1', '总'],
  ['dan2', 'A', 'X'],
  ['shuang', '1', '3'],
  ['shuang', 'A', '大'],
] as const)('%s: %s stays when dropped on %s', (type, key, target) => {
  expect(dropEdit(sheetOf(type), key, target)).toBeUndefined()
})

test('closing rows and titles can not be dragged', () => {
  expect(canDrag(sheetOf('dan2'), '总')).toBe(false)
  expect(canDrag(sheetOf('shuang'), '大')).toBe(false)
  expect(canDrag(sheetOf('shuang'), '1')).toBe(true)
})
