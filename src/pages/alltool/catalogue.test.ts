/*
 * Checks how tools are sorted into parts, suggested for a typed text and laid out for a menu
 * entry. All tests share one small catalogue, parsed from lines as the real one is, so the order
 * of its lines decides the expected titles.
 */
import { describe, expect, test } from 'vitest'
import { parseTools } from '@/records/toolCatalogue'
import { arrange, partsOf, suggestTools, toolsOfMenu } from './catalogue'

const line = (group: string, title: string, fenlei: string) =>
  `${group},${title},tamrix,1,2,zuhe,${fenlei},,,`
const tools = parseTools(
  [
    line('甲', '看见模型', '末'),
    line('甲', '看见', '10'),
    line('甲', 'AI看见', '2'),
    ...['一', '二', '三', '四', '五'].map((title) => line('素养工具', title, '情绪')),
  ].join('\n'),
)
const titles = (list: { title: string }[]) => list.map(({ title }) => title).join()

test('numbered parts come first, by their number', () => {
  // Compared as text, "10" would come before "2".
  expect(partsOf(tools.slice(0, 3)).map(({ name }) => name)).toEqual(['2', '10', '末'])
})

test('a tool and its model are suggested once, whatever the letter case', () => {
  // "看见模型" comes first in the catalogue, so "看见" is left out as its double; "AI看见" is another
  // title and stays.
  expect(titles(suggestTools(tools, '看见'))).toBe('看见模型,AI看见')
  expect(titles(suggestTools(tools, 'ai'))).toBe('AI看见')
  expect(suggestTools(tools, ' ')).toEqual([])
})

describe('the panel of a menu entry', () => {
  const layouts = [
    {
      title: '情绪',
      tool: [{ title: '第一步', child: [{ title: '前两个', start: 4, end: 6 }] }],
      game: [{ title: '螺旋游戏', series: [3, 1, 3, 99] }],
    },
  ]
  const show = (menu: { name: string; pname?: string; index2?: string }) =>
    arrange(toolsOfMenu(tools, menu), menu, layouts)

  // Places count from 1: 4 to 6 of five tools gives the last two, and the series 3, 1, 3, 99
  // repeats the third and skips the place that doesn't exist.
  test.each([
    [{ name: '甲' }, 'AI看见,看见,看见模型'],
    [{ name: '情绪', index2: '1' }, '四,五'],
    [{ name: '全部', pname: '情绪', index2: '1' }, '四,五'],
    [{ name: '情绪', index2: '2' }, '一,二,三,四,五'],
    [{ name: '螺旋游戏', pname: '情绪', index2: '1' }, '三,一,三'],
    [{ name: '开心馆游戏', pname: '情绪', index2: '1' }, ''],
    [{ name: '没有', index2: '1' }, ''],
  ])('%j shows %s', (menu, shown) => {
    const all = show(menu).flatMap(({ parts }) => parts.flatMap(({ child }) => child))
    expect(titles(all)).toBe(shown)
  })
})
