/*
 * Parses answers written as Markdown and checks which cells of a sheet they fill, and with what
 * HTML. Tables, flow sheets and chains each place themes and points differently, and what finds no
 * cell is dropped; most cases therefore count the written cells. The last case calls the functions
 * that turn points into HTML directly.
 */
import { describe, expect, it } from 'vitest'
import { MarkdownParser } from '@/ai/outline'
import { cellId } from '../core/cellId.fixture'
import { allCells, mapCells } from '../core/cells'
import type { Sheet } from '../core/model'
import { newSheet } from '../core/newSheet'
import { answerCells, pointsDataArrange, pointsDataArrangeLian } from './answerCells'

const named = (sheet: Sheet) => {
  let count = 0
  // Texts are collected by key, so each cell needs one of its own; with equal keys they would
  // overwrite each other and the counts would be too low.
  return mapCells(sheet, (cell) => ({ ...cell, key: `k${++count}` }))
}
/**
 * The row of heads counts as one of the rows, so only rows - 1 labels are passed for the side.
 */
const table = (rows: number, columns: number, type = 'dan') =>
  named(
    newSheet(
      {
        type,
        row: Array.from({ length: columns }, () => '列'),
        col: Array.from({ length: rows - 1 }, () => '行'),
      },
      'quanjing',
    )!,
  )
const flow = (kind = 'liushui') => named(newSheet({}, kind)!)

/** The cells that an answer writes, by the names that people know them by. */
function written(sheet: Sheet, answer: string): Record<string, string> {
  const texts = answerCells(sheet, new MarkdownParser().parse(answer))
  const keys = new Set(allCells(sheet).map((cell) => cell.key))
  // An answer must not write to a key that the sheet doesn't have; this is checked before keys
  // become readable names such as td11-0.
  expect([...texts.keys()].filter((key) => !keys.has(key))).toEqual([])
  return Object.fromEntries([...texts].map(([key, html]) => [cellId(sheet, key), html]))
}

const themes = (count: number, points = 1, name = (n: number) => `题${n}`) =>
  Array.from({ length: count }, (_, at) => at + 1)
    .map((n) => {
      const all = Array.from({ length: points }, (_, at) => `### ${n}.${at + 1} 点${at + 1}\n说明`)
      return `## ${n} ${name(n)}\n${all.join('\n')}`
    })
    .join('\n')

describe('a table', () => {
  it('gets a theme for each row between heads and closing row, a point for each cell', () => {
    const cells = written(table(11, 10), themes(12, 12))
    // Eleven rows less heads and closing row leave nine themes, each with its head and nine
    // points: 9 × 10 = 90. Themes and points 10 to 12 are dropped.
    expect(Object.keys(cells)).toHaveLength(90)
    expect(cells['td11-0']).toBe('<p>题1</p>')
    expect(cells['td19-9']).toBe('<p><strong>9. 点9。</strong>说明</p>')
    expect(cells['td110-0']).toBeUndefined()
  })

  it.each([
    ['fewer columns', table(11, 4), themes(1, 9), 4],
    ['fewer rows', table(4, 10), themes(9, 1), 4],
    ['circles', table(4, 4, 'luoxuan'), themes(3, 3), 8],
    [
      'big layers',
      named(newSheet({ type: 'shuang', row: ['a', 'b', 'c'], col: ['x,1,2', 'y,3'] }, 'quanjing')!),
      themes(9, 1),
      6,
    ],
  ])('drops what finds no cell: %s', (_, sheet, answer, count) => {
    expect(Object.keys(written(sheet, answer))).toHaveLength(count)
  })

  it('keeps the head of the last row when its theme is only the closing words', () => {
    // Both names contain 最, but only the last theme that is placed can be the closing words, so 最初
    // is still written as a head. The third row loses its name, not its point.
    const cells = written(
      table(11, 10),
      themes(3, 1, (n) => (n === 3 ? '最后的话' : '最初')),
    )
    expect(cells['td11-0']).toBe('<p>最初</p>')
    expect(cells).not.toHaveProperty('td13-0')
    expect(cells).toHaveProperty('td13-1')
  })
})

describe('a flow sheet', () => {
  it('gets a theme for each column', () => {
    const cells = written(flow(), `${themes(12, 2)}\n**主题2总结**：好<坏`)
    // Nine heads, nine cells of points and one summary make 19. The summary stands behind theme 12
    // but names theme 2, so it goes to the second column.
    expect(Object.keys(cells)).toHaveLength(19)
    expect(cells.th9).toBe('<p>题9</p>')
    expect(cells.td22).toBe('<p>好&lt;坏</p>')
  })

  it('gets closing words only when the answer has some', () => {
    const poem = Array.from({ length: 9 }, (_, at) => `${at + 1}. 行`).join('\n')
    const ending = `## 最终总结\n**总结提炼**：\n一句\n**诗歌创作**：\n${poem}`
    expect(written(flow(), themes(1))).not.toHaveProperty('zong')
    const { zong, jinju } = written(flow(), `${themes(1)}\n${ending}`)
    expect([zong, jinju]).toEqual(['<p>一句</p>', '<p>行</p>'.repeat(9)])
  })
})

describe('a chain', () => {
  it('gets the stock, then a ring for each stage', () => {
    const cells = written(flow('lian'), themes(10, 3))
    // The first theme fills one cell, the stock, and drops its other points; nine stages with
    // three cells each make 27 more. With four themes it is 1 + 3 × 3 = 10.
    expect(Object.keys(cells)).toHaveLength(28)
    expect(cells.zong).toBe('<p>说明。</p>')
    expect(Object.keys(written(flow('lian'), themes(4, 3)))).toHaveLength(10)
  })

  it('finds texts that stand on their heading', () => {
    const answer = `## 0 起初
### 1 存量：总是熬夜
## 1 第一周
### 1.1 变量1：要早起
### 1.2 补充增量
补充增量1：睡眠有周期
### 1.3 提前半小时关灯`
    // A label on the heading is cut off and the words behind it become the text. A bare label such
    // as 补充增量 adds nothing, and the line below keeps its own label. A heading without label or
    // description is itself the text.
    const { zong, td11, td21, th1 } = written(flow('lian'), answer)
    expect([zong, td11, td21, th1]).toEqual([
      '<p>总是熬夜。</p>',
      '<p>要早起。</p>',
      '<p>补充增量1：睡眠有周期。</p>',
      '<p>提前半小时关灯。</p>',
    ])
  })
})

it('writes points as separate paragraphs', () => {
  const point = (...descriptions: string[]) => ({ name: '名', descriptions })
  // A single point drops its name if it has a description. 一。 has its stop already, 二 gets a
  // semicolon, and the last part is left as it is.
  expect(pointsDataArrange([point('一。', '二', '三')])).toBe('<p>一。二；三</p>')
  expect(pointsDataArrange([point()])).toBe('<p>名</p>')
  expect(pointsDataArrange([point('一'), point('<b>')])).toBe(
    '<p><strong>1. 名<br /></strong>一</p><p><strong>2. 名<br /></strong>&lt;b&gt;</p>',
  )
  const unnamed = { name: '', descriptions: ['一'] }
  expect(pointsDataArrange([unnamed, unnamed])).toBe('<p>1. 一</p><p>2. 一</p>')
  // Parts lose their closing stops, are joined by commas and end in one full stop; a question mark
  // stays. A point without text still gives an empty paragraph, so the ones after it keep their
  // place.
  expect(pointsDataArrangeLian([point('一', '二。'), point('为什么？'), point()])).toEqual([
    '<p>一，二。</p>',
    '<p>为什么？</p>',
    '<p></p>',
  ])
})
