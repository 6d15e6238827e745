import type { CategoryDetail, Id, WrittenArticle } from '@/backend/operations'
import { tongji } from '@/backend/utility'
import { hideLoading, showLoading } from '@/platform/dialogs'
import { rememberPlace } from '@/platform/pages'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { localDate } from '@/text/dates'
import { AesTools } from '@/text/scramble'
import { writeAudio } from './audioLink'
import { documentRoute, kindOf } from './documentKinds'
import { marks } from './marks'
import { parseRemark } from './modes'
import { templateOf } from './modeTemplate'
import { addDocument } from './newDocument'
import { signature, type NewRecord, type Readers } from './newRecord'
import { openRoute } from './openRecord'

export const myDay = '我的一天'

/** Plans of a day are named after it. */
const dayPlans: Record<string, (day: string) => string> = {
  [modeIds.schedule]: (day) => `${day} 日程安排`,
  ...Object.fromEntries(
    [modeIds.day, ...modeIds.olderDays].map((id) => [id, (day: string) => `${myDay} ${day}`]),
  ),
  ...Object.fromEntries(
    [modeIds.futureDay, modeIds.olderFutureDay].map((id) => [
      id,
      (day: string) => `未来${myDay} ${day}`,
    ]),
  ),
}

/** The title of a document that got none. */
export const newTitle = (modeId: Id, modeName: string, now = new Date()): string =>
  dayPlans[String(modeId)]?.(localDate(now).slice(2)) ?? `新的${modeName}`

/** Six pairs of a number and a text that some pages keep in the address. */
export const emptyAddress = () => JSON.stringify(Array.from({ length: 6 }, () => [0, '']))

/** Modes whose documents belong to the organisation, whatever their kind. */
const sharedModes = new Set([modeIds.teamwork, modeIds.eightStepsShared])

export interface NewDocument {
  mode: CategoryDetail
  /** The category above the mode. */
  parentId: Id
  /** Without one, the document is named after its mode. */
  title?: string
  tags?: string
  /** Instead of those of the mode. */
  keywords?: string
  /** What was drawn for it: a list of numbers and texts, or a text to study. */
  address?: string
  studyCon?: string
  /** The user's own line of modes that the document is made of and listed under. */
  line?: { id: number; name: string }
  /** Whatever the mode says. */
  readers?: Readers
  /** Instead of the place of ordinary documents. */
  categoryId?: Id
  /** Its mark: "二级" for what belongs to something else. */
  descript?: string
}

/** What is written for a new document, and who may read it. */
export function documentForm(
  document: NewDocument,
  now = new Date(),
): { readers: Readers; record: NewRecord } {
  const { mode, parentId, title, tags, studyCon, categoryId = globalData.itemcate } = document
  const { id, name, type: kind, remark } = { ...mode.info, ...document.line }
  const hasSteps = AesTools.isNeedEncrypt(kind)
  const organizeId = kindOf(kind)?.organizeId
  const isShared =
    sharedModes.has(Number(id)) ||
    kind === 'project' ||
    (hasSteps && templateOf(mode)?.collabtype === undefined)
  const usual = organizeId ? { isDraft: false, organizeId } : isShared ? 'organisation' : 'author'
  const readers = document.readers ?? usual
  return {
    readers,
    record: {
      ...signature(),
      categoryId,
      title: title || newTitle(id, name, now),
      keywords: document.keywords ?? parseRemark(remark).keywords,
      descript: document.descript ?? marks.normal,
      audio: writeAudio({ kind, modeId: id, parentId }),
      ...(tags && { tags }),
      ...(readers !== 'organisation' && {
        address: document.address ?? emptyAddress(),
        status2: 0,
      }),
      ...((hasSteps || studyCon) && {
        postJsonString: JSON.stringify({
          ...(hasSteps && { modeData: JSON.stringify(mode) }),
          studyCon,
        }),
      }),
    },
  }
}

let isCreating = false

/**
 * Makes a document of a mode and opens it, unless its maker has gone on to another page. Undefined when it
 * wasn't made; the user has been told why. A second tap while the first is under way makes nothing.
 */
export async function createDocument(
  document: NewDocument,
  { open = true } = {},
): Promise<WrittenArticle | undefined> {
  if (isCreating || !(await requireLogin())) return undefined
  isCreating = true
  const isHere = rememberPlace()
  showLoading()
  try {
    const { readers, record } = documentForm(document)
    const { mode, line, parentId } = document
    const made = await addDocument(readers, record, { mode: line ? undefined : mode })
    if (!made) return undefined
    const { id: modeId, type: kind } = { ...mode.info, ...line }
    tongji(store.uid, mode.info.name, 'tool')
    if (!isHere()) hideLoading()
    else if (open) openRoute(documentRoute({ id: made.id, kind, modeId, parentId }))
    return made
  } finally {
    isCreating = false
  }
}
