/*
 * Checks that stored records survive being read into a sheet and written back, and that grids keep
 * their texts when their kind changes. The first suite goes from a full record through incomplete
 * older ones to sheets altered by random edits, comparing written records as well as cell texts.
 * The second starts its layer and group conversions from one shared grid, which stays usable
 * because each conversion gives a new sheet.
 */
import { describe, expect, it } from 'vitest'
import { cellId } from './cellId.fixture'
import { allCells, mapCells } from './cells'
import { readContentSheet, writeContentSheet } from './contentLayout'
import { convertSheet, inColor } from './convert'
import type { GridSheet, Sheet } from './model'
import { newSheet } from './newSheet'
import { randomEdit } from './randomEdit.fixture'
import { seededRandom } from './seededRandom.fixture'

const shtCell = (text: string, more = {}) => ({
  text,
  bgcolor: '#fff',
  color: '#333',
  lsid: 0,
  weight: 'normal',
  ...more,
})

const double = {
  type: 'shuang',
  sheettype: 'quanjing',
  type1: 'energy',
  biaoti: '<p>题</p>',
  onezong: '',
  jinju: '',
  cateInfo: [
    { cate1Id: 1, cate1Name: '大层' },
    { cate1Id: 2, cate1Name: '小层' },
    { cate1Name: 'A', bg: '#7030a0', color: 'white' },
  ],
  jilu: [
    { ren: shtCell('甲', { detail: 'x' }), clue: [[shtCell('一'), shtCell('二', { lsid: 5 })]] },
  ],
  yiju: [['总']],
}

describe('a sheet inside an article', () => {
  it('comes back as it was, with fields that only others know', () => {
    const sheet = readContentSheet(double)!
    // Without a place the writer adds no `k`, and `type1`, `cate1Id` and `detail` come back
    // through `rest`.
    expect(writeContentSheet(sheet)).toEqual(double)
    expect(allCells(sheet).map(({ key }) => cellId(sheet, key))).toEqual([
      'biaoti',
      'zong',
      'jinju',
      'td00',
      'td10-0-0',
      'td10-0-1',
      'th1',
      'th2',
      'th3',
      'td21',
    ])
  })

  // An empty `cateInfo` without a `type` brings in the nine ready heads. One that holds entries,
  // even null, doesn't: two heads and two flows give two columns, with empty texts for the nulls.
  it.each([
    [
      { jilu: [['流', '总']], cateInfo: [] },
      'liushui',
      [
        '标题1',
        '流',
        '总',
        ...Array.from({ length: 8 }, (_, at) => [`标题${at + 2}`, '', '']).flat(),
      ],
    ],
    [
      { jilu: [['流', '总'], null], cateInfo: [null, { cate1Name: 'B' }] },
      'liushui',
      ['', '流', '总', 'B', '', ''],
    ],
    [
      { jilu: [['变', '补']], cateInfo: [{ cate1Name: '新' }], lefttext: 'lian' },
      'lian',
      ['新', '变', '补'],
    ],
    [{ jilu: [[shtCell('a')]], type: 'dan' }, 'dan', ['a']],
  ])('of an older document is repaired and recognised: %#', (record, kind, texts) => {
    const sheet = readContentSheet(record)!
    expect(sheet.kind).toBe(kind)
    // Title, summary and golden come first, so the slice leaves the sheet's own cells.
    expect(
      allCells(sheet)
        .slice(3)
        .map((cell) => cell.html),
    ).toEqual(texts)
  })

  it.each(['dan', 'shuang', 'luoxuan', 'liushui'])(
    'reads back after ten operations: %s',
    (type) => {
      const template = {
        type,
        row: ['a', 'b', 'c', 'd'],
        col: ['1,2,3', '4,5', '6'],
        color: '#eee',
      }
      for (let seed = 1; seed <= 30; seed++) {
        const random = seededRandom(seed)
        let names = 0
        // Edits find columns by the key of their head, so new cells with an empty key need a
        // distinct one before the next edit.
        const name = (sheet: Sheet) =>
          mapCells(sheet, (cell) => (cell.key ? cell : { ...cell, key: `n${++names}` }))
        let sheet = name(newSheet(template, type === 'liushui' ? type : 'quanjing')!)
        for (let count = 0; count < 10; count++) sheet = name(randomEdit(sheet, random)[1](sheet))
        const again = readContentSheet(writeContentSheet(sheet))!
        // Records are compared, not sheets: reading names cells after their place, so the keys
        // made here don't return.
        expect(writeContentSheet(again)).toEqual(writeContentSheet(sheet))
        const looks = (one: Sheet) => allCells(one).map((cell) => cell.html)
        // A text lost in writing would be missing from both records above; this comparison with
        // the edited sheet shows it.
        expect(looks(again)).toEqual(looks(sheet))
      }
    },
  )
})

describe('changing the kind of a grid', () => {
  const texts = (sheet: GridSheet) =>
    sheet.layers.map(({ head, rows }) => [
      head?.html,
      ...rows.map((row) => row.map((cell) => cell.html)),
    ])
  const single = newSheet(
    { row: ['角', 'A', 'B', 'C', 'D'], col: ['1', '2', '3', '4', '5', '总结'], color: '#eee' },
    'quanjing',
  ) as GridSheet

  it('cuts rows into layers of three, and joins them again', () => {
    // The five rows between the header and the closing row split into 3 and 2.
    const layered = convertSheet(single, 'shuang', '#eee')
    expect(layered.layers.map((layer) => [layer.head?.html, layer.rows.length])).toEqual([
      ['大层1', 3],
      ['大层2', 2],
    ])
    // One total for each of A to D; the corner column has none.
    expect(layered.totals).toHaveLength(4)
    const back = convertSheet(layered, 'dan', '#eee')
    expect(
      texts(back)[0]!
        .slice(1)
        .map((row) => row?.[0]),
    ).toEqual(['分层分类', '1', '2', '3', '4', '5', '单列总结'])
  })

  it('cuts columns into groups of three, and goes from layers to groups at once', () => {
    const grouped = convertSheet(convertSheet(single, 'shuang', '#eee'), 'dan2', '#eee')
    expect(grouped.groups.map((group) => [group.head.html, group.columns.length])).toEqual([
      ['大标题1', 3],
      ['大标题2', 1],
    ])
    // Five body rows and the closing one: the small heads have moved into `groups`. Each row holds
    // its first cell plus 3 + 1 columns, so five.
    expect(grouped.layers[0]!.rows).toHaveLength(6)
    expect(grouped.layers[0]!.rows.every((row) => row.length === 5)).toBe(true)
  })

  it('takes the colour of the sheets it comes to', () => {
    const template = { row: ['角', 'A'], col: ['1', '总结'], color: '#eee' }
    const sheet = inColor(newSheet(template, 'quanjing') as GridSheet, '#abc')
    // Header, first column and closing row take the colour; the one inner cell stays white.
    expect(sheet.layers[0]!.rows.map((row) => row.map(({ bg }) => bg))).toEqual([
      ['#abc', '#abc'],
      ['#abc', '#fff'],
      ['#abc', '#abc'],
    ])
  })
})
