import type { Category } from '@/backend/operations'

export interface Place extends Category {
  children: Place[]
}

const isSquare = ({ type }: Category) => type === 'square'

/**
 * Where a line can be published: squares with their categories, and in these the places themselves. What
 * leads to no place is left out.
 */
export function publishTree(categories: Category[]): Place[] {
  const ordinary = categories.filter(({ type }) => type !== 'link')
  const below = (parent: Category): Place[] =>
    ordinary
      .filter(({ pid, id }) => pid === parent.id && id !== parent.id)
      .map((category) => ({ ...category, children: below(category) }))
  return ordinary
    .filter(isSquare)
    .map((square) => ({
      ...square,
      children: below(square).filter(({ children }) => children.length),
    }))
    .filter(({ children }) => children.length)
}

/** The names from the square down to a category, as "公共广场-学习-读书"; "" for what lies below none. */
export function placeName(categories: Category[], id: number): string {
  const byId = new Map(categories.map((category) => [category.id, category]))
  const names: string[] = []
  const seen = new Set<number>()
  for (let at = byId.get(id); at && !seen.has(at.id); at = byId.get(at.pid)) {
    seen.add(at.id)
    names.unshift(at.name)
    if (isSquare(at)) return names.join('-')
  }
  return ''
}
