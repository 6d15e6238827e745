/*
 * Checks that the key that chooses a theme survives both ways of storing, a whole sheet as content
 * and single field records, and that taking it back leaves it empty again. The record half builds
 * on itself: the plan of the first change is applied before the second is planned.
 */
import { expect, it } from 'vitest'
import { readContentSheet, writeContentSheet } from './contentLayout'
import { applyPlan, fieldChanges } from './fieldChanges'
import { getProBiaodata } from './fieldLayout'
import { initSheet } from './initSheet.fixture'
import type { Sheet } from './model'
import { newSheet } from './newSheet'
import { addThemeKey, themeKeyBack, themeKeyOf } from './themeKey'

it('is stored with a sheet, wherever that lies', () => {
  const flow = newSheet({ biaoti: '一,二,三' }, 'liushui')!
  const again = (sheet: Sheet) => readContentSheet(writeContentSheet(sheet))!
  expect(themeKeyOf(again(flow))).toBe('')
  expect(themeKeyOf(again(addThemeKey(flow)))).toBe('选主题')
  expect(themeKeyOf(again(themeKeyBack(flow)(again(addThemeKey(flow)))))).toBe('')

  const [, fields] = initSheet(0, { biaoti: '一,二,三' }, 'liushui', 100000, '题')!
  const records = new Map(fields.map((field) => [field.k, { ...field, version: 1, uidLast: '1' }]))
  const [stored] = getProBiaodata(records.values(), 1)[0]!
  const plan = fieldChanges(records, stored!, addThemeKey(stored!), { random: () => 0, stamp: '1' })
  expect(plan.edits).toEqual([{ k: stored!.title.key, change: { theme: '选主题' } }])
  const marked = applyPlan(records, plan)
  const [chosen] = getProBiaodata(marked.values(), 1)[0]!
  expect(themeKeyOf(chosen!)).toBe('选主题')
  // The earlier state has no theme, so themeKeyBack fills in "" instead of leaving the field out;
  // only a written value can replace the one in the stored title.
  const back = themeKeyBack(stored!)(chosen!)
  const { edits } = fieldChanges(marked, chosen!, back, { random: () => 0, stamp: '2' })
  expect(edits).toEqual([{ k: stored!.title.key, change: { theme: '' } }])
})
