/*
 * Reads back what the demo writers produce with the application's own parsers, so that both sides
 * must agree on the format. One test takes the path of separate cells, the other that of sheets
 * kept in the document's text.
 */
import { expect, it } from 'vitest'
import { getProBiaodata } from '../../src/sheets/core/fieldLayout.ts'
import { parseFields } from '../../src/sheets/core/fields.ts'
import type { ColumnSheet, GridSheet } from '../../src/sheets/core/model.ts'
import { readContentSheet } from '../../src/sheets/core/contentLayout.ts'
import { demoCells, demoText } from './demoCells.ts'

it('a demo document opens with its texts, and with empty sheets where nothing was written', () => {
  const template = {
    switch: [
      {
        '1': { sheettype: 'liushui', biaoti: '起因,经过' },
        '2': { sheettype: 'quanjing', row: ['办法', '多久'], col: ['第一个', '单列总结'] },
        '3': { sheettype: 'lian' },
        switchText: '',
      },
    ],
  }
  // Two writings meet three sheets, so the last one is filled from an empty list of texts.
  const cells = demoCells(template, '搬家', [
    { texts: ['周日交钥匙', 'A & B 来帮忙'], summary: '先装书' },
    { texts: [['请小周来', '半天']] },
  ])
  const records = Object.entries(cells).map(([k, content]) => ({ k, version: 1, content }))
  const [[flow], [grid], [chain]] = getProBiaodata(parseFields(records), 3) as [
    [ColumnSheet],
    [GridSheet],
    [ColumnSheet],
  ]
  expect([flow.title.html, flow.summary.html]).toEqual(['搬家', '<p>先装书</p>'])
  // The third column has no text: its cell is left as the template made it, without an empty
  // paragraph.
  expect(flow.columns.slice(0, 3).map((column) => column.flow.html)).toEqual([
    '<p>周日交钥匙</p>',
    '<p>A &amp; B 来帮忙</p>',
    '',
  ])
  // Row counting starts at -1, so the head row takes no text, the first texts land in the second
  // row, and the third keeps its template words.
  expect(grid.layers[0]!.rows.map((row) => row.map(({ html }) => html))).toEqual([
    ['办法', '多久'],
    ['<p>请小周来</p>', '<p>半天</p>'],
    ['单列总结', ''],
  ])
  expect(chain.columns).toHaveLength(9)
})

it('a demo chain opens with what was written into its circles', () => {
  const template = {
    milestones: ['流水', '首模型'],
    switch: [{ '1': { sheettype: 'quanjing', type1: 'energy', row: ['分层'], col: ['第一层'] } }],
  }
  const circles = [{ row: ['分层', '她说的'], texts: [['昨天', '随便你 || 路上小心']] }]
  const text = demoText(template, '电话', [{ texts: [], circles }])
  // Sheets are joined with "||||"; the "||" inside a written text must not add a part.
  expect(text.split('||||')).toHaveLength(1)
  const [stored] = JSON.parse(text) as unknown[]
  const [own, objective] = (readContentSheet(stored)!.circles ?? []) as GridSheet[]
  expect(own!.layers[0]!.rows[1]!.map(({ html }) => html)).toEqual([
    '<p>昨天</p>',
    '<p>随便你 || 路上小心</p>',
  ])
  // One circle is written for two milestones; the second is still made, from an empty writing.
  expect([own!.rest?.milestone, objective!.rest?.milestone]).toEqual(['流水', '首模型'])
})
