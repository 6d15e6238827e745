import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleDetail,
  type ArticleDetail,
  type CategoryDetail,
  type ExtJson,
  type Id,
} from '@/backend/operations'
import { tenantCategory } from '@/backend/tenants'
import { parseAudio } from '@/records/audioLink'
import { noteGone } from '@/records/goneRecords'
import { parseRemark, tenantOfModes } from '@/records/modes'
import { storedMode } from '@/records/modeTemplate'
import { takeNew } from '@/records/newDocument'
import type { Host } from '@/records/newRecord'
import { hold, readCurrent, takeSeen } from '@/records/rewrite'
import { store } from '@/session/store'
import { categoryIds } from '@/settings/catalogue'
import { isNewText } from './parts'

/** A document as its page finds it: the record, and the way of thinking it was made in. */
export interface OpenedDocument {
  article: ArticleDetail['info']
  extJson: ExtJson
  /** What sells it, where it is a course. */
  goodsId?: Id
  isMine: boolean
  /** Others may read it. */
  isOpen: boolean
  /** Under which its cells are written. */
  organizeId: Id
  mode: CategoryDetail
  /** Whether the record keeps its mode already, or only the mode's category does. */
  keepsMode: boolean
  modeId: string
  /** Only the link names this way of thinking: anybody can write one, so the document doesn't keep it. */
  isLinkMode: boolean
  parentId: string
  /** The tenant that owns the mode. */
  subMain: string
  modeKeywords: string
  helpId: string
}

/** For what is begun in a document. */
export const hostOf = ({ isOpen, article }: OpenedDocument): Host => ({
  isDraft: !isOpen,
  organizeId: article.organizeId,
})

/** Old links name a parent that has moved, or write a missing one as text. */
function parentOf(...given: (string | undefined)[]): string {
  const id = given.find((one) => Number(one)) ?? '0'
  return Number(id) === categoryIds.formerThinking ? String(categoryIds.thinking) : id
}

const justMade = new WeakSet<OpenedDocument>()
/** Whether this phone has just made the document, so that there is nothing in it yet. */
export const isJustMade = (document: OpenedDocument) => justMade.has(document)

const refused = (answer: ApiResponse): ApiResponse<never> => answer as ApiResponse<never>

/**
 * Reads a document and its mode; a refusal comes back as it was answered. What the link leaves out
 * is taken from the record.
 */
export async function openDocument(
  id: Id,
  link: { cateId?: string; pid?: string; beginsIn?: Id } = {},
  ask?: () => Promise<ApiResponse<ArticleDetail>>,
): Promise<ApiResponse<OpenedDocument>> {
  const fresh = takeNew(id)
  const found = fresh?.detail ?? (ask ? undefined : takeSeen(id))
  const [answer] = await Promise.all([
    found
      ? { code: 0, msg: '', data: found }
      : readCurrent(ask ?? (() => cmsArticleDetail(id, store.token))),
    tenantOfModes(parentOf(link.pid)).catch(() => ''), // asked at once, used below
  ])
  if (isNone(answer)) noteGone(id)
  if (!isOk(answer)) return refused(answer)

  hold(answer.data)
  const { info: article, extJson = {}, goodsList = [] } = answer.data
  const made = parseAudio(article.audio)
  const isNew = !!link.beginsIn && isNewText(article.content)
  const modeId = isNew ? String(link.beginsIn) : Number(link.cateId) ? link.cateId! : made.modeId
  const parentId = parentOf(link.pid, link.pid === undefined ? made.parentId : undefined)
  const isMade = String(fresh?.mode?.info.id) === String(modeId)
  const stored = storedMode(extJson)
  const subMain = await tenantOfModes(parentId).catch(() => '')
  const known = stored ?? (isMade ? fresh!.mode : undefined)
  const read = known ? undefined : await answered(tenantCategory(subMain, modeId))
  if (read && !isOk(read)) return refused(read)
  const mode = known ?? read!.data

  const { keywords, helpId } = parseRemark(mode.info.remark)
  const document: OpenedDocument = {
    article,
    extJson,
    goodsId: goodsList[0]?.id,
    isMine: !!store.uid && String(article.uid) === store.uid,
    isOpen: article.isDraft === false,
    organizeId: article.organizeId || store.groupId,
    mode,
    keepsMode: !!stored,
    modeId,
    isLinkMode: !isNew && !!made.modeId && made.modeId !== modeId,
    parentId,
    subMain,
    modeKeywords: keywords,
    helpId,
  }
  if (fresh) justMade.add(document)
  return { ...answer, data: document }
}
