/*
 * Checks which sheet comes out of a worksheet: one table, big layers or groups of columns, and
 * nothing where a label is missing. Except in the last test no cells are joined, so the kind has
 * to be guessed from the empty cells.
 */
import { describe, expect, it } from 'vitest'
import type { GridSheet } from './model'
import { importSheets } from './sheetImport'

/**
 * Rows are parted by a slash with a space on both sides, cells by a bar; `||` is thus a row of
 * three empty cells.
 */
const worksheet = (text: string) => ({ rows: text.split(' / ').map((row) => row.split('|')) })
const importSheet = (...given: Parameters<typeof importSheets>) => importSheets(...given)[0]
const rows = (sheet: GridSheet | undefined) =>
  sheet?.layers.map((layer) =>
    layer.rows.map((row) => row.map((cell) => cell.html.replace(/<\/?p>/g, ''))),
  )

describe('a worksheet', () => {
  it('in one layer becomes a table between its labels', () => {
    const sheet = importSheet(
      worksheet(
        '主题|出差 <计划> / 分层分类|周一|周二 / 上午|开会|12 / |没有|标题 / || / |也|没有 / 单列总结|顺利|待续 / 一句总结|两天办完 / 九行金句|早出 / |晚归 / / |别的',
      ),
      '#eee',
    )
    // Two rows have no name, which would be gaps enough for layers, but the total 顺利 in the second
    // column rules them out.
    expect(sheet?.kind).toBe('dan')
    expect([sheet?.title.html, sheet?.summary.html, sheet?.golden.html]).toEqual([
      '<p>出差 &lt;计划&gt;</p>',
      '<p>两天办完</p>',
      '<p>早出<br>晚归</p>',
    ])
    expect(rows(sheet)).toEqual([
      [
        ['分层分类', '周一', '周二'],
        ['上午', '开会', '12'],
        ['', '没有', '标题'],
        ['', '也', '没有'],
        ['单列总结', '顺利', '待续'],
      ],
    ])
    // Takes the second cell of each row: the head and closing rows carry the given colour in bold,
    // the rows between stay white.
    const looks = sheet?.layers[0]!.rows.map((row) => row[1]).map((cell) => [
      cell?.bg,
      cell?.weight,
    ])
    expect(looks).toEqual([
      ['#eee', 'bold'],
      ['#fff', 'normal'],
      ['#fff', 'normal'],
      ['#fff', 'normal'],
      ['#eee', 'bold'],
    ])
  })

  it('with gaps in its first column becomes layers', () => {
    const sheet = importSheet(
      worksheet(
        '主题||题 / 大层|小层|现状|目标 / 身体|睡眠|晚|早 / |运动|少|多 / 关系|家人|好|更好 / |朋友|远|近 / 总结||一|二 / 一句总结||行 / 九行金句|金',
      ),
      '#eee',
    )
    expect(sheet?.kind).toBe('shuang')
    expect(sheet?.layers.map((layer) => layer.head?.html)).toEqual(['<p>身体</p>', '<p>关系</p>'])
    // A layer runs from one name in the first column to the next, so 关系 also takes the 朋友 row
    // below it.
    expect(rows(sheet)?.[1]).toEqual([
      ['家人', '好', '更好'],
      ['朋友', '远', '近'],
    ])
    expect(sheet?.totals.map((cell) => cell.html)).toEqual(['<p>一</p>', '<p>二</p>'])
    expect([sheet?.title.html, sheet?.golden.html]).toEqual(['<p>题</p>', '<p>金</p>'])
  })

  it('with its topic behind two columns of labels has layers, also of one row', () => {
    const sheet = importSheet(
      worksheet(
        '主题||题 / 大层|小层|现状 / 身体|睡眠|晚 / |运动|少 / 关系|家人|好 / 总结||一 / 一句总结||行',
      ),
      '#eee',
    )
    // Only one row lacks a name here, one gap too few, so the empty cell between 主题 and 题 decides
    // for layers.
    expect(sheet?.layers.map((layer) => layer.rows.length)).toEqual([2, 1])
    expect(sheet?.summary.html).toBe('<p>行</p>')
  })

  it('with gaps in its first row becomes groups of columns', () => {
    const sheet = importSheet(
      worksheet(
        '主题|题 / 标题|上半年|||下半年| / 季度|一|二|三|四|五 / 收入|1|2|3|4|5 / 总结|a|b|c|d|e / 一句总结|行',
      ),
      '#eee',
    )
    // A group reaches to the next filled cell: 上半年 covers columns 1 to 3, 下半年 covers 4 and 5.
    expect(sheet?.groups.map((group) => group.columns.length)).toEqual([3, 2])
    expect(rows(sheet)).toEqual([
      [
        ['收入', '1', '2', '3', '4', '5'],
        ['总结', 'a', 'b', 'c', 'd', 'e'],
      ],
    ])
  })

  it.each(['主题|a / b|c', 'a|b / 一句总结|c', ''])(
    'without its labels gives nothing: %s',
    (text) => {
      expect(importSheet(worksheet(text), '#eee')).toBeUndefined()
    },
  )
})

it('a workbook of very many joined rows holds no phone', { timeout: 6000 }, () => {
  const line = (text: string) => [text, ...Array<string>(19).fill('')]
  const rows = [...Array<string>(25_000).fill('行'), '一句总结'].map(line)
  // About 25,000 merges of twenty cells make half a million joined places. Searching the whole
  // list for each place would run past the time limit.
  const merges = rows.map((_, row) => ({ row, col: 0, rows: 1, columns: 20 }))
  expect(importSheets({ rows: [line('主题'), ...rows], merges }, '#eee')).toHaveLength(1)
})
