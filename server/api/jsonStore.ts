/*
 * Stores typed JSON texts per user in jsonRecord and lists, writes and deletes them. Content is
 * kept as the text that was sent and parsed only on the way out, by shown. The usage meter's
 * records share the table, so set and delete pass needOwnKind before they change anything. Another
 * user's record is answered like a missing one.
 */
import { isMetered } from '../ai/assistantUsage.ts'
import { parseJson } from '../bounds/json.ts'
import { allOf, listRows, type Condition } from '../bounds/paging.ts'
import { insertRow, localTime, sql, updateRow, type Db } from '../db.ts'
import { ok, refuse, Refusal, type Operations } from '../operation.ts'

interface JsonRecord {
  id: number
  type: string
  refId: string
  content: string
  revision: number
  dateUpdate: string
}

/**
 * Shared by the list and the lookups in set, so a refused writer gets the record in the shape the
 * list gives.
 */
const columns = 'id, type, refId, content, revision, dateUpdate'

/** The value sent as JSON text; a text that isn't JSON is a value too. */
function valueOf(content: string): unknown {
  // '{"a":1}' comes back as an object; 'hello' makes parseJson throw and comes back as it is.
  try {
    return parseJson(content)
  } catch {
    return content
  }
}

/** Refuses to change what the meter keeps, and to pass anything else off as that. */
function needOwnKind(db: Db, id: number, type = ''): void {
  // Both types count: the stored one stops changes to a metered record, the sent one stops a
  // record from becoming metered.
  const stored = sql<string>(db, 'SELECT type FROM jsonRecord WHERE id = ?').pluck().get(id) ?? ''
  if (isMetered(stored) || isMetered(type)) throw new Refusal(10000, '这条记录不能修改')
}

const shown = (row: JsonRecord) => ({ ...row, content: valueOf(row.content) })

/**
 * Each user's own typed records. A write may name the revision it grew from, 0 for "there was none":
 * when somebody wrote since, it is refused and gets what is stored.
 */
export const jsonStoreOperations: Operations = {
  '/json/list'(call) {
    const { form, needUser } = call
    // Column names enter the SQL text from this fixed pair only; what the user sent is bound as a
    // value.
    const given = ['type', 'refId'].filter((name) => form.text(name))
    const { where, values } = allOf([
      ['uid = ?', needUser().id],
      ...given.map((name): Condition => [`${name} = ?`, form.text(name)]),
    ])
    return listRows<JsonRecord>(
      call,
      {
        columns,
        from: `jsonRecord WHERE ${where}`,
        values,
        order: form.text('orderBy') === 'updateDateDesc' ? 'dateUpdate DESC, id DESC' : 'id',
        size: 10000,
      },
      shown,
    )
  },

  '/json/set'({ db, form, needUser }) {
    const { id: uid } = needUser()
    const id = form.text('id') ? form.number('id', -1) : 0
    // undefined means the writer named no revision and skips the check, which differs from 0.
    const known = form.text('revision') ? form.number('revision') : undefined
    const sent = form.texts(['type', 'refId', 'content'])
    // One transaction, so no other write comes between reading the revision and raising it.
    return db.transaction(() => {
      needOwnKind(db, id, form.text('type'))
      // Without an id, an existing record is looked up by type and refId only if the writer
      // claimed revision 0.
      const stored = id
        ? sql<JsonRecord>(db, `SELECT ${columns} FROM jsonRecord WHERE id = ? AND uid = ?`).get(
            id,
            uid,
          )
        : known === 0 &&
          sql<JsonRecord>(
            db,
            `SELECT ${columns} FROM jsonRecord WHERE uid = ? AND type = ? AND refId = ? ORDER BY id`,
          ).get(uid, form.text('type'), form.text('refId'))
      // With revision 4 stored, a writer naming 3 gets the stored record back; one naming 4 goes
      // on and makes it 5.
      if (stored && known !== undefined && known !== stored.revision) {
        return refuse(30000, '其他设备已修改', shown(stored))
      }
      if (!id) {
        // The spread order matters: sent content replaces the blank, and dateUpdate is set last.
        const row = { uid, content: '', ...sent, dateUpdate: localTime() }
        return ok({ id: insertRow(db, 'jsonRecord', row), revision: 1 })
      }
      if (!stored) throw new Refusal(404, '记录不存在')
      updateRow(db, 'jsonRecord', id, {
        ...sent,
        revision: stored.revision + 1,
        dateUpdate: localTime(),
      })
      return ok({ id, revision: stored.revision + 1 })
    })()
  },

  '/json/delete'({ db, form, needUser }) {
    const { id: uid } = needUser()
    // The uid condition below wouldn't stop users from deleting their own metered record.
    needOwnKind(db, form.number('id'))
    const { changes } = sql(db, 'DELETE FROM jsonRecord WHERE id = ? AND uid = ?').run(
      form.number('id'),
      uid,
    )
    if (!changes) throw new Refusal(404, '记录不存在')
    return ok()
  },
}
