import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { Server } from '../app.ts'
import { userOfToken } from '../access.ts'
import { sql } from '../db.ts'
import { Refusal, refuse } from '../operation.ts'
import { readRows } from '../paging.ts'
import { fieldsOf } from './utility.ts'

/** Sheets that people filled in, for the owner of the questionnaire and nobody else. */
export function mountQuestionnaires(app: Hono, { db }: Server): void {
  const small = bodyLimit({ maxSize: 10_000 })

  /** Runs for whoever owns the item that `find` names by the id of the call; "" for who doesn't. */
  async function owned(c: Context, find: string) {
    const { id, token } = await fieldsOf(c)
    const user = userOfToken(db, String(token ?? ''))
    const item = user && sql<number>(db, find).pluck().get(Number(id), user.id)
    return item ? Number(id) : 0
  }
  const refused = (c: Context) => c.json({ message: refuse(10000, '只有问卷的主人能这样做') })

  app.post('/getYuYueLists', small, async (c) => {
    const id = await owned(c, 'SELECT 1 FROM entryItem WHERE id = ? AND uid = ?')
    if (!id) return refused(c)
    // The answers lie there as JSON: ten thousand of them needn't be read to be written again.
    const sheets = sql<{ sheet: string }>(
      db,
      `SELECT '{"id":' || id || ',"dateAdd":"' || dateAdd || '","extJson":' || extJson || '}' AS sheet
       FROM entry WHERE yuyueId = ? ORDER BY id DESC`,
    )
    try {
      const result = readRows(sheets, id).map(({ sheet }) => sheet)
      return c.body(`{"message":{"code":0,"data":{"result":[${result.join()}]}}}`, 200, {
        'content-type': 'application/json',
      })
    } catch (error) {
      if (error instanceof Refusal) return c.json({ message: refuse(error.code, error.message) })
      throw error
    }
  })

  app.post('/delYuYueById', small, async (c) => {
    const id = await owned(
      c,
      `SELECT 1 FROM entry JOIN entryItem ON entryItem.id = entry.yuyueId
         WHERE entry.id = ? AND entryItem.uid = ?`,
    )
    if (!id) return refused(c)
    sql(db, 'DELETE FROM entry WHERE id = ?').run(id)
    return c.json({ message: { code: 0, msg: 'success' } })
  })
}
