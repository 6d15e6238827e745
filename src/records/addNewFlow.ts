import { answered, isOk, isOutside, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsPage, joinGroup, type Id } from '@/backend/operations'
import { globalData } from '@/settings/globalData'
import { writeAudio } from './audioLink'
import { myDay, newTitle } from './createDocument'
import { documentRoute } from './documentKinds'
import { marks } from './marks'
import { getMappingModeComponent } from './modes'
import { addDocument } from './newDocument'
import { isPrivate, type NewRecord, type Readers } from './newRecord'
import { openRoute } from './openRecord'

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

/** The kind of document that a way of thinking gives. */
export const filedAs = (readers: Readers, type: string) =>
  isPrivate(readers) ? type : getMappingModeComponent(false, type)!

export interface NewFlow extends FlowDocument {
  type: string
  /** The kind of document, where that isn't the usual one. */
  kind?: string
  readers: Readers
  modeKeywords?: string
  /** The category above the mode. */
  modeCateId?: Id
  address?: string
  openPageFlag?: boolean
}

const withMode = (modeData: unknown) => JSON.stringify({ modeData: JSON.stringify(modeData) })

/** Makes a document linked from another one. Gives its id, 0 when it wasn't made, nothing when it opened. */
export async function addNewFlow(flow: NewFlow, now = new Date()): Promise<number | undefined> {
  const { token, modeId, readers, thinkTitle, openPageFlag = true } = flow
  const kind = flow.kind ?? filedAs(readers, flow.type)
  const parentId = flow.modeCateId ?? 0
  const record: NewRecord = {
    categoryId: flow.categoryId,
    title:
      thinkTitle && !thinkTitle.includes(myDay) ? thinkTitle : newTitle(modeId, flow.name, now),
    descript: flow.descript || marks.normal,
    keywords: flow.modeKeywords,
    postJsonString: withMode(flow.modeData),
    author: flow.author,
    pic: flow.pic,
    address: flow.address,
    audio: writeAudio({ kind, modeId, parentId }),
  }
  const tell = (answer: ApiResponse) => tellFlowRefusal(answer, token)
  const { id = 0 } = (await addDocument(readers, record, { token, tell })) ?? {}
  if (!id || !openPageFlag) return id
  openRoute(documentRoute({ id, kind, modeId, parentId: 0 }))
  return undefined
}

/** The user isn't in the organisation: in some editions the public group takes everybody in. */
function tellFlowRefusal(answer: ApiResponse, token: string) {
  if (!isOutside(answer)) showRefusal(answer)
  else if (globalData.configData.isOrganization) void joinPublicGroup(token)
}

export interface NewProject extends FlowDocument {
  readers: Readers
  keywords: string
  income?: string
  video?: string
  tags?: string
}

/** Makes a project record; undefined when it wasn't made. */
export async function addNewFlow2(project: NewProject, now = new Date()) {
  const { token, readers, modeId, name, thinkTitle, modeData, ...fields } = project
  const record: NewRecord = {
    descript: marks.normal,
    income: '',
    video: '',
    tags: '',
    ...fields,
    title: thinkTitle || newTitle(modeId, name, now),
    postJsonString: withMode(modeData),
    audio: writeAudio({ kind: 'project', modeId: 0, parentId: 0 }),
  }
  return (await addDocument(readers, record, { token }))?.id
}
