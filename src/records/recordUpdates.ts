import { answered, isOk } from '@/backend/answers'
import type { ExtJson, Id } from '@/backend/operations'
import { cmsArticleDetail } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { localTime } from '@/text/dates'
import { parseStored } from '@/text/storedText'
import { merchants, type Tenant } from '@/settings/deployment'
import { rewrite, type Change } from './rewrite'
import { binding } from './twoWay'

interface ArticleKey {
  articleID: Id
  token: string
}

export const getItemDetail = ({ itemID, token }: { itemID: Id; token: string }) =>
  answered(cmsArticleDetail(itemID, token))

/** Sets one key of the extension record; all its other keys stay. */
export const updateArticleExtJson = ({
  articleID,
  token,
  key,
  value,
}: ArticleKey & { key: string; value: unknown }) =>
  rewrite(
    articleID,
    ({ extJson }) => ({ postJsonString: JSON.stringify({ ...extJson, [key]: value }) }),
    token,
  )

/** The answer's code; -1 when nobody answered. */
export const updateArticleContent = async ({
  articleID,
  token,
  allSwitch,
}: ArticleKey & { allSwitch: unknown }): Promise<number> =>
  (await rewrite(articleID, { content: JSON.stringify(allSwitch) }, token)).code

export async function updateArticleTitle(title: string, id: Id, token: string): Promise<boolean> {
  const answer = await rewrite(id, { title }, token)
  const refusal = answer.msg === '内容含有违法违规内容' ? '违禁词' : answer.msg
  toast(isOk(answer) ? '改名成功' : refusal, { duration: 2000 })
  return isOk(answer)
}

const changed = async (id: Id, change: Change, token: string) =>
  isOk(await rewrite(id, change, token))

export const updateArticleCategoryId = (categoryId: Id, id: Id, token: string) =>
  changed(id, { categoryId }, token)

export const updateArticleCategoryIdAndTags = (
  categoryId: Id,
  tags: string,
  id: Id,
  token: string,
) => changed(id, { categoryId, tags }, token)

/** "remove" takes away the binding to an assembly line, "update" sets the keywords, all else clears them. */
export const updateArticleKeywords = async ({
  articleID,
  token,
  type,
  value = '',
}: ArticleKey & { type: string; value?: string }): Promise<number> => {
  const next = ({ keywords = '' }: { keywords?: string }) => {
    if (type === 'remove') return keywords.split(binding)[0]!
    return type === 'update' ? value : ''
  }
  return (await rewrite(articleID, ({ info }) => ({ keywords: next(info) }), token)).code
}

/** 1 or true publishes the record to the organisation; all else makes it private. */
export const updateArticleAccess = (
  isOpen: boolean | number,
  id: Id,
  token: string,
  organizeId: Id = 0,
) => changed(id, { isDraft: Number(isOpen) !== 1, organizeId }, token)

export const updateArticleisDraft = (id: Id, token: string, isDraft = true) =>
  changed(id, { isDraft }, token)

export interface ItemMember {
  uid: number
  [right: string]: unknown
}

/** The rights of a member on an item; undefined when the item has no list or no such member. */
export async function inquiryAuthorization({
  itemID,
  token,
  uid,
}: {
  itemID: Id
  token: string
  uid: Id
}): Promise<ItemMember | undefined> {
  const answer = await getItemDetail({ itemID, token })
  const ext: ExtJson = (isOk(answer) && answer.data.extJson) || {}
  const members = parseStored<ItemMember[]>(ext.itemMemberAuthList)
  return Array.isArray(members)
    ? members.find((member) => Number(member.uid) === Number(uid))
    : undefined
}

/** 0 for a tenant that isn't listed. */
export const getMerchantIdByDomain = (tenant: string): number => merchants[tenant as Tenant] ?? 0

export const getFormattedCurrentTime = (now = new Date()) => localTime(now)

export const queryPermission = <T>(list: T[] | null | undefined, item: T) => !!list?.includes(item)
