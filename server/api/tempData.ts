import { needReader, needWriter, readOwner } from '../articles.ts'
import { localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Operations } from '../operation.ts'

const DAYS_KEPT = 30

/** The article whose id begins the key: alone, before a word, or before a backup slot from 1 to 3. */
function articleOfKey(db: Db, key: string) {
  const id = /^\d+/.exec(key)?.[0]
  if (!id) return undefined
  return (
    readOwner(db, Number(id)) ??
    (/[1-3]$/.test(id) ? readOwner(db, Number(id.slice(0, -1))) : undefined)
  )
}

/** Texts under a key, kept for a while. Those of an article follow its rights; share copies are open. */
export const tempDataOperations: Operations = {
  '/tempData/get'({ db, form, user }) {
    const key = form.text('key')
    const stored = sql<{ content: string; newsId: number | null }>(
      db,
      'SELECT content, newsId FROM tempData WHERE key = ? AND expires > ?',
    ).get(key, localTime())
    const article = articleOfKey(db, key)
    if (article && !key.endsWith('_share')) needReader(db, article, user)
    // A text from before the article existed isn't the article's.
    if (!stored || stored.newsId !== (article?.id ?? null)) return nothing('数据不存在或已过期')
    return ok(stored.content)
  },

  '/tempData/set'({ db, form, needUser }) {
    const user = needUser()
    const key = form.text('key')
    if (!key) throw new Refusal(400, '缺少参数：key')
    const article = articleOfKey(db, key)
    if (article) needWriter(db, article, user)
    sql(db, 'DELETE FROM tempData WHERE expires <= ?').run(localTime())
    sql(
      db,
      `INSERT INTO tempData (key, newsId, expires, content) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET
         newsId = excluded.newsId, expires = excluded.expires, content = excluded.content`,
    ).run(
      key,
      article?.id ?? null,
      localTime(new Date(Date.now() + DAYS_KEPT * 24 * 3600_000)),
      form.text('content'),
    )
    return ok()
  },
}
