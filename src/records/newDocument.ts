import {
  isOk,
  isStale,
  isUndecided,
  showRefusal,
  silence,
  type ApiResponse,
} from '@/backend/answers'
import type {
  ArticleDetail,
  ArticleForm,
  CategoryDetail,
  ExtJson,
  Id,
  WrittenArticle,
} from '@/backend/operations'
import { hideLoading } from '@/platform/dialogs'
import { store } from '@/session/store'
import { uuid } from '@/text/ids'
import { FIRST, formFor, sendNew, type NewRecord, type Readers } from './newRecord'
import { hold, lastKnown } from './rewrite'

/** Later than this, others may have written in it. */
const FRESH = 10_000

/** The document made here last, for the page that opens it next. */
let made: { id: Id; token: string; time: number; mode?: CategoryDetail } | undefined

const texts = 'descript keywords tags audio video pic author address income'
const counts =
  'categoryId organizeId paixu status2 signType numberExt1 numberExt2 views usefulNumber commentNumber'

/** The article as its page would read it: what was sent, and what the back end fills in. */
function detailOf(form: Omit<ArticleForm, 'token'>, answer: WrittenArticle): ArticleDetail {
  const { postJsonString, ...sent } = form
  const fields: Record<string, unknown> = { organizeEditable: false, ...sent }
  for (const name of texts.split(' ')) fields[name] ??= ''
  for (const name of counts.split(' ')) fields[name] = Number(fields[name]) || 0
  const info = { ...fields, uid: Number(store.uid), ...answer } as unknown as ArticleDetail['info']
  return { info, pics: [], extJson: JSON.parse(postJsonString || '{}') as ExtJson }
}

interface Making {
  token?: string
  /** The way of thinking that it is made in, for its page. */
  mode?: CategoryDetail
}

/** For so long, whoever begins the same again means the document whose answer never came. */
const AGAIN = 300_000
let unheard: { text: string; once: string; time: number } | undefined

/**
 * Sends the form of a new document. One that nobody answered a moment ago may be there: it is the one, unless
 * somebody has found it and written in it.
 */
async function sendOrFind(...[form, token, readers]: Parameters<typeof sendNew>) {
  const text = JSON.stringify([token, form])
  const known = unheard?.text === text && Date.now() - unheard.time < AGAIN && unheard.once
  const once = known || uuid(16)
  unheard = undefined
  const named = { ...form, once, ...(known && { revision: FIRST }) }
  const answer = await sendNew(named, token, readers)
  const { isDraft, organizeId, organizeEditable } = named
  Object.assign(form, { isDraft, organizeId, organizeEditable }) // it may lie elsewhere now
  if (isUndecided(answer)) unheard = { text, once, time: Date.now() }
  return isStale(answer) ? sendNew(form, token, readers) : answer
}

/**
 * Makes the article behind a document, and hands it to its page. Where the back end doesn't number its
 * writes, the page asks for it.
 */
export async function newDocument(
  readers: Readers,
  record: NewRecord,
  { token = store.token, mode }: Making = {},
): Promise<ApiResponse<WrittenArticle>> {
  const form = await formFor(readers, record)
  if (!form) return silence
  const answer = await sendOrFind(form, token, readers)
  if (isOk(answer) && answer.data.revision !== undefined) {
    hold(detailOf(form, answer.data), token)
    made = { id: answer.data.id, token, time: Date.now(), mode }
  }
  return answer
}

/** The same for who only wants the document: of a refusal, the person is told. */
export async function addDocument(
  readers: Readers,
  record: NewRecord,
  { tell = showRefusal, ...making }: Making & { tell?: (answer: ApiResponse) => void } = {},
): Promise<WrittenArticle | undefined> {
  const answer = await newDocument(readers, record, making)
  hideLoading()
  if (isOk(answer)) return answer.data
  tell(answer)
  return undefined
}

/** What was just made here, and what became of it since. It serves one opening, the next. */
export function takeNew(id: Id): { detail: ArticleDetail; mode?: CategoryDetail } | undefined {
  if (!made || String(made.id) !== String(id)) return undefined
  const { token, time, mode } = made
  made = undefined
  const detail = lastKnown(id)
  const isFresh = token === store.token && Date.now() - time < FRESH
  return isFresh && detail ? { detail, mode } : undefined
}
