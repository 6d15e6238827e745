import { answered, isOutside, isStale, silence, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleCreateV2,
  type Article,
  type ArticleDetail,
  type ArticleForm,
  type WrittenArticle,
} from '@/backend/operations'
import { placeOfNew, resettleOrganisation } from '@/session/organisation'
import { sendOnce } from '@/session/sendOnce'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'

/** A record that others are begun in: they lie where it lies, for whoever reads it and, unless it says no, writes. */
export type Host = Pick<Article, 'isDraft' | 'organizeId'> &
  Partial<Pick<Article, 'organizeEditable'>>

/**
 * Whose a new record is: its author's alone, the current organisation's, everybody's, or as that in which it is
 * begun. Members of an organisation may also write in it.
 */
export type Readers = 'author' | 'organisation' | 'everybody' | Host

type Whose = 'isDraft' | 'organizeId' | 'organizeEditable'
export type NewRecord = Omit<ArticleForm, 'id' | 'token' | Whose>

/** The revision of an article in which nobody has written since it was made. */
export const FIRST = 1

/** The author's name and picture, as lists of documents show them. */
export const signature = () => {
  const { nick, avatarUrl } = store.user.username.base
  return { author: nick, pic: avatarUrl }
}

/** Whether only its author reads it. */
export const isPrivate = (readers: Readers) =>
  typeof readers === 'object' ? readers.isDraft : readers === 'author'

async function hostFor(readers: Readers): Promise<Host | undefined> {
  if (typeof readers === 'object') return readers
  if (readers !== 'organisation') return { isDraft: isPrivate(readers), organizeId: 0 }
  const organizeId = await placeOfNew()
  // Without an organisation everybody could read it.
  return organizeId ? { isDraft: false, organizeId } : undefined
}

/** The form of a new article; undefined while its organisation isn't known. */
export async function formFor(readers: Readers, record: NewRecord) {
  const host = await hostFor(readers)
  if (!host) return undefined
  const { isDraft, organizeId } = host
  const organizeEditable = !isDraft && !!organizeId && host.organizeEditable !== false
  return { content: ' ', ...record, isDraft, organizeId, organizeEditable }
}

/**
 * Files it. Who was removed from the current organisation meanwhile works elsewhere from now on. What goes on
 * from something in an organisation that one has left is for oneself: `form` follows what was filed.
 */
export async function sendNew(
  form: Omit<ArticleForm, 'token'>,
  token: string,
  readers: Readers,
): Promise<ApiResponse<WrittenArticle>> {
  const answer = await answered(cmsArticleCreateV2({ ...form, token }))
  if (!isOutside(answer)) return answer
  if (Number(form.organizeId) === globalData.homechat) await resettleOrganisation()
  if (typeof readers === 'string' || globalData.configData.isOrganization) return answer
  Object.assign(form, { isDraft: true, organizeEditable: false, organizeId: 0 })
  return answered(cmsArticleCreateV2({ ...form, token }))
}

/** Makes an article; each caller says whose it is. Never rejects. */
export async function newRecord(
  readers: Readers,
  record: NewRecord,
  token: string = store.token,
): Promise<ApiResponse<WrittenArticle>> {
  const form = await formFor(readers, record)
  return form ? sendNew(form, token, readers) : silence
}

/**
 * The same for what is whole as soon as it is sent, such as a post: who sends it again because the answer was
 * lost has it there once. What people write on in would begin anew: that is for `newOnce`.
 */
export const newPost = (readers: Readers, record: NewRecord) =>
  sendOnce('record', { readers, record }, (once) => newRecord(readers, { ...record, once }))

/**
 * The same for what people write on in: one that is there already stays as it is by then. Who has renamed it or
 * thrown it away means another one.
 */
export async function newOnce(readers: Readers, record: NewRecord) {
  const answer = await sendOnce('record', { readers, record }, (once) =>
    newRecord(readers, { ...record, once, revision: FIRST }),
  )
  if (!isStale(answer)) return answer
  const { info } = answer.data as unknown as ArticleDetail
  const isIt = info.title === record.title && info.categoryId === (record.categoryId ?? 0)
  return isIt ? { ...answer, code: 0, data: info } : newRecord(readers, record)
}
