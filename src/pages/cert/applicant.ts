import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import { cmsArticleDetail, cmsArticlesV3 } from '@/backend/operations'
import { newRecord } from '@/records/newRecord'
import { rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { isCardID } from '@/text/idCard'

// What applicants say of themselves is kept in a private article of theirs, so that no form asks twice.

const CATEGORY = 102513
const face = { categoryId: CATEGORY, title: '个人信息存储', content: 'myinfo', descript: 'myinfo' }

export type Person = 'individual' | 'enterprise'
export type Answers = Record<string, string>

const find = () =>
  answered(
    cmsArticlesV3({
      keywords: store.uid,
      categoryId: CATEGORY,
      orderBy: 'newer',
      uid: store.uid,
      token: store.token,
      page: 1,
      pageSize: 1,
    }),
  )

/** What the user said of themselves or their company; empty before the first time. */
export async function readApplicant(person: Person): Promise<ApiResponse<Answers>> {
  const found = await find()
  if (isNone(found)) return { code: 0, msg: '', data: {} }
  if (!isOk(found)) return { ...found, data: {} }
  const stored = await answered(cmsArticleDetail(found.data.result[0]!.id, store.token))
  if (!isOk(stored)) return { ...stored, data: {} }
  return { ...stored, data: (stored.data.extJson?.[person] ?? {}) as Answers }
}

/** Keeps these answers; those that this form doesn't ask for stay. */
export async function saveApplicant(person: Person, answers: Answers): Promise<ApiResponse> {
  // Looked for just before: two forms may be open, and the newest article alone counts.
  const found = await find()
  if (isNone(found)) {
    const postJsonString = JSON.stringify({ [person]: answers })
    return newRecord('author', { ...face, keywords: store.uid, postJsonString })
  }
  if (!isOk(found)) return found
  return rewrite(found.data.result[0]!.id, ({ extJson = {} }) => ({
    ...face,
    postJsonString: JSON.stringify({
      ...extJson,
      [person]: { ...(extJson[person] as Answers | undefined), ...answers },
    }),
  }))
}

export const isMobile = (text: string) => /^1\d{10}$/.test(text)
/** Chinese signs stand in the name by which friends see somebody, never in the id. */
export const isWechatId = (text: string) => !/[\u4E00-\u9FA5]/.test(text)

/** What is wrong with the data of a person, or "". */
export function personFault(person: { number: string; bswx: string; bsphone: string }): string {
  if (!isCardID(person.number)) return '身份证号错误'
  if (!isWechatId(person.bswx)) return '微信号，不是微信名'
  return isMobile(person.bsphone) ? '' : '手机号码错误'
}
