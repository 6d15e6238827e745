import { canRead, isOthersSheets, needWriter } from '../articles/articleRights.ts'
import { readOwner } from '../articles/articles.ts'
import { isInBin, mayOpen, notePlantedReader } from '../articles/guests.ts'
import { checkWords } from '../articles/moderation.ts'
import { keepStateNames } from '../articles/names.ts'
import { namesIn } from '../articles/namesIn.ts'
import { readersView } from '../articles/readersView.ts'
import { countGuess } from '../bounds/attempts.ts'
import { parseJson } from '../bounds/json.ts'
import { localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Call, type Operations, type User } from '../operation.ts'

const HOURS_KEPT = 30 * 24
/** As the app tells whoever shares a private document. */
const HOURS_SHARED = 24
/** An album that leads to more isn't looked through. */
const MOST_ENTRIES = 1000
const isShared = (key: string) => key.endsWith('_share')

/** Behind a "|" stands whose place it is, see `placeOf`: nobody asks for somebody else's. */
const keyOf = ({ form }: Call) => form.text('key').replaceAll('|', ' ')

/** The article whose id begins the key: alone, before a word, or before a backup slot from 1 to 3. */
function articleOfKey(db: Db, key: string) {
  const id = /^\d+/.exec(key)?.[0]
  if (!id) return undefined
  return (
    readOwner(db, Number(id)) ??
    (/[1-3]$/.test(id) ? readOwner(db, Number(id.slice(0, -1))) : undefined)
  )
}

type Article = ReturnType<typeof articleOfKey>

/**
 * Where a text lies. What a guest's phone keeps of earlier states lies apart: those of others hold words from
 * before the guest came, and nobody but their writers fills their places. Sheets that only their author writes
 * have earlier states of that author only.
 */
function placeOf(db: Db, key: string, article: Article, user: User | null): string {
  if (!article || !user || isShared(key)) return key
  // There a phone says that it is writing, and others of the document's writers wait for it.
  const isSign = key === String(article.id)
  const isWriters = (isSign || mayOpen(db, user.id, article)) && !isOthersSheets(article, user)
  return isWriters ? key : `${key}|${user.id}`
}

/**
 * What others get of a private document for a while, out of the answer that its author read: no more
 * than they would read if it were public, and nothing that may not be published.
 */
function shareCopy(db: Db, content: string, owner: number | null): string {
  let copy: { data?: { info?: { title?: string; content?: string } } } | null
  try {
    copy = parseJson(content) as typeof copy
  } catch {
    throw new Refusal(400, '这份内容不能分享')
  }
  const info = copy?.data?.info
  if (!copy?.data || !info) return content
  const detail = readersView(db, { ...copy.data, info: { ...info, uid: 0 } }, owner ?? 0)
  checkWords(db, detail.info.title ?? '', detail.info.content ?? '')
  return JSON.stringify({ ...copy, data: detail })
}

/** The copy of an album, with the documents in it that stay closed to this reader. */
function albumFor(db: Db, content: string, user: User | null): string {
  const copy = parseJson(content) as { data?: { info?: { audio?: unknown; content?: unknown } } }
  const { audio, content: text } = copy?.data?.info ?? {}
  if (!String(audio).startsWith('album,')) return content
  const closed = (namesIn(String(text), MOST_ENTRIES) ?? []).filter((id) => {
    const article = readOwner(db, id)
    return article && !canRead(db, article, user)
  })
  return JSON.stringify({ ...copy, closed })
}

/** Texts under a key, kept for a while. Those of an article are for who writes it; share copies are open. */
export const tempDataOperations: Operations = {
  '/tempData/get'(call) {
    const { db, user, address } = call
    const key = keyOf(call)
    // Whoever has the link reads a copy. Its key is easily guessed, so guesses are slowed down. They count
    // apart from passwords: a class that opens yesterday's link still signs in.
    const wasRight = isShared(key)
      ? countGuess(db, `copy:${address}`, '', { free: Infinity })
      : () => {}
    const article = articleOfKey(db, key)
    const stored = sql<{ content: string; newsId: number | null }>(
      db,
      'SELECT content, newsId FROM tempData WHERE key = ? AND expires > ?',
    ).get(placeOf(db, key, article, user), localTime())
    // Notes of who writes it, and its earlier states: more than its readers ever see.
    if (article && !isShared(key)) needWriter(db, article, user)
    // A text from before the article existed isn't the article's.
    const isOwn = stored && stored.newsId === (article?.id ?? null)
    // Whoever throws a document away takes back what they handed out of it.
    const isTakenBack = article && isShared(key) && isInBin(article)
    if (!isOwn || isTakenBack) return nothing('数据不存在或已过期')
    wasRight()
    if (article && user) notePlantedReader(db, user.id, article.id)
    return ok(isShared(key) ? albumFor(db, stored.content, user) : stored.content)
  },

  '/tempData/set'(call) {
    const { db, form } = call
    const user = call.needUser()
    const key = keyOf(call)
    if (!key) throw new Refusal(400, '缺少参数：key')
    const article = articleOfKey(db, key)
    if (article) needWriter(db, article, user)
    // What it names is noted with its document, see `isPlanted`.
    else if (isShared(key)) throw new Refusal(404, '内容不存在或已删除')
    const content = form.text('content')
    if (article) keepStateNames(db, article.id, content, user.id)
    const shared = isShared(key) ? shareCopy(db, content, article?.uid ?? null) : content
    sql(db, 'DELETE FROM tempData WHERE expires <= ?').run(localTime())
    sql(
      db,
      `INSERT INTO tempData (key, newsId, expires, content) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET
         newsId = excluded.newsId, expires = excluded.expires, content = excluded.content`,
    ).run(
      placeOf(db, key, article, user),
      article?.id ?? null,
      localTime(new Date(Date.now() + (isShared(key) ? HOURS_SHARED : HOURS_KEPT) * 3600_000)),
      shared,
    )
    return ok()
  },
}
