import { createHash } from 'node:crypto'
import { insertRow, sql, updateRow, type Db } from '../db.ts'

export type Row = Record<string, string | number | null | undefined>

/** A table that content files fill. */
export interface Shelf {
  name: string
  /** Columns that the files decide; the others are written only into new rows. */
  columns: readonly string[]
  read(db: Db, id: string | number): Row | undefined
  insert(db: Db, id: string | number, row: Row): void
  update(db: Db, id: string | number, row: Row): void
}

/** A shelf that is one plain table. */
export function tableShelf(name: string, key: string, columns: readonly string[]): Shelf {
  return {
    name,
    columns,
    read: (db, id) =>
      sql<Row>(db, `SELECT ${[key, ...columns].join()} FROM ${name} WHERE ${key} = ?`).get(id),
    insert: (db, id, row) => void insertRow(db, name, { [key]: id, ...row }),
    update: (db, id, row) => updateRow(db, name, id, row, key),
  }
}

/** Empty columns don't count, so that a shelf can get new ones without all its rows looking changed. */
function hashRow(columns: readonly string[], row: Row): string {
  const said = columns
    .map((name) => [name, String(row[name] ?? '')])
    .filter(([, value = '']) => !['', '0', '[]', '{}'].includes(value))
    .sort(([a = ''], [b = '']) => (a < b ? -1 : 1))
  return createHash('sha256').update(JSON.stringify(said)).digest('hex').slice(0, 16)
}

/**
 * Writes what a content file says about a row, if it says something new. A row that is no longer as
 * a file left it belongs to whoever changed or deleted it, and stays so.
 */
export function loadRow(db: Db, shelf: Shelf, id: string | number, row: Row): void {
  const { name, columns } = shelf
  const hash = hashRow(columns, row)
  const noted = sql<string>(db, 'SELECT hash FROM contentRow WHERE place = ? AND id = ?')
  const known = noted.pluck().get(name, String(id))
  if (known === hash) return
  const note = sql(db, 'INSERT OR REPLACE INTO contentRow (place, id, hash) VALUES (?, ?, ?)')
  note.run(name, String(id), hash)
  const stored = shelf.read(db, id)
  if (!stored) {
    if (!known) shelf.insert(db, id, row)
  } else if (hashRow(columns, stored) === known) {
    const decided = Object.entries(row).filter(([column]) => columns.includes(column))
    shelf.update(db, id, Object.fromEntries(decided))
  }
}
