import { answered, isOutside, isStale, silence, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleCreateV2,
  type ArticleDetail,
  type ArticleForm,
  type WrittenArticle,
} from '@/backend/operations'
import { placeOfNew, resettleOrganisation } from '@/session/organisation'
import { sendOnce } from '@/session/sendOnce'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'

/** Who may read a record. Members of an organisation may also write in it. */
export type Readers = 'author' | 'organisation' | 'everybody'

export type NewRecord = Omit<ArticleForm, 'id' | 'token' | 'isDraft' | 'organizeEditable'>

/** The revision of an article in which nobody has written since it was made. */
const FIRST = 1

/** The author's name and picture, as lists of documents show them. */
export const signature = () => {
  const { nick, avatarUrl } = store.user.username.base
  return { author: nick, pic: avatarUrl }
}

/** The form of a new article; undefined while its organisation isn't known. */
export async function formFor(readers: Readers, record: NewRecord) {
  const form = { content: ' ', ...record, isDraft: readers === 'author' }
  if (readers === 'organisation') {
    // Without an organisation everybody could read it.
    if (!Number(form.organizeId)) {
      form.organizeId = await placeOfNew()
      if (!form.organizeId) return undefined
    }
    return { ...form, organizeEditable: true }
  }
  if (readers === 'everybody') form.organizeId = 0
  return form
}

/**
 * Files it. Who was removed from the current organisation meanwhile works elsewhere from now on. What goes on
 * from something in an organisation that one has left is for oneself: `form` follows what was filed.
 */
export async function sendNew(
  form: Omit<ArticleForm, 'token'>,
  token: string,
  goesOn: boolean,
): Promise<ApiResponse<WrittenArticle>> {
  const answer = await answered(cmsArticleCreateV2({ ...form, token }))
  if (!isOutside(answer)) return answer
  if (Number(form.organizeId) === globalData.homechat) await resettleOrganisation()
  if (!goesOn || globalData.configData.isOrganization) return answer
  Object.assign(form, { isDraft: true, organizeEditable: false, organizeId: 0 })
  return answered(cmsArticleCreateV2({ ...form, token }))
}

/**
 * Makes an article; each caller says who may read it. `organizeId` names another organisation than the
 * current one, or the one where a private record is filed. Never rejects.
 */
export async function newRecord(
  readers: Readers,
  record: NewRecord,
  token: string = store.token,
): Promise<ApiResponse<WrittenArticle>> {
  const form = await formFor(readers, record)
  return form ? sendNew(form, token, !!Number(record.organizeId)) : silence
}

/**
 * The same for what is whole as soon as it is sent, such as a post: who sends it again because the answer was
 * lost has it there once. What people write on in would begin anew: that is for `newOnce`.
 */
export const newPost = (readers: Readers, record: NewRecord) =>
  sendOnce('record', { readers, record }, (once) => newRecord(readers, { ...record, once }))

/** The same for what people write on in: one that is there already stays as it is by then. */
export async function newOnce(readers: Readers, record: NewRecord) {
  const answer = await sendOnce('record', { readers, record }, (once) =>
    newRecord(readers, { ...record, once, revision: FIRST }),
  )
  if (!isStale(answer)) return answer
  const { info } = answer.data as unknown as ArticleDetail
  return { ...answer, code: 0, data: info }
}
