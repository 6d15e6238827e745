import { answered, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsArticleCreateV2, cmsPage, joinGroup, type Id } from '@/backend/operations'
import { hideLoading } from '@/platform/dialogs'
import { settleOrganisation } from '@/session/organisation'
import { globalData } from '@/settings/globalData'
import { pageKind, writeAudio } from './audioLink'
import { myDay, newTitle } from './createDocument'
import { getMappingModeComponent } from './modes'
import { linkId, openRoute } from './openRecord'

// Documents made from inside others, which say what they are made of and where they belong.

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
  const answer = await answered(
    cmsArticleCreateV2({
      token,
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
    }),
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
  const answer = await answered(
    cmsArticleCreateV2({
      token,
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
    }),
  )
  hideLoading()
  if (isOk(answer)) return answer.data.id
  showRefusal(answer)
  return undefined
}
