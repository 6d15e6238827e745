import { isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleCreateV2,
  cmsPage,
  joinGroup,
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
import { pageKind, writeAudio } from './audioLink'
import { getMappingModeComponent, parseRemark } from './modes'
import { templateOf } from './modeTemplate'
import { documentRoute, linkId, openRoute } from './openRecord'
import { answered } from './rewrite'

const myDay = '我的一天'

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
    const answer = isSettled ? await put(documentForm(document)) : undefined
    hideLoading()
    if (!isOk(answer)) {
      showRefusal(answer)
      return undefined
    }
    const { id: modeId, type: kind } = { ...document.mode.info, ...document.line }
    const { id } = answer!.data
    if (open) openRoute(documentRoute({ id, kind, modeId, parentId: document.parentId }))
    return answer!.data
  } finally {
    isCreating = false
  }
}

const put = (form: Omit<ArticleForm, 'token'>, token = store.token) =>
  answered(cmsArticleCreateV2({ ...form, token }))

/** Joins the group that every user belongs to. Silent: nothing depends on it at once. */
export async function joinPublicGroup(token: string): Promise<void> {
  const page = await answered(cmsPage(108))
  const joinKey = isOk(page) && page.data.info.content.trim()
  if (joinKey) await answered(joinGroup({ joinKey, token }))
}

interface FlowDocument {
  token: string
  modeId: Id
  name: string
  thinkTitle: string
  categoryId: Id
  modeData?: unknown
  descript?: string
  author?: string
  pic?: string
}

export interface NewFlow extends FlowDocument {
  type: string
  modeKeywords?: string
  /** The category above the mode. */
  modeCateId?: Id
  address?: string
  openPageFlag?: boolean
  /** Being there makes the document private, whatever its value. */
  private?: unknown
  organizeId?: Id
  isDraft?: boolean
}

const withMode = (modeData: unknown) => JSON.stringify({ modeData: JSON.stringify(modeData) })

/** Makes a document linked from another one. Gives its id, 0 when it wasn't made, nothing when it opened. */
export async function addNewFlow(flow: NewFlow, now = new Date()): Promise<number | undefined> {
  const { token, modeId, thinkTitle, openPageFlag = true } = flow
  const isPrivate = 'private' in flow
  const kind = isPrivate ? flow.type : getMappingModeComponent(false, flow.type)!
  // Topologies start private; all others belong to the organisation.
  const isOwn = flow.type === 'tuopu'
  if (!isPrivate && !isOwn && flow.organizeId === undefined && !(await settleOrganisation())) {
    showRefusal(undefined)
    return 0
  }
  const answer = await put(
    {
      categoryId: flow.categoryId,
      title:
        thinkTitle && !thinkTitle.includes(myDay) ? thinkTitle : newTitle(modeId, flow.name, now),
      descript: flow.descript || '更新',
      keywords: flow.modeKeywords,
      content: ' ',
      postJsonString: withMode(flow.modeData),
      author: flow.author,
      pic: flow.pic,
      address: flow.address,
      audio: writeAudio({ kind, modeId, parentId: flow.modeCateId ?? 0 }),
      ...(isPrivate
        ? { isDraft: true }
        : {
            organizeId: flow.organizeId ?? (isOwn ? 0 : globalData.homechat),
            organizeEditable: true,
            isDraft: flow.isDraft ?? isOwn,
          }),
    },
    token,
  )
  hideLoading()
  if (!isOk(answer)) {
    await tellFlowRefusal(answer, token)
    return 0
  }
  const { id } = answer.data
  if (!openPageFlag) return id
  openRoute({
    path: `pages/think/${pageKind(kind)}`,
    query: { id: linkId(kind, id), pid: 0, cateId: modeId },
  })
  return undefined
}

/** The user isn't in the organisation: in some editions the public group takes everybody in. */
async function tellFlowRefusal(answer: ApiResponse, token: string) {
  if (answer.code !== 50000) showRefusal(answer)
  else if (globalData.configData.isOrganization) void joinPublicGroup(token)
}

export interface NewProject extends FlowDocument {
  keywords: string
  organizeId: Id
  income?: string
  video?: string
  tags?: string
}

/** Makes a project record; undefined when it wasn't made. */
export async function addNewFlow2(project: NewProject, now = new Date()) {
  const { token, modeId, name, thinkTitle, modeData, ...fields } = project
  const answer = await put(
    {
      descript: '更新',
      income: '',
      video: '',
      tags: '',
      ...fields,
      title: thinkTitle || newTitle(modeId, name, now),
      content: ' ',
      postJsonString: withMode(modeData),
      organizeEditable: true,
      isDraft: false,
      audio: 'project,0,0,0',
    },
    token,
  )
  hideLoading()
  if (isOk(answer)) return answer.data.id
  showRefusal(answer)
  return undefined
}
