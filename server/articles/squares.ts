import { endingIds } from '../../src/text/endingIds.ts'
import { sql, type Db } from '../db.ts'
import { Refusal, type User } from '../operation.ts'

/** Whoever publishes into a square must stand on its page, if it has one: the `key` of its category. */
export function needSquare(db: Db, user: User, categoryId = 0): void {
  const page = sql<string>(
    db,
    `WITH RECURSIVE above (id, pid, type, key) AS (
       SELECT id, pid, type, key FROM category WHERE id = ?
       UNION SELECT category.id, category.pid, category.type, category.key
         FROM category JOIN above ON category.id = above.pid
     )
     SELECT content FROM above LEFT JOIN page ON page.key = above.key
       WHERE above.type = 'square' AND CAST(above.key AS INTEGER) > 0 LIMIT 1`,
  )
    .pluck()
    .get(categoryId)
  // Undefined: no such square above it. Null: the page is missing, so nobody is named.
  if (page === undefined || endingIds(page ?? '').includes(String(user.id))) return
  throw new Refusal(50000, '您没有在这个广场发布的权限')
}
