import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { sql, type Db, type Server } from '../db.ts'

/** Characters looked through before others get their turn. */
const AT_ONCE = 1_000_000

/** Tables that people write into; those without row ids hold no texts of this length. */
const textTables = (db: Db) =>
  sql<string>(
    db,
    `SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'
       AND name <> 'storedFile' AND sql NOT LIKE '%WITHOUT ROWID%'`,
  )
    .pluck()
    .all()

/**
 * The last sign of what may be an id; others may stand before it. It looks back last: a picture kept as text
 * is one word of millions of signs.
 */
const ends = /[a-z0-9](?![a-z0-9])(?<=[a-z0-9]{11})/g

/** Takes from the ids of files those that the table still names. */
async function keepShown(db: Db, table: string, ids: Map<string, string>): Promise<void> {
  const rest = sql<Record<string, unknown> & { at: number }>(
    db,
    `SELECT rowid AS at, * FROM ${table} WHERE rowid > ? ORDER BY rowid`,
  )
  for (let last = 0, size = 1; size;) {
    const start = performance.now()
    size = 0
    for (const row of rest.iterate(last)) {
      last = row.at
      size += 1
      for (const text of Object.values(row)) {
        if (typeof text !== 'string') continue
        size += text.length
        for (const { index } of text.matchAll(ends)) ids.delete(text.slice(index - 10, index + 1))
      }
      if (size > AT_ONCE) break
    }
    await pause(2 * (performance.now() - start))
  }
}

async function sweep({ db, dataDir }: Server): Promise<void> {
  const orphans = sql<string>(
    db,
    'SELECT name FROM storedFile WHERE uid NOT IN (SELECT id FROM user)',
  )
  // A file is shown by its address, a video also by its id alone, with which its name begins.
  const ids = new Map(
    orphans
      .pluck()
      .all()
      .map((name) => [name.slice(0, 11), name]),
  )
  for (const table of textTables(db)) if (ids.size) await keepShown(db, table, ids)
  for (const name of ids.values()) {
    await rm(join(dataDir, 'files', name), { force: true })
    sql(db, 'DELETE FROM storedFile WHERE name = ?').run(name)
  }
}

const [running, waiting] = [new WeakMap<Db, Promise<void>>(), new WeakMap<Db, Promise<void>>()]

/**
 * Deletes what people uploaded whose accounts are gone, except what others show. It reads all that people
 * wrote: one run at a time, beside all else, and one more for all who leave meanwhile. It runs again at the
 * next start: what is still shown today may go then.
 */
export function removeOrphanFiles(server: Server): Promise<void> {
  const { db } = server
  const known = waiting.get(db)
  if (known) return known
  const before = running.get(db) ?? Promise.resolve()
  const run = before
    .then(() => {
      waiting.delete(db)
      return sweep(server)
    })
    .catch((error: Error) => console.error(`Uploads: ${error.message}`))
  waiting.set(db, run)
  running.set(db, run)
  return run
}
