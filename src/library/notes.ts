import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticlesV3, type Article, type Id, type WrittenArticle } from '@/backend/operations'
import { tenantCategory } from '@/backend/tenants'
import { getStorage } from '@/platform/storage'
import { createDocument } from '@/records/createDocument'
import { marks } from '@/records/marks'
import { ownRecord } from '@/records/ownRecord'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { agentTenant, modeTenant } from '@/settings/settings'

/** The ways of thinking that notes are written in: beside a book, and on a lesson. */
export const noteModes = {
  book: { modeId: 193959, parentId: 122322, tenant: modeTenant },
  lesson: { modeId: 151706, parentId: 106532, tenant: agentTenant },
}

interface NoteForm {
  title: string
  categoryId: Id
  keywords?: string
  descript?: string
}

/** Makes a note that only its author reads; undefined when it wasn't made, and the person was told. */
async function addNote(
  kind: keyof typeof noteModes,
  form: NoteForm,
  organizeId = 0,
): Promise<WrittenArticle | undefined> {
  const { modeId, parentId, tenant } = noteModes[kind]
  const mode = await answered(tenantCategory(tenant, modeId))
  if (isOk(mode))
    return createDocument(
      { mode: mode.data, parentId, readers: { isDraft: true, organizeId }, ...form },
      { open: false },
    )
  showRefusal(mode)
  return undefined
}

/** The person's notes beside all books, as the catalogue of notes shows them. */
export async function getQualityNoteList(): Promise<Article[]> {
  const { token, uid } = store
  if (!token) return []
  const categoryId = globalData.qualityBook.NodeCID
  const answer = await answered(cmsArticlesV3({ categoryId, token, uid, page: 1, pageSize: 350 }))
  return isOk(answer) ? answer.data.result : []
}

/** In an organisation's edition notes lie there, or in its public group; elsewhere with their author. */
function notePlace(): number | undefined {
  if (!globalData.configData.isOrganization) return undefined
  const isAtWork = getStorage('currentSpace') === 'work'
  return (isAtWork ? globalData.homechat : globalData.publicGroupId) || undefined
}

export const addBookNote = (title: string) =>
  addNote('book', { title, categoryId: globalData.qualityBook.NodeCID }, notePlace())

/** The one note on a lesson: made when it is asked for the first time. */
export async function lessonNote(lessonId: Id, title: string): Promise<WrittenArticle | undefined> {
  const keywords = String(lessonId)
  const place = { categoryId: globalData.itemcate, descript: marks.part }
  const known = await ownRecord(keywords, place)
  if (!isOk(known)) return void showRefusal(known)
  return known.data ?? addNote('lesson', { title: `${title}——Moravel`, keywords, ...place })
}
