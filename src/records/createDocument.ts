import { answered, isOk, showRefusal } from '@/backend/answers'
import {
  cmsArticleCreateV2,
  type Article,
  type ArticleForm,
  type CategoryDetail,
  type Id,
} from '@/backend/operations'
import { hideLoading, showLoading } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { settleOrganisation } from '@/session/organisation'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { localDate } from '@/text/dates'
import { AesTools } from '@/text/scramble'
import { writeAudio } from './audioLink'
import { parseRemark } from './modes'
import { templateOf } from './modeTemplate'
import { documentRoute, openRoute } from './openRecord'

export const myDay = '我的一天'

/** Plans of a day are named after it. */
const dayPlans: Record<string, (day: string) => string> = {
  107006: (day) => `${day} 日程安排`,
  ...Object.fromEntries(
    [163015, 164222, 168944, 168945, 199052].map((id) => [id, (day: string) => `${myDay} ${day}`]),
  ),
  ...Object.fromEntries([198672, 199053].map((id) => [id, (day: string) => `未来${myDay} ${day}`])),
}

/** The title of a document that got none. */
export const newTitle = (modeId: Id, modeName: string, now = new Date()): string =>
  dayPlans[String(modeId)]?.(localDate(now).slice(2)) ?? `新的${modeName}`

const author = () => {
  const { nick, avatarUrl } = store.user.username.base
  return { author: nick, pic: avatarUrl }
}

const organised = (organizeId: Id = globalData.homechat) => ({
  isDraft: false,
  organizeId,
  organizeEditable: true,
})

/** Six pairs of a number and a text that some pages keep in the address. */
export const emptyAddress = () => JSON.stringify(Array.from({ length: 6 }, () => [0, '']))

/** Modes whose documents belong to the organisation, whatever their kind. */
const sharedModes = new Set([181794, 196600])

export interface NewDocument {
  mode: CategoryDetail
  /** The category above the mode. */
  parentId: Id
  /** Without one, the document is named after its mode. */
  title?: string
  tags?: string
  /** Instead of those of the mode. */
  keywords?: string
  /** The user's own line of modes that the document is made of and listed under. */
  line?: { id: number; name: string }
  /** Private whatever the mode says. */
  isPrivate?: boolean
}

/** The fields of a new document; its kind and template decide who may see it. */
export function documentForm(document: NewDocument, now = new Date()): Omit<ArticleForm, 'token'> {
  const { mode, parentId, title, tags, isPrivate = false } = document
  const { id, name, type: kind, remark } = { ...mode.info, ...document.line }
  const common = {
    categoryId: globalData.itemcate,
    title: title || newTitle(id, name, now),
    keywords: document.keywords ?? parseRemark(remark).keywords,
    content: ' ',
    descript: '更新',
    audio: writeAudio({ kind, modeId: id, parentId }),
    ...author(),
    ...(tags && { tags }),
  }
  const isOwn = { isDraft: true, address: emptyAddress(), status2: 0 }
  if (isPrivate) return { ...common, ...isOwn }
  if (sharedModes.has(Number(id)) || kind === 'project') return { ...common, ...organised() }
  if (!AesTools.isNeedEncrypt(kind)) return { ...common, ...isOwn }
  const isCollected = templateOf(mode)?.collabtype !== undefined
  return {
    ...common,
    ...(isCollected ? isOwn : organised()),
    postJsonString: JSON.stringify({ modeData: JSON.stringify(mode) }),
  }
}

let isCreating = false

/**
 * Makes a document of a mode and opens it. Undefined when it wasn't made; the user has been told why.
 * A second tap while the first is under way makes nothing.
 */
export async function createDocument(
  document: NewDocument,
  { open = true } = {},
): Promise<Article | undefined> {
  if (isCreating || !(await requireLogin())) return undefined
  isCreating = true
  showLoading()
  try {
    const isSettled = await settleOrganisation()
    const form = { ...documentForm(document), token: store.token }
    const answer = isSettled ? await answered(cmsArticleCreateV2(form)) : undefined
    hideLoading()
    if (!isOk(answer)) {
      showRefusal(answer)
      return undefined
    }
    const { id: modeId, type: kind } = { ...document.mode.info, ...document.line }
    const { id } = answer.data
    if (open) openRoute(documentRoute({ id, kind, modeId, parentId: document.parentId }))
    return answer.data
  } finally {
    isCreating = false
  }
}
