import type { ExtJson } from '../src/backend/operations/index.ts'
import { sql, type Db } from './db.ts'

// A document's free record holds what helps its people to write: their talk with the AI, what that wrote for
// them, and where earlier states lie. A guest who writes there has their own, and neither side sees the other's.

const noteKeys = ['messages', 'aiWriteData', 'saveTempStamps']

/** The notes of a free record, or all but them. */
const part = (extJson: ExtJson, areNotes: boolean): ExtJson =>
  Object.fromEntries(Object.entries(extJson).filter(([key]) => noteKeys.includes(key) === areNotes))

const parse = (json = '') => JSON.parse(json || '{}') as ExtJson

/** A free record as a guest reads it. */
export function withGuestNotes(db: Db, newsId: number, uid: number, extJson: ExtJson): ExtJson {
  const own = sql<string>(db, 'SELECT content FROM guestNotes WHERE newsId = ? AND uid = ?')
  return { ...part(extJson, false), ...parse(own.pluck().get(newsId, uid)) }
}

/** What is stored of a free record that a guest writes; their notes are kept apart. */
export function takeGuestNotes(db: Db, newsId: number, uid: number, written: string): string {
  const extJson = parse(written)
  sql(db, 'REPLACE INTO guestNotes (newsId, uid, content) VALUES (?, ?, ?)').run(
    newsId,
    uid,
    JSON.stringify(part(extJson, true)),
  )
  const stored = sql<string>(db, 'SELECT extJson FROM articleText WHERE newsId = ?').pluck()
  return JSON.stringify({ ...part(extJson, false), ...part(parse(stored.get(newsId)), true) })
}
