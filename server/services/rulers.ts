/*
 * Answers a request with one random text that has no owner, from a category and everything below
 * it. The ids of the candidates stay in memory for up to an hour, while title and content are read
 * anew for each draw.
 */
import type { Hono } from 'hono'
import { globalData } from '../../src/settings/globalData.ts'
import { sql, type Server } from '../db.ts'

const FRESH = 3600_000

/** Hands anybody a text of the library, drawn by chance, as a ruler to think by. */
export function mountRulers(app: Hono, { db }: Server): void {
  let ids: number[] = []
  let readAt = -FRESH

  app.get('/wenda/api/getRandBiaochi', (c) => {
    const now = performance.now()
    // An empty list doesn't count as fresh, so a library filled later is noticed at the next
    // request.
    if (!ids.length || now - readAt > FRESH) {
      readAt = now
      // UNION drops ids it has already met, so categories that form a circle still end.
      ids = sql<{ id: number }>(
        db,
        `WITH RECURSIVE tree (id) AS (
           VALUES (?) UNION SELECT category.id FROM category JOIN tree ON category.pid = tree.id
         )
         SELECT id FROM article
         WHERE uid IS NULL AND isDraft = 0 AND organizeId = 0 AND categoryId IN (SELECT id FROM tree)`,
      )
        .all(globalData.kaiweiCate)
        .map(({ id }) => id)
    }
    // The ids may be an hour old: a text deleted or made a draft since then ends in the 404 below.
    const found = sql<{ name: string; content: string }>(
      db,
      `SELECT title AS name, content FROM article JOIN articleText ON newsId = article.id
       WHERE article.id = ? AND isDraft = 0`,
    ).get(ids[Math.floor(Math.random() * ids.length)] ?? 0)
    return found ? c.json(found) : c.json({ name: '', content: '' }, 404)
  })
}
