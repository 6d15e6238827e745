import { sql, type Db } from './db.ts'
import { Refusal } from './operation.ts'

const LONGEST_WAIT = 15 * 60_000
const FORGET_AFTER = 60 * 60_000

/**
 * Slows down who guesses: beyond the free tries each one must wait twice as long as the one before.
 * Call it before the check itself, so that tries made at the same moment count too.
 */
export function countAttempt(db: Db, name: string, free = 5): void {
  const now = Date.now()
  sql(db, 'DELETE FROM attempt WHERE until < ?').run(now - FORGET_AFTER)
  const row = sql<{ count: number; until: number }>(
    db,
    'SELECT count, until FROM attempt WHERE name = ?',
  ).get(name)
  if (row && row.until > now) {
    const seconds = Math.ceil((row.until - now) / 1000)
    throw new Refusal(429, `尝试次数过多，请在${seconds}秒后再试`)
  }
  const count = (row?.count ?? 0) + 1
  const wait = count < free ? 0 : Math.min(5000 * 2 ** (count - free), LONGEST_WAIT)
  sql(db, 'INSERT OR REPLACE INTO attempt (name, count, until) VALUES (?, ?, ?)').run(
    name,
    count,
    now + wait,
  )
}

/** After a success the count starts anew. */
export function forgetAttempts(db: Db, name: string): void {
  sql(db, 'DELETE FROM attempt WHERE name = ?').run(name)
}
