import type { Category } from '@/backend/operations'

export interface SquareTab {
  name: string
  children: Category[]
}

/** The tabs of a theme: all categories first, which also stand for those of a tab "通用". */
export function squareTabs(all: readonly Category[], theme: number): SquareTab[] {
  const inside = (id: number) => all.filter(({ pid }) => pid === id)
  const tabs = inside(theme).map(({ id, name }) => ({ name, children: inside(id) }))
  const whole = { name: '全部', children: tabs.flatMap(({ children }) => children) }
  return [whole, ...(tabs[0]?.name === '通用' ? tabs.slice(1) : tabs)]
}

export interface LineGroup<Line> {
  name: string
  articles: Line[]
}

/** Lines in the groups that their category names, or all in one. */
export function lineGroups<Line extends { tags: string }>(
  lines: readonly Line[],
  remark = '',
): LineGroup<Line>[] {
  if (!remark) return lines.length ? [{ name: '', articles: [...lines] }] : []
  return remark
    .split(',')
    .map((name) => ({ name, articles: lines.filter(({ tags }) => tags === name) }))
    .filter(({ articles }) => articles.length)
}
