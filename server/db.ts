import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import { serviceTime } from '../src/text/dates.ts'

export type Db = Database.Database

const schemaDir = join(import.meta.dirname, 'schema')

/** Opens the database and creates what is missing: each file of schema/ holds one area's tables. */
export function openDatabase(file: string): Db {
  if (file !== ':memory:') mkdirSync(dirname(file), { recursive: true })
  const db = new Database(file)
  db.pragma('journal_mode = WAL')
  db.pragma('synchronous = NORMAL')
  db.pragma('foreign_keys = ON')
  for (const name of readdirSync(schemaDir).sort()) {
    db.exec(readFileSync(join(schemaDir, name), 'utf8'))
  }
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

/** Changes columns of one row. Their names come from this server's code, never from a call. */
export function updateRow(db: Db, table: string, id: number, values: Record<string, unknown>) {
  const columns = Object.keys(values).map((name) => `${name} = ?`)
  if (!columns.length) return
  sql(db, `UPDATE ${table} SET ${columns.join()} WHERE id = ?`).run(...Object.values(values), id)
}

/** The time as stored and sent everywhere: "2027-01-01 09:05:00". */
export const localTime = serviceTime
