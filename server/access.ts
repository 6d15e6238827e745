import { createHash } from 'node:crypto'
import { localTime, type Db } from './db.ts'
import type { User } from './operation.ts'

/** Tokens are stored as their hash, so a copy of the database signs nobody in. */
export const hashToken = (token: string) => createHash('sha256').update(token).digest('hex')

export function userOfToken(db: Db, token: string): User | null {
  if (!token) return null
  const row = db
    .prepare<[string, string], { id: number; isAdmin: number }>(
      `SELECT user.id, user.isAdmin FROM token JOIN user ON user.id = token.uid
       WHERE token.hash = ? AND token.expires > ?`,
    )
    .get(hashToken(token), localTime())
  return row ? { id: row.id, isAdmin: row.isAdmin === 1 } : null
}
