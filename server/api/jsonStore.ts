import { localTime, sql } from '../db.ts'
import { ok, Refusal, type Operations } from '../operation.ts'
import { listAnswer, pageOf } from '../paging.ts'

interface JsonRecord {
  id: number
  type: string
  refId: string
  content: string
  dateUpdate: string
}

/** The value sent as JSON text; a text that isn't JSON is a value too. */
function valueOf(content: string): unknown {
  try {
    return JSON.parse(content)
  } catch {
    return content
  }
}

/** Each user's own typed records. */
export const jsonStoreOperations: Operations = {
  '/json/list'({ db, form, needUser }) {
    const conditions = ['uid = ?']
    const values: unknown[] = [needUser().id]
    for (const name of ['type', 'refId']) {
      if (!form.text(name)) continue
      conditions.push(`${name} = ?`)
      values.push(form.text(name))
    }
    const where = conditions.join(' AND ')
    const order = form.text('orderBy') === 'updateDateDesc' ? 'dateUpdate DESC, id DESC' : 'id'
    const { limit, offset } = pageOf(form, 10000)
    const rows = sql<JsonRecord>(
      db,
      `SELECT id, type, refId, content, dateUpdate FROM jsonRecord
       WHERE ${where} ORDER BY ${order} LIMIT ? OFFSET ?`,
    ).all(...values, limit, offset)
    const { total } = sql<{ total: number }>(
      db,
      `SELECT count(*) AS total FROM jsonRecord WHERE ${where}`,
    ).get(...values)!
    return listAnswer(
      rows.map((row) => ({ ...row, content: valueOf(row.content) })),
      total,
      limit,
    )
  },

  '/json/set'({ db, form, needUser }) {
    const { id: uid } = needUser()
    const id = form.text('id') ? form.number('id', -1) : 0
    if (!id) {
      const { lastInsertRowid } = sql(
        db,
        'INSERT INTO jsonRecord (uid, type, refId, content, dateUpdate) VALUES (?, ?, ?, ?, ?)',
      ).run(uid, form.text('type'), form.text('refId'), form.text('content'), localTime())
      return ok({ id: Number(lastInsertRowid) })
    }
    const sent = (name: string) => (form.has(name) ? form.text(name) : null)
    const { changes } = sql(
      db,
      `UPDATE jsonRecord SET type = ifnull(?, type), refId = ifnull(?, refId),
         content = ifnull(?, content), dateUpdate = ? WHERE id = ? AND uid = ?`,
    ).run(sent('type'), sent('refId'), sent('content'), localTime(), id, uid)
    if (!changes) throw new Refusal(404, '记录不存在')
    return ok({ id })
  },

  '/json/delete'({ db, form, needUser }) {
    const { changes } = sql(db, 'DELETE FROM jsonRecord WHERE id = ? AND uid = ?').run(
      form.number('id'),
      needUser().id,
    )
    if (!changes) throw new Refusal(404, '记录不存在')
    return ok()
  },
}
