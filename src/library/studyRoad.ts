import { isOk } from '@/backend/answers'
import type { Article, Id } from '@/backend/operations'
import { showActionSheet, whileHere } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { getStorage, removeStorage } from '@/platform/storage'
import { writeAudio } from '@/records/audioLink'
import { documentRoute } from '@/records/documentKinds'
import { marks } from '@/records/marks'
import { addDocument } from '@/records/newDocument'
import { signature } from '@/records/newRecord'
import { openRecord, openRoute } from '@/records/openRecord'
import { ownRecord } from '@/records/ownRecord'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { parseStored } from '@/text/storedText'

/** What a list of lessons is told by whoever opens it. */
export interface StudyParam {
  keywords: string
  /** The way of thinking in which its chapters are digested. */
  thinkId: Id
  cateId: Id
  /** Where the studies are filed; its category names the merchant of the lessons. */
  pid: Id
}

const KEY = 'studyParam'

/** Taken when the list opens, so that no other list finds it. */
export function takeStudyParam(): StudyParam | undefined {
  const param = parseStored<StudyParam>(getStorage(KEY) || undefined)
  removeStorage(KEY)
  return param
}

type Chapter = Pick<Article, 'id' | 'title'>
const audioOf = ({ thinkId, pid }: StudyParam, { id }: Chapter) =>
  writeAudio({ kind: 'liushui', modeId: thinkId, parentId: pid, studyId: id })

/** The person's newest study of a chapter. */
async function lastStudy(param: StudyParam, chapter: Chapter): Promise<Article | undefined> {
  if (!store.token) return undefined
  const place = { audio: audioOf(param, chapter), orderBy: 'newer' } as const
  const answer = await ownRecord(param.keywords, place)
  return isOk(answer) ? answer.data : undefined
}

/** Makes a private study of a chapter and opens it beside the text. */
async function addNewstudy(param: StudyParam, chapter: Chapter): Promise<void> {
  const article = await whileHere(
    () =>
      addDocument('author', {
        ...signature(),
        categoryId: param.pid,
        tags: '',
        address: '',
        keywords: param.keywords,
        title: chapter.title,
        descript: marks.normal,
        status2: 0,
        audio: audioOf(param, chapter),
      }),
    '新建学习...',
  )
  if (!article) return
  const made = { id: article.id, kind: 'liushui', modeId: param.thinkId, parentId: param.pid }
  openRoute(documentRoute(made, { lsid: String(chapter.id), from: 'study' }))
}

async function startStudy(param: StudyParam, chapter: Chapter, earlier?: Article) {
  if (!(await requireLogin())) return
  if (earlier) await openRecord(earlier)
  else await addNewstudy(param, chapter)
}

/** Asks whether a chapter is to be read or digested, and opens it so. */
export async function chooseStudy(param: StudyParam, chapter: Chapter): Promise<void> {
  const earlier = await whileHere(() => lastStudy(param, chapter))
  const ways = earlier
    ? ['阅读模式', '消化模式（新建学习）', '消化模式（继续上次学习）']
    : ['阅读模式', '消化模式']
  const way = await showActionSheet(ways)
  if (way) return startStudy(param, chapter, way === 2 ? earlier : undefined)
  openPage('/pages/help/detail', { cateId: param.pid, id: chapter.id })
}
