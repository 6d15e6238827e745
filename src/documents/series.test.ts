/*
 * Tries the readings and edits behind the diagrams on small sheets made by filled. Rings and
 * series are read out of a sheet, periods are set as columns, and a template's names are put into
 * it. The last tests also cover the questions asked beforehand: whether texts would be hidden, and
 * whether names that somebody typed would be replaced.
 */
import { expect, it } from 'vitest'
import { mapCells } from '@/sheets/core/cells'
import type { GridSheet } from '@/sheets/core/model'
import { changeCells } from '@/sheets/core/cells'
import { newSheet } from '@/sheets/core/newSheet'
import {
  hasOwnPeriods,
  hidesTexts,
  replacesOwnNames,
  ringsOf,
  seriesOf,
  setPeriod,
  templateTexts,
} from './series'

/**
 * Cells without a text get their number when it is even and an empty paragraph when it is odd, so
 * that full and empty ones alternate. Keys follow the same count and are unique.
 */
function filled(type: string, row: string[], col: string[]) {
  let count = 0
  const sheet = newSheet({ type, row, col }, 'quanjing') as GridSheet
  return mapCells(sheet, (cell) => ({
    ...cell,
    key: `k${++count}`,
    html: cell.html || `<p>${count % 2 ? '' : count}</p>`,
  }))
}
const lines = ['心情,内：感受,外：表现', '身体,内：感觉,外：作息']

it('rows with something in them are rings', () => {
  const sheet = filled('dan', ['圈', '一', '二'], ['我', '家', '总结'])
  expect(ringsOf(sheet).map(({ name }) => name)).toEqual(['我', '家'])
  // Only the filled-in numbers hold digits, so this empties the cells and leaves the names. A name
  // alone makes no ring.
  const empty = mapCells(sheet, (cell) => (/\d/.test(cell.html) ? { ...cell, html: '' } : cell))
  expect(ringsOf(empty)).toEqual([])
})

it('big layers are series, and the last one joins their texts', () => {
  const sheet = filled('shuang', ['系列', '线', '第1期', '第2期'], lines)
  const [first, second, merged] = seriesOf(sheet)
  expect([first!.name, second!.name, merged!.name]).toEqual(['心情', '身体', '合并数据'])
  expect(first!.data.map(({ id }) => id)).toEqual([1, 2])
  const texts = [first!, second!].flatMap(({ data }) => data.map(({ inner }) => inner))
  const joined = merged!.data.flatMap(({ inner }) => inner as readonly { text: string }[])
  // The merged series goes by number and then by line, the others series by series, hence the
  // sorting. Empty texts get no label.
  expect(joined.map(({ text }) => text).toSorted()).toEqual(texts.filter(Boolean).toSorted())
})

it('periods come and go as columns, and texts in those that go are noticed', () => {
  const sheet = filled('shuang', ['系列', '线', '第1期', '第2期'], lines)
  const wide = setPeriod(['周一', '周二', '周三', '周四'], '#eee')(sheet) as GridSheet
  expect(wide.heads.slice(2).map(({ html }) => html)).toEqual(
    ['周一', '周二', '周三', '周四'].map((name) => `<p>${name}</p>`),
  )
  // One cell for the line's name and four for the periods; the second column of names is the
  // layer's head and not part of the row.
  expect(wide.layers[0]!.rows[0]).toHaveLength(5)
  expect(wide.layers[0]!.rows[0]!.slice(0, 3)).toEqual(sheet.layers[0]!.rows[0])
  // With two periods only the new, empty columns would go; with none, the filled ones would too.
  expect([hidesTexts(wide, 2), hidesTexts(wide, 0)]).toEqual([false, true])
  // setPeriod itself removes filled columns without asking, so hidesTexts has to be consulted
  // before it.
  expect((setPeriod(['周一'], '#eee')(wide) as GridSheet).heads).toHaveLength(3)
})

// The pattern has to fit the whole name, so 2025年3月搬家 counts as somebody's own although it begins
// like a given one. An empty head doesn't count.
it.each([
  ['第2期', false],
  ['2025-03-05 (23:00-00:00)', false],
  ['2025-03-05', false],
  ['2025年第1周 (12-30~01-05)', false],
  ['2025年3月', false],
  ['', false],
  ['搬家那周', true],
  ['2025年3月搬家', true],
])('a period called "%s": somebody named it: %s', (name, own) =>
  expect(hasOwnPeriods(filled('shuang', ['系列', '线', '第1期', name], lines))).toBe(own),
)

it('a template names several series from the chosen one on', () => {
  const sheet = filled('shuang', ['系列', '线', '第1期'], lines)
  const template = {
    name: '',
    inner: '',
    outer: '',
    name2: '学，动',
    inner2: '想学,想动',
    outer2: '学了',
  }
  // Because name2 is filled, the lists are used. Counting starts at the second series, so 学 lands
  // there, while 动 would need a third one and is dropped.
  const texts = templateTexts(sheet, 1, template)
  const named = changeCells(sheet, texts)
  expect(named.layers[0]).toEqual(sheet.layers[0])
  const { head, rows } = named.layers[1]!
  expect([head!.html, rows[0]![0]!.html, rows[1]![0]!.html]).toEqual(
    ['学', '内：想学', '外：学了'].map((text) => `<p>${text}</p>`),
  )
  // What the mode or a template named goes without a question, what somebody typed doesn't.
  expect(replacesOwnNames(sheet, texts, lines.join())).toBe(false)
  expect(replacesOwnNames(named, texts, lines.join())).toBe(true)
  expect(replacesOwnNames(named, texts, JSON.stringify([template]))).toBe(false)
  // Names are compared whole: 学 isn't covered by 学习.
  expect(replacesOwnNames(named, texts, '学习,想学,学了')).toBe(true)
})
