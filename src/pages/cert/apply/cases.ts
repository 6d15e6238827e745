import type { Article, Id } from '@/backend/operations'
import { buildAddress } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { recordRoute } from '@/records/openRecord'
import { store } from '@/session/store'

/** The address under which a reviewer opens a document; "" for what is none. */
export function caseLink(article: Article): string {
  const route = recordRoute(article)
  return route ? buildAddress(`/${route.path.replace(/^\//, '')}`, route.query) : ''
}

/** The cases chosen for an application, kept on the phone until it is filed. */
export function chosenCases(itemId: Id) {
  const key = `form-${store.uid}-cases-${itemId}`
  return {
    read: () => getStorage<string[]>(key) || [],
    keep: (links: string[]) => setStorage(key, links),
    forget: () => removeStorage(key),
  }
}
