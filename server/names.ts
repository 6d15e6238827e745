import { sql, type Db } from './db.ts'
import { mayOpen } from './guests.ts'
import { idsIn, isGone, namesIn } from './namesIn.ts'
import { Refusal } from './operation.ts'

// What documents lead to, kept with whoever wrote the name: a guest who types the number of a diary opens
// nothing, nor does the diary's author who then saves the text around it.

const MOST_NAMES = 5000
/** As long as earlier states of a document can come back. */
const DAYS_KEPT = 30

interface Name {
  named: number
  uid: number
  gone: number | null
}

const tooMany = () => new Refusal(413, `一份文档最多链接${MOST_NAMES}份文档`)

export const keepContentNames = (db: Db, newsId: number, content: string, uid: number) =>
  keepNames(db, newsId, 'content', namesIn(content, MOST_NAMES), uid)

export const keepCellNames = (db: Db, newsId: number, k: string, content: string, uid: number) =>
  keepNames(db, newsId, `cell ${k}`, isGone(content) ? [] : namesIn(content, MOST_NAMES), uid)

/** An evening names its turns and its documents in fields of its own. */
export const keepFieldNames = (db: Db, newsId: number, fields: string, uid: number) =>
  keepNames(db, newsId, 'fields', idsIn(fields), uid)

/** Takes note of what stands now in one of an article's texts. */
function keepNames(
  db: Db,
  newsId: number,
  place: string,
  found: number[] | undefined,
  uid: number,
) {
  if (!found) throw tooMany()
  const standing = new Set(found)
  const known = sql<Name>(
    db,
    'SELECT named, uid, gone FROM articleName WHERE newsId = ? AND place = ?',
  ).all(newsId, place)
  for (const name of known) {
    const stands = standing.delete(name.named)
    if (stands === !name.gone) continue
    if (!stands && endName(db, newsId, place, name, uid)) continue
    sql(db, 'UPDATE articleName SET gone = ? WHERE newsId = ? AND place = ? AND named = ?').run(
      stands ? null : Date.now(),
      newsId,
      place,
      name.named,
    )
  }
  if (!standing.size) return

  const old = Date.now() - DAYS_KEPT * 24 * 3600_000
  sql(db, 'DELETE FROM articleName WHERE newsId = ? AND gone < ?').run(newsId, old)
  // A name that stands elsewhere in the document was moved or copied from there.
  const add = sql(
    db,
    `INSERT INTO articleName (newsId, place, named, placedBy, uid) VALUES (:newsId, :place, :named, :uid,
       ifnull((SELECT uid FROM articleName WHERE newsId = :newsId AND named = :named LIMIT 1), :uid))`,
  )
  for (const named of standing) add.run({ newsId, place, named, uid })
  const count = sql<number>(
    db,
    'SELECT count(*) FROM articleName WHERE newsId = ? AND placedBy = ?',
  )
  if (count.pluck().get(newsId, uid)! > MOST_NAMES) throw tooMany()
}

/**
 * Whoever may open a document closes it to guests by taking its name away: what these copied elsewhere is
 * their own from then on. False when it was taken away by a guest, who may put it back as it was.
 */
function endName(
  db: Db,
  newsId: number,
  place: string,
  { named, uid: writer }: Name,
  uid: number,
): boolean {
  const article = sql<{ uid: number | null; organizeId: number }>(
    db,
    'SELECT uid, organizeId FROM article WHERE id = ?',
  ).get(named)
  if (!article || ![writer, uid].every((one) => mayOpen(db, one, article))) return false
  const where = 'WHERE newsId = ? AND named = ?'
  const end = sql(db, `DELETE FROM articleName ${where} AND (place = ? OR gone IS NOT NULL)`)
  end.run(newsId, named, place)
  sql(db, `UPDATE articleName SET uid = placedBy ${where}`).run(newsId, named)
  return true
}
