/*
 * Checks the workbook by reading its finished bytes back. Empty cells get numbered texts, pass
 * through `sectionRows` and `workbookOf`, and come back as rows of text and merged ranges, so a
 * cell in the wrong place shows by its number. The last test goes on through the app's own import
 * and compares the sheets themselves.
 */
import { read, utils } from '@e965/xlsx'
import { expect, it } from 'vitest'
import type { Sheet, SheetTemplate } from '@/sheets/core/model'
import { allCells, mapCells } from '@/sheets/core/cells'
import { newSheet } from '@/sheets/core/newSheet'
import { importSheets } from '@/sheets/core/sheetImport'
import { readSheet } from '@/platform/sheetReader'
import { linesOf } from '@/text/html'
import { workbookOf } from './exportWorkbook'
import { sectionRows } from './sheetRows'

/** A new sheet whose empty cells say in which order they are read. */
function filled(sheettype: string, template: SheetTemplate = {}): Sheet {
  let count = 0
  // Two paragraphs and escaped signs have to arrive as `题 <1>`, a line break and `二`.
  const sheet = newSheet(template, sheettype, '<p>题 &lt;1&gt;</p><p>二</p>')!
  return mapCells(sheet, (cell) => (cell.html ? cell : { ...cell, html: `<p>c${++count}</p>` }))
}

async function written(sheets: Sheet[]) {
  // The group without sheets adds no row: `组` follows right after the empty first one.
  const book = await workbookOf(
    sectionRows([
      { title: '空', sheets: [] },
      { title: '组', sheets },
    ]),
  )
  const sheet = read(await book.arrayBuffer()).Sheets.sht1!
  const merges = (sheet['!merges'] ?? []).map((range) => utils.encode_range(range))
  // Blank rows and cells are kept, or the positions compared below would shift.
  const rows = utils.sheet_to_json<string[]>(sheet, {
    header: 1,
    range: 0,
    defval: '',
    blankrows: true,
  })
  return { rows: rows.map((row) => row.join('|').replace(/\|+$/, '')), merges }
}

const names = '一,二,三,四,五,六,七,八,九'
const columns = names.replaceAll(',', '|')

it('writes a flow as a real workbook, with an empty row around it', async () => {
  const { rows, merges } = await written([filled('liushui', { biaoti: names })])
  // The two single rows are read first, as c1 and c2; then every head takes a pair, from c3 and c4
  // to c19 and c20.
  expect(rows).toEqual([
    '',
    '组',
    '主题||题 <1>\n二',
    `标题||${columns}`,
    '流水||c3|c5|c7|c9|c11|c13|c15|c17|c19',
    '单列总结||c4|c6|c8|c10|c12|c14|c16|c18|c20',
    '一句总结||c1',
    '九行金句||c2',
    '',
  ])
  expect(merges).toContain('C3:K3')
  expect(merges).toContain('A4:B4')
})

// A body begins in row 4, after the empty row, the group and the title; so A5:A6 is the `A` that
// covers its rows 1 and 2.
it.each<[string, Sheet, string[], string[]]>([
  [
    'layers',
    filled('quanjing', { type: 'shuang', row: ['大', '小', '甲'], col: ['A,1,2', 'B,3'] }),
    ['大|小|甲', 'A|1|c3', '|2|c4', 'B|3|c5', '单列总结||c6'],
    ['A5:A6'],
  ],
  [
    'columns in two levels',
    filled('quanjing', { type: 'dan2', row: ['外,甲,乙', '内,丙'], col: ['行', '总'] }),
    ['标题||外||内', '||甲|乙|丙', '行||c3|c4|c5', '总||c6|c7|c8'],
    ['A4:B5', 'C4:D4'],
  ],
  [
    'rows',
    filled('quanjing', { row: ['角', '甲'], col: ['行', '总'] }),
    ['角||甲', '行||c3', '总||c4'],
    ['A4:B4'],
  ],
])('a table with %s keeps its shape', async (_, sheet, body, merges) => {
  const result = await written([sheet])
  expect(result.rows.slice(3, 3 + body.length)).toEqual(body)
  expect(result.merges).toEqual(expect.arrayContaining(merges))
})

it('leaves out no kind of sheet', async () => {
  const chain = filled('lian', { biaoti: names })
  const text = filled('write')
  // The circles hold the chain a second time, hence two rows of `变量` below.
  const circles = { ...filled('quanjing', { row: ['角'], col: [] }), circles: [chain] }
  const { rows } = await written([chain, text, circles])
  expect(rows.filter((row) => row.startsWith('变量||c'))).toHaveLength(2)
  expect(rows.some((row) => row.startsWith('正文||c'))).toBe(true)
})

it('comes back with the same texts, whatever is empty and however many tables it holds', async () => {
  const tables = [
    filled('quanjing', { row: ['角', '甲', '乙', '丙'], col: ['主题', '行', '总'] }),
    filled('quanjing', { type: 'shuang', row: ['大', '小', '甲'], col: ['A,1,2', 'B,3'] }),
    filled('quanjing', { type: 'shuang', row: ['大', '小', '甲', '乙'], col: ['A,1', 'B,3'] }),
    filled('quanjing', { type: 'dan2', row: ['外,甲,乙', '内,丙'], col: ['行', '总'] }),
  ]
  // Names and heads are emptied as well as the texts c3, c4 and c8.
  const emptied = tables.map((sheet) =>
    mapCells(sheet, (cell) =>
      /^(<p>)?[甲乙行AB]|c[348]</.test(cell.html) ? { ...cell, html: '' } : cell,
    ),
  )
  const flows = [filled('liushui', { biaoti: names }), filled('lian', { biaoti: names })]
  // Flows stand first because the import passes over them: of these ten sheets the last eight are
  // expected back.
  const all = [...flows, ...tables, ...emptied]
  const book = await workbookOf(sectionRows([{ title: '组', sheets: all }]))
  const read = importSheets(await readSheet(new File([book], 'a.xlsx')), '#eee')
  const texts = (sheet: Sheet) => [sheet.kind, ...allCells(sheet).map(({ html }) => linesOf(html))]
  expect(read.map(texts)).toEqual(all.slice(flows.length).map(texts))
})
