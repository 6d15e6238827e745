/*
 * Runs the layout of shared tables against records held in memory: a table is written as fields,
 * edited through plans, and read back after each step. The helper open keeps the current records
 * and swaps them for the result of every applied plan, so later reads see earlier changes. The
 * cases cover key names, random edits, repeated planning and the numbers of new tables.
 */
import { expect, it } from 'vitest'
import { findCell, mapCells } from './cells'
import { applyPlan } from './fieldChanges'
import type { FieldRecord } from './fields'
import type { ColumnSheet, SheetEdit } from './model'
import { newSheet } from './newSheet'
import * as ops from './ops'
import { randomEdit } from './randomEdit.fixture'
import { seededRandom } from './seededRandom.fixture'
import { tableFields, togetherLayout } from './togetherLayout'

const heads = '起因,经过,转折,感受,需要,办法,行动,结果,收获'

/** A stored table, changed as people change it. */
function open(random = seededRandom(1)) {
  const layout = togetherLayout(random)
  const fields = tableFields('jipo', 0, newSheet({ biaoti: heads }, 'liushui')!)
  let records: Map<string, FieldRecord> = new Map(
    fields.map((field) => [field.k, { ...field, version: 1, uidLast: '1' }]),
  )
  const tables = () => layout.read(records.values())[0] as ColumnSheet[]
  let stamp = 0
  // Plans against the table as stored now and applies the plan at once. The stamp counts up, so
  // new columns of separate edits are not taken for the same column planned twice.
  function change(edit: SheetEdit) {
    const before = tables()[0]!
    const source = { random, stamp: String(++stamp) }
    const plan = layout.changes(records, before, edit(before), source)
    records = applyPlan(records, plan)
    return plan
  }
  function write(planner: ReturnType<typeof layout.add>) {
    records = applyPlan(records, planner(records)!)
  }
  return { layout, tables, change, write, records: () => records }
}

const names = (sheet: ColumnSheet) => sheet.columns.map(({ head }) => head.html)

it('names the cells of a first table after section, table and column', () => {
  const keys = [...open().records().keys()]
  expect(keys.slice(0, 5)).toEqual([
    'jipo_0_biaoti',
    'jipo_0_onezong',
    'jipo_0_jinju',
    'jipo_0_cateinfo_1',
    'jipo_0_cateinfo_2',
  ])
  expect(keys.slice(-2)).toEqual(['jipo_0_td1_9', 'jipo_0_td2_9'])
  expect(open().records().get('jipo_0_cateinfo_3')?.content).toEqual({
    isuse: true,
    y: 300000,
    tabid: 0,
    data: '转折',
  })
})

it('reads back as every change left it', () => {
  for (let seed = 1; seed <= 40; seed++) {
    const random = seededRandom(seed)
    const { tables, change, records } = open(random)
    // Each cell gets its own key as text, so that a cell that ends up in the wrong place shows in
    // the comparison.
    change((sheet) => mapCells(sheet, (cell) => ({ ...cell, html: `<p>${cell.key}</p>` })))
    for (let count = 0; count < 12; count++) {
      const [name, edit] = randomEdit(tables()[0]!, random)
      const known = new Set(records().keys())
      const after = edit(tables()[0]!)
      change(edit)
      // The edit itself leaves new cells without a key, while the stored ones have got one.
      // Blanking keys that were unknown before the change makes both sides comparable.
      const now = mapCells(tables()[0]!, (cell) => ({
        ...cell,
        key: known.has(cell.key) ? cell.key : '',
      }))
      expect(now, `${seed}: ${name}`).toEqual(after)
    }
  }
})

it('keeps the keys of a moved column, and counts a new one by its place', () => {
  const { tables, change, records } = open()
  // Moving column 3 before column 2 costs one new y for each of its three cells; its neighbours
  // keep theirs, and the number in the keys no longer tells the place.
  const plan = change(ops.moveColumn('jipo_0_cateinfo_3', -1))
  expect(plan.edits.map(({ k }) => k)).toEqual(
    ['cateinfo', 'td1', 'td2'].map((part) => `jipo_0_${part}_3`),
  )
  expect(names(tables()[0]!).slice(0, 3)).toEqual(['起因', '转折', '经过'])
  change(ops.addColumn('jipo_0_cateinfo_2', ''))
  const { key } = tables()[0]!.columns[3]!.head
  expect(key).toBe(`jipo_0_cateinfo_${records().get(key)!.content.y}`)
})

it('finds the cells of a new column again when the change is planned anew', () => {
  const { layout, tables, records } = open()
  const [before] = tables()
  const after = ops.addColumn('jipo_0_cateinfo_2', '')(before!)
  const source = { random: Math.random, stamp: 'mine' }
  // The layout draws a place anew on each call, but remembers the column's number under table,
  // stamp and count, so both plans create the same keys.
  const keysOf = () => layout.changes(records(), before!, after, source).created.map(({ k }) => k)
  expect(keysOf()).toEqual(keysOf())
})

it('gives new tables numbers that none has had', () => {
  const { layout, tables, write, records } = open()
  const table = newSheet({ biaoti: heads }, 'liushui')!
  for (let count = 1; count < 6; count++) {
    write(layout.add(0, tables().length, table))
    expect(new Set(tables().map(({ title }) => title.key)).size).toBe(count + 1)
  }
  const last = tables().at(-1)!.title.key
  write(layout.replace(last, null))
  expect(tables().some((one) => findCell(one, last))).toBe(false)
  expect(records().get(last)?.content.isuse).toBe(false)
  // Even with no table left to show, the hidden records keep their numbers taken, and the table
  // added next must find a free one.
  while (tables().length) write(layout.replace(tables()[0]!.title.key, null))
  write(layout.add(0, 0, table))
  expect(tables()).toHaveLength(1)
})

it('finds a place for a new table behind those whose numbers count no further', () => {
  const { layout, records } = open()
  // In floating point 1e308 + 1 is still 1e308, so counting up from there would never reach a free
  // number. The new key must consist of plain digits all the same.
  const odd = ['jipo_x_biaoti', 'jipo_1e308_biaoti'].map((k) => ({ k, content: { isuse: true } }))
  const all = new Map(records())
  for (const field of odd) all.set(field.k, { ...field, version: 1, uidLast: '8' })
  const table = newSheet({ biaoti: heads }, 'liushui')!
  expect(layout.add(0, 3, table)(all)!.created[0]!.k).toMatch(/^jipo_\d+_biaoti$/)
})
