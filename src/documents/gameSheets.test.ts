/*
 * Checks what games put into the first sheet: numbers in the empty cells of a table, and the cell
 * for an answer. The table goes through its stored form, is edited by key in the store and read
 * again from what `write` returns, since the numbers come only then.
 */
import { expect, it } from 'vitest'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import type { ColumnSheet, GridSheet, Sheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import { extractTextFromHTML } from '@/text/html'
import { answerCell, numbered } from './gameSheets'
import { sheetContent, sheetsIn } from './sheetContent'

const opened = (sheet: Sheet) =>
  sheetContent([{ value: [writeContentSheet(sheet)] }], {
    uid: '1',
    random: Math.random,
    changed: () => {},
  })

it('empty cells of a radar are numbered after the largest number when it is saved', () => {
  const grid = newSheet({ row: ['角', 'A', 'B', 'C'], col: ['3', '总'] }, 'quanjing')!
  const content = numbered(opened(grid))
  const rowOf = (sheet?: Sheet) => (sheet as GridSheet).layers[0]!.rows[1]!
  // The row's own name, 3, is the largest number; `x` counts as 0 and uses none up, so 4 and 5 go
  // around it.
  content.store.edit(rowOf(content.store.groups[0]![0])[2]!.key, { html: '<p>x</p>' })
  const saved = rowOf(sheetsIn(content.write())[0]![0])
  expect(saved.map(({ html }) => extractTextFromHTML(html))).toEqual(['3', '4', 'x', '5'])
  expect(saved[1]!.bg).toBe('#e2f2fd')
})

it('an answer belongs under the second head of a flow', () => {
  const flow = newSheet({ biaoti: '甲,乙' }, 'liushui') as ColumnSheet
  expect(answerCell(flow)).toBe(flow.columns[1]!.flow)
  expect(answerCell(newSheet({}, 'quanjing'))).toBeUndefined()
})
