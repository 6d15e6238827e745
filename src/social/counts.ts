import { reactive } from 'vue'
import type { Article, Id } from '@/backend/operations'

/** How often an article was read, answered and liked. */
export interface Counts {
  views: number
  comments: number
  likes: number
}

/** One for all pages: whoever comes back to a list finds what the article's own page has read since. */
const known = new Map<string, Counts>()

type Counted = Pick<Article, 'id' | 'views' | 'commentNumber' | 'usefulNumber'>

export function countsOf({ id, views, commentNumber, usefulNumber }: Counted): Counts {
  const read = { views, comments: commentNumber, likes: usefulNumber }
  const counts = known.get(String(id)) ?? reactive(read)
  known.set(String(id), counts)
  return Object.assign(counts, read)
}

/** Its comments themselves were read. */
export function countComments(id: Id, comments: number) {
  const counts = known.get(String(id))
  if (counts) counts.comments = comments
}
