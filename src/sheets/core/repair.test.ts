/*
 * Checks that grid sheets whose rows differ in length get one width again without losing words.
 * The first test takes the way through storage: it damages field records, reads the torn sheet,
 * turns its repair into a plan of field changes and reads the sheet again once the plan is
 * applied. The second repairs a widened row directly.
 */
import { expect, test } from 'vitest'
import { applyPlan, fieldChanges } from './fieldChanges'
import { getProBiaodata } from './fieldLayout'
import { initSheet } from './initSheet.fixture'
import type { FieldRecord } from './fields'
import type { GridSheet, SheetTemplate } from './model'
import { repairColumns } from './repair'

const templates: Record<string, SheetTemplate> = {
  dan: { row: ['角', 'A', 'B'], col: ['1', '2', '总结'] },
  dan2: { type: 'dan2', row: ['上,一', '下,二'], col: ['1', '2', '总结'] },
  shuang: { type: 'shuang', row: ['大层', '小层', 'A', 'B'], col: ['甲,1,2', '乙,3'] },
}

const read = (records: Map<string, FieldRecord>) =>
  getProBiaodata(records.values(), 1)[0]![0] as GridSheet

/**
 * Compares shape only, since repaired rows may hold new cells with other keys and texts.
 */
const widths = ({ layers, totals }: GridSheet) => [
  layers.map(({ rows }) => rows.map((row) => row.length)),
  totals.length,
]

test.each(Object.keys(templates))('a stored %s sheet gets rows of one width again', (kind) => {
  const [, fields] = initSheet(0, templates[kind]!, 'quanjing', 100000)!
  const stored = fields.map((field) => [field.k, { ...field, version: 1, uidLast: '' }] as const)
  const whole = read(new Map(stored))
  // An even sheet must come back as the same object; an equal copy would fail here.
  expect(repairColumns(whole)).toBe(whole)

  // The second row has lost a cell, the last one has one too many.
  const rows = whole.layers.flatMap((layer) => layer.rows)
  const records = new Map<string, FieldRecord>(stored)
  records.delete(rows[1]!.at(-1)!.key)
  const double = records.get(rows.at(-1)!.at(-1)!.key)!
  // One step further in y puts the copy behind the last cell, and its own key keeps it from
  // replacing the original.
  const content = { ...double.content, y: double.content.y! + 1 }
  records.set(`${double.k}_9`, { ...double, k: `${double.k}_9`, content })

  const torn = read(records)
  // Makes sure that the damage shows in the sheet that was read, or the repair below would prove
  // nothing.
  expect(widths(torn)).not.toEqual(widths(whole))
  const source = { random: () => 0.5, stamp: '1' }
  const plan = fieldChanges(records, torn, repairColumns(torn), source)
  expect(widths(read(applyPlan(records, plan)))).toEqual(widths(whole))
})

test('words in a cell that is one too many stand in the last that stays', () => {
  const [, fields] = initSheet(0, templates.dan!, 'quanjing', 100000)!
  const sheet = read(
    new Map(fields.map((field) => [field.k, { ...field, version: 1, uidLast: '' }])),
  )
  const [layer] = sheet.layers
  const [head, row, ...rest] = layer!.rows
  const wide = [...row!, { ...row![1]!, key: 'more', html: '<p>我的话</p>' }]
  // The untouched head row stays first because the repair takes the width of a `dan` sheet from
  // it.
  const torn = { ...sheet, layers: [{ ...layer!, rows: [head!, wide, ...rest] }] }
  const whole = repairColumns(torn) as GridSheet
  expect(whole.layers[0]!.rows[1]!.at(-1)!.html).toContain('我的话')
})
