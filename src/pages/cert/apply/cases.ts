import type { Article, Id } from '@/backend/operations'
import { buildAddress } from '@/platform/pages'
import { recordRoute } from '@/records/openRecord'
import { keptText } from '@/session/keptText'

/** The address under which a reviewer opens a document; "" for what is none. */
export function caseLink(article: Article): string {
  const route = recordRoute(article)
  return route ? buildAddress(`/${route.path.replace(/^\//, '')}`, route.query) : ''
}

/** The cases chosen for an application, kept on the phone until it is filed. */
export const chosenCases = (itemId: Id) => keptText<string[]>('cases', itemId)
