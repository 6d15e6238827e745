import { answered, asAnswer, dataOf, isOk, rowsOf, showRefusal } from '@/backend/answers'
import { cmsArticlesV3, cmsCategoryDetail, type Id } from '@/backend/operations'
import { tenantArticle } from '@/backend/tenants'
import { updateJsonRecord } from '@/backend/userData'
import { noteModes } from '@/library/notes'
import { soldAs } from '@/library/texts'
import { confirmed, showActionSheet, whileHere } from '@/platform/dialogs'
import { currentPath, openPage } from '@/platform/pages'
import { parseAudio, writeAudio } from '@/records/audioLink'
import { JOINED } from '@/records/cloudFolders'
import { marks } from '@/records/marks'
import { addDocument } from '@/records/newDocument'
import { signature } from '@/records/newRecord'
import { COURSE_STUDY, openRecord } from '@/records/openRecord'
import { isInBin } from '@/records/recordActions'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { holds } from '@/shop/holds'
import { extractTextFromHTML } from '@/text/html'
import type { OpenedDocument } from './openDocument'

/** A document whose cells lead to lessons. */
export interface Course {
  readonly document: OpenedDocument
  readonly title: string
  /** One that is sold: the page where people last studied is remembered. */
  readonly isEdu: boolean
  /** Lessons with a text of their own can be read without writing about them. */
  readonly isRead: boolean
}

/** Whether the person has bought a course, or all of its series: the category's `key` names that. */
export async function holdsCourse(goodsId: Id, categoryId: Id): Promise<boolean> {
  if (await holds(goodsId)) return true
  const category = cmsCategoryDetail(categoryId)
  const { info } = await dataOf<{ info: { key?: string } }>(category, { info: {} })
  const whole = Number(info.key)
  return whole > 0 && holds(whole)
}

/** What opens a lesson that is sold, and whether the person still has to buy it. */
async function goodsOf(lesson: string, categoryId: Id) {
  const sold = await soldAs(lesson)
  if (!sold) return undefined
  const isUnbought = !sold.isFree && !(await holdsCourse(sold.goodsId, categoryId))
  return { id: sold.goodsId, isUnbought }
}

/**
 * The person's own flow for a lesson; longer ids may contain this one. Some records keep the address of a
 * page in place of the lesson, which only their keywords name then.
 */
async function findStudy(lesson: string) {
  const { token, uid } = store
  const query = { token, uid, keywordsLike: lesson, orderBy: 'newer', page: 1 } as const
  const found = await rowsOf(cmsArticlesV3({ ...query, pageSize: 100 }))
  const isNamed = new RegExp(`(^|\\D)${lesson}(\\D|$)`)
  return found.find((record) => {
    if (isInBin(record)) return false
    const { audio, title, keywords = '' } = record
    const { studyId, stored } = parseAudio(audio)
    if (studyId === lesson) return true
    // The way to somebody else's document bears the keywords that they gave it.
    return stored.includes('/pages/think') && !title.includes(JOINED) && isNamed.test(keywords)
  })
}

async function beginStudy(
  lesson: string,
  title: string,
  { document, isEdu, isRead }: Course,
  goodsId: Id = '',
) {
  const { article, mode, modeKeywords, parentId } = document
  // A way of thinking may name the flow in which one writes about its parts.
  const flow = Number(mode.info.key) ? { modeId: mode.info.key!, parentId } : noteModes.lesson
  const audio = writeAudio({ kind: 'liushui', ...flow, studyId: lesson })
  const name = extractTextFromHTML(title).replace(/\s/g, '')
  const made = await addDocument('author', {
    ...signature(),
    categoryId: article.categoryId,
    title: isRead ? `《${name}》学习` : `${name}学习`,
    keywords: `${modeKeywords}，${lesson}${isEdu ? COURSE_STUDY : ''}`,
    tags: isEdu ? `${goodsId},${article.categoryId}` : '',
    audio,
    descript: marks.normal,
    status2: 0,
  })
  return made && { id: made.id, audio }
}

/** Whether somebody only wants to read a lesson, which opens it; undefined when they want nothing. */
async function readsOnly(lesson: string, { document }: Course): Promise<boolean | undefined> {
  const answer = await whileHere(() => answered(tenantArticle(document.subMain, lesson)))
  const text = isOk(answer) ? answer.data.info.content : ''
  if (text.length <= 15) return false
  const way = await showActionSheet(['阅读模式', '消化模式']).catch(() => -1)
  if (way === 0) openPage('pages/help/detail', { cateId: document.parentId, id: lesson })
  return way < 0 ? undefined : way === 0
}

/** Opens what this person writes about a lesson, or begins it. */
export async function startStudy(id: Id, title: string, course: Course): Promise<void> {
  const { document, isEdu, isRead } = course
  const lesson = String(id)
  if (isRead && (await readsOnly(lesson, course)) !== false) return
  if (!(await requireLogin())) return
  const selling = () => asAnswer(goodsOf(lesson, document.article.categoryId))
  const sold = isEdu ? await whileHere(selling) : undefined
  if (sold && !isOk(sold)) return void showRefusal(sold)
  const goods = sold?.data
  if (goods?.isUnbought) {
    const question = { content: '请先购买课程', confirmText: '去购买' }
    if (await confirmed(question)) openPage('pages/goods/detail2', { id: goods.id })
    return
  }
  const { id: refId, pic } = document.article
  const recent = { title: course.title, page: currentPath(), pic }
  if (isEdu) void answered(updateJsonRecord('recentStudy', () => recent, refId))
  const record = await whileHere(async () => {
    // Without an answer it may be there already: a second one would hide what was written in the first.
    const found = await asAnswer(findStudy(lesson))
    if (!isOk(found)) return void showRefusal(found)
    return found.data ?? beginStudy(lesson, title, course, goods?.id)
  }, '新建学习...')
  if (record) await openRecord(record, { from: isEdu ? 'edu' : 'study' })
}
