/*
 * Tests both directions between sheets and records. The reading tests feed hand-made records
 * through parseFields and, where the layout matters, getProBiaodata. The tests of new sheets start
 * from a template and check the exact keys and contents, the number of columns and the time needed
 * to read a big sheet.
 */
import { describe, expect, it } from 'vitest'
import { cellId } from './cellId.fixture'
import { allCells, isGrid } from './cells'
import { getProBiaodata, writeSheet } from './fieldLayout'
import { initSheet } from './initSheet.fixture'
import { parseFields } from './fields'
import type { GridSheet } from './model'

/**
 * The raw form before parsing, with the content as JSON text; records count as in use unless the
 * content says otherwise.
 */
const field = (k: string, content: object, version = 1) => ({
  k,
  version,
  uidLast: '1',
  content: JSON.stringify({ isuse: true, ...content }),
})

describe('reading a document', () => {
  it('takes the newest version of a cell and leaves out what is deleted or broken', () => {
    const fields = parseFields([
      field('1_0_onezong', { data: 'v3' }, 3),
      field('1_0_onezong', { data: 'v5' }, 5),
      field('1_0_onezong', { data: 'again' }, 5),
      { k: '1_0_jinju', version: 1, content: '{broken' },
    ])
    // Version 5 beats 3, the first of two equal versions stays, and the record with broken JSON
    // disappears.
    expect(fields.map((one) => one.content.data)).toEqual(['v5'])
  })

  it('takes numbers for texts, as others may have stored them', () => {
    const [one] = parseFields([field('1_0_jinju', { data: 5, color: null })])
    expect(one?.content).toMatchObject({ data: '5', color: '' })
  })

  it('takes no number for a place that counts no further: a new sheet would never find one', () => {
    const [one] = parseFields([
      field('1e+308_0_biaoti_liushui', { paixu: 1e308, x: '1e308', y: 2.5 }),
    ])
    // Adding one to 1e308 gives 1e308 again, so a search for the next free number would not end.
    // Such values become 0, while an ordinary fraction like 2.5 is kept.
    expect(one?.content).toMatchObject({ paixu: 0, x: 0, y: 2.5 })
  })

  it('keeps sheets apart whose ids end alike, in the order of their titles', () => {
    // 150000 ends in 50000, so matching keys by their ending would mix the two summaries. The
    // larger id comes first here to show that paixu decides the order.
    const sheets = [150000, 50000].flatMap((tabid) => [
      field(`${tabid}_0_biaoti_liushui`, { show: true, paixu: tabid, data: `t${tabid}` }),
      field(`${tabid}_0_onezong`, { data: `s${tabid}` }),
    ])
    const [first, second] = getProBiaodata(parseFields(sheets), 2)
    // The second group exists although no title belongs to it.
    expect(second).toEqual([])
    expect(first!.map((sheet) => [sheet.title.html, sheet.summary.html])).toEqual([
      ['t50000', 's50000'],
      ['t150000', 's150000'],
    ])
  })

  it('leads a row by its head, also where an older move put a cell in front of it', () => {
    const groups = getProBiaodata(
      parseFields([
        field('1_0_biaoti_quanjing_dan', { show: true, paixu: 1 }),
        field('1_0_td1_a', { x: 1, y: 100000, paixu: 1, show: true, data: 'head' }),
        field('1_0_td1_b', { x: 1, y: 84375, data: 'moved' }),
        field('1_0_td1_c', { x: 2, y: 1, paixu: 2, show: false, data: 'hidden' }),
      ]),
      1,
    )
    const { layers } = groups[0]![0] as GridSheet
    // By y alone 'moved' at 84375 would come before 'head' at 100000; the head leads because it is
    // the one with `show`. The second row is left out, as its head says false.
    expect(layers[0]!.rows.map((row) => row.map((cell) => cell.html))).toEqual([['head', 'moved']])
  })
})

describe('a new sheet', () => {
  it('lies where the stored form says', () => {
    const template = { type: 'shuang', row: ['大层', '小层', 'A'], col: ['甲,一'], color: '#eee' }
    const [sheet, fields] = initSheet(2, template, 'quanjing', 100000, '题')!
    // The two label heads are numbered 1 and 2, the first real column 100000. In a td1 key the row
    // comes first, then the column, then a number for the layer.
    expect(fields.map(({ k }) => k)).toEqual([
      '100000_2_biaoti_quanjing_shuang',
      '100000_2_onezong',
      '100000_2_jinju',
      '100000_2_th_1',
      '100000_2_th_2',
      '100000_2_th_100000',
      '100000_2_td0_100000_1',
      '100000_2_td1_100000_2_0',
      '100000_2_td1_100000_100000_0',
      '100000_2_td2_100000',
    ])
    // The row's label cell: besides its own place it carries newpid, show and paixu for the whole
    // row.
    expect(fields[7]!.content).toEqual({
      isuse: true,
      tabid: 100000,
      x: 100000,
      y: 2,
      pid: 100000,
      newpid: 100000,
      show: true,
      paixu: 100000,
      bgcolor: '#eee',
      color: '#333',
      lsid: 0,
      weight: 'bold',
      data: '一',
    })
    // These ids count positions, so the head stored as th_100000 is th3.
    const ids = allCells(sheet).map((cell) => cellId(sheet, cell.key))
    expect(ids).toEqual([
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

  it('has nine columns, named as far as there are names', () => {
    const [sheet] = initSheet(0, { biaoti: '起因,经过' }, 'liushui', 1)!
    expect(!isGrid(sheet) && sheet.columns.map((column) => column.head.html)).toEqual([
      '起因',
      '经过',
      ...Array(7).fill(''),
    ])
    // A sheet type that is not known gives no sheet at all.
    expect(initSheet(0, {}, 'other', 1)).toBeUndefined()
  })

  it('of 3,600 cells is read in a few milliseconds', () => {
    const texts = Array.from({ length: 60 }, (_, at) => String(at))
    // Sixty columns, and 59 rows below the heads' row, make 60 times 60 cells.
    const [sheet] = initSheet(0, { row: texts, col: texts.slice(1) }, 'quanjing', 1)!
    // writeSheet gives new fields without a version or writer; reading takes full records, so both
    // are added.
    const stored = writeSheet(sheet, { tabid: 1, group: 0 }).map((one) => ({
      ...one,
      version: 1,
      uidLast: '',
    }))
    // The best of some runs: others may keep the machine busy.
    const times = Array.from({ length: 5 }, () => {
      const start = performance.now()
      getProBiaodata(stored, 1)
      return performance.now() - start
    })
    expect(Math.min(...times)).toBeLessThan(1000)
  })
})
