/*
 * Checks the planning of record changes by round trips. A sheet is built from a template and
 * stored, an operation edits what was read, fieldChanges plans the records, applyPlan applies
 * them, and reading again must give the edited sheet. Other tests look at the plan itself, to see
 * that moves write little, or run operations alone to check that deleting and moving never leave a
 * sheet without its least parts.
 */
import { describe, expect, it } from 'vitest'
import { allCells, isGrid, mapCells } from './cells'
import { applyPlan, fieldChanges } from './fieldChanges'
import { getProBiaodata } from './fieldLayout'
import { initSheet } from './initSheet.fixture'
import type { FieldRecord } from './fields'
import type { GridSheet, Sheet, SheetEdit, SheetTemplate } from './model'
import * as ops from './ops'
import { randomEdit } from './randomEdit.fixture'
import { repairColumns } from './repair'
import { seededRandom } from './seededRandom.fixture'

/**
 * Each entry holds the sheet type and the template that initSheet takes; the key names the kind in
 * the test titles.
 */
const templates: Record<string, [string, SheetTemplate]> = {
  dan: ['quanjing', { row: ['角', 'A', 'B', 'C'], col: ['1', '2', '3', '4', '总结'] }],
  luoxuan: [
    'quanjing',
    { type: 'luoxuan', row: ['角', 'A', 'B', 'C'], col: ['主题', '主题', '主题', '总结'] },
  ],
  dan2: [
    'quanjing',
    { type: 'dan2', row: ['上,一,二', '下,三', '末,四,五,六'], col: ['1', '2', '3', '总结'] },
  ],
  shuang: [
    'quanjing',
    { type: 'shuang', row: ['大层', '小层', 'A', 'B', 'C'], col: ['甲,1,2,3', '乙,4,5', '丙,6'] },
  ],
  liushui: ['liushui', { biaoti: '一,二,三,四,五,六,七,八,九' }],
  lian: ['lian', { biaoti: '一,二,三' }],
}

/**
 * Gives the stored records of a fresh sheet, already filled with texts through a plan of its own.
 */
function open(kind: string) {
  const [sheettype, template] = templates[kind]!
  const [, fields] = initSheet(0, { color: '#e2f2fd', ...template }, sheettype, 100000, '题')!
  const records = new Map<string, FieldRecord>(
    fields.map((field) => [field.k, { ...field, version: 1, uidLast: '1' }]),
  )
  // Read before filling, because a cell without a record also gets its key here and is then stored
  // with its text.
  const sheet = read(records)
  // Every cell gets a text of its own, so that none can be mistaken for another.
  const filled = mapCells(sheet, (cell) => ({ ...cell, html: `<p>${cell.key}</p>` }))
  const plan = fieldChanges(records, sheet, filled, { random: Math.random, stamp: '0' })
  return applyPlan(records, plan)
}

const read = (records: Map<string, FieldRecord>) => getProBiaodata(records.values(), 1)[0]![0]!

// New cells get their keys only when they are stored.
function withoutNewKeys(sheet: Sheet, known: Map<string, FieldRecord>): Sheet {
  // An operation leaves the key of a new cell empty, while reading it back gives a real one. Only
  // keys unknown before the edit are emptied, so an old cell that changed its record still fails
  // the comparison.
  return mapCells(sheet, (cell) => ({ ...cell, key: known.has(cell.key) ? cell.key : '' }))
}

describe.each(Object.keys(templates))('a stored %s sheet', (kind) => {
  it('reads back as every operation left it, also after ten in a row', () => {
    // The seed fixes the edits and places of a run; a failure reports it with the operations so
    // far, so the run can be repeated.
    for (let seed = 1; seed <= 60; seed++) {
      const random = seededRandom(seed)
      let records = open(kind)
      const history: string[] = []
      for (let count = 0; count < 10; count++) {
        // Each turn starts from the stored records and not from the edited sheet, so an error in
        // storing carries on into later turns.
        const sheet = read(records)
        const [name, edit] = randomEdit(sheet, random)
        history.push(name)
        const after = edit(sheet)
        // The stamp differs for each turn, which keeps keys made in one turn apart from those of
        // earlier ones.
        const plan = fieldChanges(records, sheet, after, { random, stamp: `${seed}-${count}` })
        const stored = applyPlan(records, plan)
        // A grid without rows ends the run before it is compared.
        if (isGrid(after) && after.layers.every((layer) => layer.rows.length === 0)) break
        expect(withoutNewKeys(read(stored), records), `${seed}: ${history}`).toEqual(after)
        records = stored
      }
    }
  })
})

it('gives a circle all the petals that are missing, also beyond the columns of the others', () => {
  const records = open('luoxuan')
  const sheet = read(records) as GridSheet
  const circle = (of: GridSheet) => of.layers[0]!.rows[1]!
  const after = ops.setPetals(circle(sheet)[0]!.key, 9)(sheet)
  const plan = fieldChanges(records, sheet, after, { random: () => 0.5, stamp: '1' })
  // The row's head and nine petals make ten cells, more than the four columns of the template.
  expect(circle(read(applyPlan(records, plan)) as GridSheet)).toHaveLength(10)
})

describe('moving', () => {
  it('writes places only, and only of what moved', () => {
    const records = open('dan')
    const sheet = read(records)
    const rows = isGrid(sheet) ? sheet.layers[0]!.rows : []
    const source = { random: () => 0.5, stamp: '1' }
    const up = fieldChanges(records, sheet, ops.moveRow(rows[2]![0]!.key, -1)(sheet), source)
    expect(up.created).toEqual([])
    // A row's place is stored in its head alone, so moving one row past another costs a single
    // edit.
    expect(up.edits).toHaveLength(1)
    expect(Object.keys(up.edits[0]!.change)).toEqual(['paixu'])
    const column = ops.moveColumn(rows[0]![1]!.key, 1)(sheet)
    const moved = fieldChanges(records, sheet, column, source)
    // A column has no record of its own in this kind: each row stores the place of its cell, which
    // makes one edit per row.
    expect(moved.edits.map((edit) => Object.keys(edit.change))).toEqual(rows.map(() => ['y']))
  })

  it('keeps every row after the second small column went to the front four times', () => {
    let records = open('dan2')
    for (let turn = 0; turn < 4; turn++) {
      const sheet = read(records)
      const second = isGrid(sheet) ? sheet.groups[0]!.columns[1]!.key : ''
      const after = ops.moveColumn(second, -1)(sheet)
      const plan = fieldChanges(records, sheet, after, { random: () => 0.5, stamp: `${turn}` })
      records = applyPlan(records, plan)
      // Comparing after each turn shows whether repeated moves to the same spot still leave places
      // that sort correctly.
      expect(read(records)).toEqual(after)
    }
  })

  it('never joins a new row with a deleted one', () => {
    let records = open('dan')
    const source = { random: () => 0.5, stamp: '1' }
    const rowsNow = () => (read(records) as Extract<Sheet, { layers: unknown }>).layers[0]!.rows
    const change = (edit: SheetEdit) => {
      const sheet = read(records)
      records = applyPlan(records, fieldChanges(records, sheet, edit(sheet), source))
    }
    // Deleting a row hides its head only; the other cells keep their row number. A new row with
    // that same number would collect them and be longer than four cells.
    change(ops.removeRows(rowsNow()[2]![0]!.key))
    change(ops.addRows(rowsNow()[1]![0]!.key, 1, '#eee'))
    expect(rowsNow()[2]).toHaveLength(4)
  })
})

it.each(['dan', 'dan2', 'shuang'])(
  'deleting always leaves a %s sheet a row and a column',
  (kind) => {
    let sheet = read(open(kind))
    const { removeRows, removeColumn, removeLayer, removeGroup } = ops
    for (let round = 0; round < 3; round++) {
      // The cells are listed once per round, so later calls also pass keys that earlier ones have
      // already removed.
      for (const { key } of allCells(sheet)) {
        for (const remove of [removeRows, removeColumn, removeLayer, removeGroup]) {
          sheet = remove(key)(sheet)
          const grid = sheet as GridSheet
          const { first, last } = ops.movableRows(grid, 0)
          expect(last).toBeGreaterThanOrEqual(first)
          // Two cells are the row's label and one column.
          expect(grid.layers[0]!.rows[first]!.length).toBeGreaterThanOrEqual(2)
        }
      }
    }
  },
)

it('a big layer that gives its last row away stays, with an empty one', () => {
  const sheet = read(open('shuang')) as GridSheet
  const { head, rows } = sheet.layers[2]!
  // The third layer has a single row, so moving it away empties that layer.
  const moved = ops.moveRowToLayer(rows[0]![0]!.key, sheet.layers[0]!.head!.key)(sheet)
  const { layers } = repairColumns(moved) as GridSheet
  expect(layers[0]!.rows.at(-1)).toEqual(rows[0])
  expect(layers[2]!.head).toEqual(head)
  // repairColumns puts in a row as wide as the others: a label and three columns.
  expect(layers[2]!.rows.map((row) => row.map(({ html }) => html))).toEqual([['', '', '', '']])
})

it('a big column that gives its last small one away stays, with an empty one', () => {
  let sheet = read(open('dan2')) as GridSheet
  const [first, last] = [sheet.groups[0]!, sheet.groups.at(-1)!]
  for (const { key } of last.columns) {
    sheet = ops.moveColumnTo(key, first.columns[0]!.key)(sheet) as GridSheet
  }
  expect(sheet.groups.at(-1)!.head).toEqual(last.head)
  expect(sheet.groups.at(-1)!.columns.map(({ html }) => html)).toEqual([''])
  // Getting the same object back means that the operations had already left nothing to repair.
  expect(repairColumns(sheet)).toBe(sheet)
})

it('deleting all columns of a flow sheet leaves an empty one', () => {
  let sheet = read(open('liushui'))
  // The list is taken before the first removal, so the loop goes through the original cells.
  for (const { key } of allCells(sheet)) sheet = ops.removeColumn(key)(sheet)
  expect(ops.columnHeads(sheet, '').map(({ html }) => html)).toEqual([''])
})
