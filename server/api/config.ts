/*
 * Looks up stored settings by key, singly or as a comma-separated list, through one shared query;
 * neither operation asks who is calling.
 */
import { sql, type Db } from '../db.ts'
import { nothing, ok, type Operations } from '../operation.ts'

/**
 * The keys travel as one JSON array, so a single placeholder serves a list of any length; unknown
 * keys simply yield no row.
 */
function readConfig(db: Db, keys: string[]): { key: string; value: string }[] {
  return sql<{ key: string; value: string }>(
    db,
    'SELECT key, value FROM config WHERE key IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(keys))
}

export const configOperations: Operations = {
  '/config/value'({ db, form }) {
    const [entry] = readConfig(db, [form.text('key')])
    return entry ? ok(entry.value) : nothing()
  },
  '/config/values'({ db, form }) {
    const entries = readConfig(db, form.text('keys').split(','))
    return entries.length ? ok(entries) : nothing()
  },
}
