/*
 * Checks how categories become tabs and how lines are sorted into named groups.
 */
import { expect, test } from 'vitest'
import type { Category } from '@/backend/operations'
import { lineGroups, squareTabs } from './squareTabs'

const category = (id: number, pid: number, name: string): Category => ({ id, pid, name, type: '' })

test.each([
  ['通用', ['全部', '工作']],
  ['学习', ['全部', '学习', '工作']],
])('the first tab "%s" gives the tabs %j', (first, names) => {
  // Under theme 1 stand tabs 2 and 3, with 甲 and 乙 inside. A first tab 通用 disappears, yet its 甲
  // remains under 全部.
  const all = [
    category(2, 1, first),
    category(3, 1, '工作'),
    category(4, 2, '甲'),
    category(5, 3, '乙'),
  ]
  const tabs = squareTabs(all, 1)
  expect(tabs.map(({ name }) => name)).toEqual(names)
  expect(tabs[0]!.children.map(({ name }) => name)).toEqual(['甲', '乙'])
})

test('lines stand under the group that they name, and nowhere else', () => {
  // Tags must equal a name exactly, so "个人,团队" fits neither group.
  const lines = [{ tags: '团队' }, { tags: '个人' }, { tags: '个人,团队' }]
  const named = (remark: string) => lineGroups(lines, remark).map(({ name }) => name)
  expect(named('个人,空的,团队')).toEqual(['个人', '团队'])
  expect(lineGroups(lines)).toEqual([{ name: '', articles: lines }])
})
