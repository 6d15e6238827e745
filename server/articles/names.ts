import { localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { isPlanted, knowsAsGuest, mayOpen } from './guests.ts'
import { idsIn, isGone, namesIn } from './namesIn.ts'

// What documents lead to, kept with whoever wrote the name: a guest who types the number of a diary opens
// nothing, nor does the diary's author who then saves the text around it, or copies it elsewhere.

const MOST_NAMES = 5000
/** As long as earlier states of a document can come back. */
const DAYS_KEPT = 30
/** Whose a name is that opens nothing to guests. */
const NOBODY = 0
/** A new step is made and then named at once; nobody has copied its number from anywhere so soon. */
const NEW_FOR = 60_000

interface Named {
  id: number
  uid: number | null
  organizeId: number
  isDraft: 0 | 1
  dateAdd: string
}

interface Name {
  named: number
  uid: number
  gone: number | null
}

/** The articles that a text names, unless there are more than any document has. */
function namesOf(text: string): number[] {
  const found = namesIn(text, MOST_NAMES)
  if (!found) throw tooMany()
  return found
}
const tooMany = () => new Refusal(413, `一份文档最多链接${MOST_NAMES}份文档`)

export const keepContentNames = (db: Db, newsId: number, content: string, uid: number) =>
  keepNames(db, newsId, 'content', namesOf(content), uid)

export function keepCellNames(db: Db, newsId: number, k: string, content: string, uid: number) {
  const isOver = isGone(content)
  keepNames(db, newsId, `cell ${k}`, isOver ? [] : namesOf(content), uid)
  if (isOver) keepStateNames(db, newsId, content, uid)
}

/** A play names its turns and its documents in fields of its own. */
export const keepFieldNames = (db: Db, newsId: number, fields: string, uid: number) =>
  keepNames(db, newsId, 'fields', idsIn(fields), uid)

/** What lies beside a document, as its earlier states do, names nothing until somebody brings it back. */
export function keepStateNames(db: Db, newsId: number, state: string, uid: number): void {
  for (const named of namesOf(state)) writerOf(db, newsId, named, uid)
}

/** Takes note of what stands now in one of an article's texts. */
function keepNames(db: Db, newsId: number, place: string, found: number[], uid: number) {
  const standing = new Set(found)
  const known = sql<Name>(
    db,
    'SELECT named, uid, gone FROM articleName WHERE newsId = ? AND place = ?',
  ).all(newsId, place)
  const cut = sql(
    db,
    'UPDATE articleName SET gone = ? WHERE newsId = ? AND place = ? AND named = ?',
  )
  for (const name of known) {
    if (name.gone) continue
    if (standing.delete(name.named) || endName(db, newsId, place, name, uid)) continue
    cut.run(Date.now(), newsId, place, name.named)
  }
  if (!standing.size) return

  const old = Date.now() - DAYS_KEPT * 24 * 3600_000
  sql(db, 'DELETE FROM articleName WHERE newsId = ? AND gone < ?').run(newsId, old)
  const add = sql(
    db,
    'REPLACE INTO articleName (newsId, place, named, placedBy, uid) VALUES (?, ?, ?, ?, ?)',
  )
  for (const named of standing) {
    add.run(newsId, place, named, uid, writerOf(db, newsId, named, uid))
  }
  const count = sql<number>(
    db,
    'SELECT count(*) FROM articleName WHERE newsId = ? AND placedBy = ?',
  )
  if (count.pluck().get(newsId, uid)! > MOST_NAMES) throw tooMany()
}

/** Whether somebody has put a document's name there: others who write there may have added the number of a diary. */
export const hasNamed = (db: Db, uid: number, newsId: number, named: number): boolean =>
  !!sql(db, 'SELECT 1 FROM articleName WHERE newsId = ? AND named = ? AND uid = ?').get(
    newsId,
    named,
    uid,
  )

const isOpenToAll = ({ organizeId, isDraft }: Named) => !organizeId && !isDraft

const readNamed = (db: Db, id: number) =>
  sql<Named>(db, 'SELECT id, uid, organizeId, isDraft, dateAdd FROM article WHERE id = ?').get(id)

/**
 * Whose a name is that newly stands in a document. Who could open what it names in no way has guessed the
 * number: it opens nothing to guests, whoever copies it from here, or from a copy.
 */
function writerOf(db: Db, newsId: number, named: number, uid: number): number {
  const article = readNamed(db, named)
  const first = sql<number | null>(
    db,
    'SELECT max(uid) FROM articleName WHERE newsId = ? AND named = ?',
  )
    .pluck()
    .get(newsId, named)!
  // A name that stands elsewhere in the document was moved or copied from there.
  if (first && article && mayOpen(db, first, article)) return first
  if (article && mayOpen(db, uid, article)) {
    // Where a guessed number stands already, whoever names it may just have moved the text.
    const isNew = first === null && article.dateAdd > localTime(new Date(Date.now() - NEW_FOR))
    if (!isPlanted(db, uid, named, isNew)) return uid
  } else if (
    first !== null ||
    (article && (isOpenToAll(article) || knowsAsGuest(db, uid, named)))
  ) {
    return NOBODY
  }
  sql(
    db,
    `INSERT INTO plantedName (named, newsId, isAhead) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET isAhead = min(isAhead, excluded.isAhead)`,
  ).run(named, newsId, article ? 0 : 1)
  return NOBODY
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
  const article = readNamed(db, named)
  if (!article || ![writer, uid].every((one) => mayOpen(db, one, article))) return false
  // One name may stand in thousands of cells that go together: each look finds only what is left to change.
  const now = Date.now()
  const isIt = 'newsId = ? AND named = ? AND'
  sql(
    db,
    `UPDATE articleName INDEXED BY articleName_copied SET uid = placedBy
     WHERE ${isIt} uid > 0 AND uid <> placedBy`,
  ).run(newsId, named)
  sql(
    db,
    `UPDATE articleName INDEXED BY articleName_cut SET uid = ${NOBODY}, gone = ?
     WHERE ${isIt} uid > 0 AND gone IS NOT NULL`,
  ).run(now, newsId, named)
  sql(db, `UPDATE articleName SET uid = ${NOBODY}, gone = ? WHERE ${isIt} place = ?`).run(
    now,
    newsId,
    named,
    place,
  )
  return true
}
