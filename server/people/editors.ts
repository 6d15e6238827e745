import { sql, type Db } from '../db.ts'

// What the site's editors keep for the app and this server to read.

/** The text of a page; "" when there is none. */
export const pageText = (db: Db, key: number): string =>
  sql<string>(db, 'SELECT content FROM page WHERE key = ?').pluck().get(key) ?? ''

/** One of the site's settings. */
export const configValue = (db: Db, key: string): string | undefined =>
  sql<string>(db, 'SELECT value FROM config WHERE key = ?').pluck().get(key)
