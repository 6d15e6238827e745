import type { Query } from '@/platform/pages'

export type ArticleSource =
  /** `isClean` articles are shown as they were written. */
  | { from: 'own'; id: string; isClean: boolean }
  | { from: 'assembly' | 'public' | 'page'; id: string }
  | { from: 'tenant'; id: string; tenant: string }
  | { from: 'category'; id: string; cateId: string }

export interface Place {
  isEmbedded: boolean
  /** The page for help and agreements; the other one is for plain reading. */
  isHelp: boolean
}

/** Which service holds the article that a link names. */
export function articleSource(query: Query, { isEmbedded, isHelp }: Place): ArticleSource {
  const { id = '', type, cateId, subMain, onePageId } = query
  if (onePageId) return { from: 'page', id: onePageId }
  if (subMain) return { from: 'tenant', id, tenant: subMain }
  if (type === 'assembly') return { from: 'assembly', id }
  // Inside other pages, 0 is what a menu hands on for "no category".
  if (!cateId || (isEmbedded && cateId === '0')) return { from: 'own', id, isClean: isHelp }
  return Number(cateId) === 0 ? { from: 'public', id } : { from: 'category', id, cateId }
}
