import { sql, type Db } from '../db.ts'

/** A demo account with its own organisation; undefined when nobody has that number. */
export const accountOf = (db: Db, mobile: string) =>
  sql<{ id: number; organizeId: number }>(
    db,
    `SELECT user.id, organisation.id AS organizeId FROM user
       JOIN organisation ON organisation.name = CAST(user.id AS TEXT) WHERE mobile = ?`,
  ).get(mobile)
