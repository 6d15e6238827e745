import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { inTurn } from '../bounds/limits.ts'
import { addressOf } from '../bounds/origin.ts'
import { countRows } from '../bounds/paging.ts'
import { sql, type Db, type Server } from '../db.ts'
import { refuse } from '../operation.ts'
import { userOfToken } from '../people/access.ts'
import { fieldsOf } from './fields.ts'

/** Bytes of one answer. */
const ROOM = 30_000_000

/** The newest answers that fit, each address having its turn: nobody's flood buries the others' answers. */
function shownIds(db: Db, id: number): number[] {
  const turns = sql<{ id: number; size: number }>(
    db,
    `SELECT id, octet_length(extJson) AS size FROM entry WHERE yuyueId = ?
     ORDER BY row_number() OVER (PARTITION BY sender ORDER BY id DESC), id DESC`,
  )
  const ids: number[] = []
  let room = ROOM
  for (const one of turns.iterate(id)) {
    room -= one.size + 100
    if (room < 0) break
    ids.push(one.id)
  }
  return ids
}

/** The answers to a questionnaire, newest first, as JSON. */
function sheetsOf(db: Db, id: number): string {
  // They lie there as JSON: ten thousand of them needn't be read to be written again.
  const result = sql<string>(
    db,
    `SELECT '{"id":' || id || ',"dateAdd":"' || dateAdd || '","extJson":' || extJson || '}'
     FROM entry WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id DESC`,
  )
    .pluck()
    .all(JSON.stringify(shownIds(db, id)))
  const totalRow = countRows(db, 'entry WHERE yuyueId = ?', [id])
  return `{"result":[${result.join()}],"totalRow":${totalRow}}`
}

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
    return inTurn(addressOf(c), () =>
      c.body(`{"message":{"code":0,"data":${sheetsOf(db, id)}}}`, 200, {
        'content-type': 'application/json',
      }),
    )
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
