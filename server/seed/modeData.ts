import { sql, type Db } from '../db.ts'

interface Mode {
  id: number
  extJson: string
}

/** A way of thinking as documents keep it; undefined when there is none with that id. */
export function modeData(db: Db, id: number): string | undefined {
  const mode = sql<Mode>(db, 'SELECT * FROM category WHERE id = ?').get(id)
  if (!mode) return undefined
  const { extJson, ...info } = mode
  return JSON.stringify({ info, extJson: JSON.parse(extJson) as unknown })
}
