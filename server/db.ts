import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import { serviceTime } from '../src/text/dates.ts'
import { idsIn, isGone, namesIn } from './articles/namesIn.ts'

export type Db = Database.Database

/** What a running server keeps: its database, and the folder of its files. */
export interface Server {
  db: Db
  dataDir: string
}

/** The files of a directory beside this one, in the order of their names. */
function* sqlFiles(folder: string) {
  const dir = join(import.meta.dirname, folder)
  for (const name of readdirSync(dir).sort()) {
    if (name.endsWith('.sql')) yield { name, text: () => readFileSync(join(dir, name), 'utf8') }
  }
}

/** Brings the tables of an older version up to date: each file runs once, as a whole or not at all. */
function migrate(db: Db) {
  // What links say is no work for SQL.
  db.function('namesIn', (text) => JSON.stringify(namesIn(text as string)))
  db.function('idsIn', (text) => JSON.stringify(idsIn(text as string)))
  db.function('isGone', (cell) => (isGone(cell as string) ? 1 : 0))
  db.function('withoutKeys', (text, keys) => {
    const known = new Set(JSON.parse(keys as string) as string[])
    const given = /(?<=groupKey(?:=|%3D))\w+/g
    return (text as string).replace(given, (key) => (known.has(key) ? '' : key))
  })
  db.exec('CREATE TABLE IF NOT EXISTS migration (name TEXT PRIMARY KEY, dateAdd TEXT NOT NULL)')
  for (const { name, text } of sqlFiles('migrations')) {
    const isDone = db.prepare('SELECT 1 FROM migration WHERE name = ?')
    if (isDone.get(name)) continue
    db.transaction(() => {
      // Another process may have been faster.
      if (isDone.get(name)) return
      db.exec(text())
      const lost = db.pragma('foreign_key_check') as { table: string; parent: string }[]
      if (lost[0]) throw new Error(`${name}: ${lost[0].table} refers to missing ${lost[0].parent}`)
      db.prepare('INSERT INTO migration (name, dateAdd) VALUES (?, ?)').run(name, localTime())
    }).immediate()
  }
}

/** Opens the database and creates what is missing: each file of schema/ holds one area's tables. */
export function openDatabase(file: string): Db {
  if (file !== ':memory:') mkdirSync(dirname(file), { recursive: true })
  const db = new Database(file)
  db.pragma('journal_mode = WAL')
  db.pragma('synchronous = NORMAL')
  // Off meanwhile: a migration that builds a table anew would delete all that refers to it.
  db.pragma('foreign_keys = OFF')
  for (const { text } of sqlFiles('schema')) db.exec(text())
  migrate(db)
  db.pragma('foreign_keys = ON')
  return db
}

const prepared = new WeakMap<Db, Map<string, Database.Statement<unknown[], unknown>>>()

/** The statement of this text, prepared once for each database. Values are always bound. */
export function sql<Row = unknown>(db: Db, text: string): Database.Statement<unknown[], Row> {
  let statements = prepared.get(db)
  // Lists build their text from the filters sent, so the number of texts needs a bound.
  if (!statements || statements.size > 1000) prepared.set(db, (statements = new Map()))
  let statement = statements.get(text)
  if (!statement) statements.set(text, (statement = db.prepare(text)))
  return statement as Database.Statement<unknown[], Row>
}

/** The size of all that is stored; what was deleted leaves room for what comes. */
export const bytesOf = (db: Db): number =>
  sql<number>(
    db,
    `SELECT (page_count - freelist_count) * page_size
     FROM pragma_page_count, pragma_freelist_count, pragma_page_size`,
  )
    .pluck()
    .get()!

/**
 * Adds a row, gives its id. What is undefined takes the table's default. The names of its columns come from
 * this server's code, never from a call.
 */
export function insertRow(db: Db, table: string, row: Record<string, unknown>): number {
  const given = Object.entries(row).filter(([, value]) => value !== undefined)
  const names = given.map(([name]) => name).join()
  const insert = sql(db, `INSERT INTO ${table} (${names}) VALUES (${given.map(() => '?').join()})`)
  return Number(insert.run(...given.map(([, value]) => value)).lastInsertRowid)
}

/** Changes columns of one row. Their names come from this server's code, never from a call. */
export function updateRow(
  db: Db,
  table: string,
  id: number | string,
  values: Record<string, unknown>,
  key = 'id',
) {
  const columns = Object.keys(values).map((name) => `${name} = ?`)
  if (!columns.length) return
  sql(db, `UPDATE ${table} SET ${columns.join()} WHERE ${key} = ?`).run(
    ...Object.values(values),
    id,
  )
}

/** The time as stored and sent everywhere: "2027-01-01 09:05:00". */
export const localTime = serviceTime
