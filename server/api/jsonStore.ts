import { localTime, sql } from '../db.ts'
import { parseJson } from '../json.ts'
import { ok, Refusal, type Operations } from '../operation.ts'
import { listRows } from '../paging.ts'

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
    return parseJson(content)
  } catch {
    return content
  }
}

/** Each user's own typed records. */
export const jsonStoreOperations: Operations = {
  '/json/list'(call) {
    const { form, needUser } = call
    const given = ['type', 'refId'].filter((name) => form.text(name))
    return listRows<JsonRecord>(
      call,
      {
        columns: 'id, type, refId, content, dateUpdate',
        from: `jsonRecord WHERE ${['uid', ...given].map((name) => `${name} = ?`).join(' AND ')}`,
        values: [needUser().id, ...given.map((name) => form.text(name))],
        order: form.text('orderBy') === 'updateDateDesc' ? 'dateUpdate DESC, id DESC' : 'id',
        size: 10000,
      },
      (row) => ({ ...row, content: valueOf(row.content) }),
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
