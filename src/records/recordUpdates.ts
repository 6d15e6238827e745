import type { Id } from '@/backend/operations'
import { merchants, type Tenant } from '@/settings/deployment'
import { rewrite } from './rewrite'
import { withoutBinding } from './twoWay'

interface ArticleKey {
  articleID: Id
  token: string
}

/** "remove" takes away the binding to an assembly line, "update" sets the keywords, all else clears them. */
export const updateArticleKeywords = async ({
  articleID,
  token,
  type,
  value = '',
}: ArticleKey & { type: string; value?: string }): Promise<number> => {
  const next = ({ keywords = '' }: { keywords?: string }) => {
    if (type === 'remove') return withoutBinding(keywords)
    return type === 'update' ? value : ''
  }
  return (await rewrite(articleID, ({ info }) => ({ keywords: next(info) }), token)).code
}

export interface ItemMember {
  uid: number
  [right: string]: unknown
}

/** 0 for a tenant that isn't listed. */
export const getMerchantIdByDomain = (tenant: string): number => merchants[tenant as Tenant] ?? 0
