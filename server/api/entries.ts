import { coachBases, questionnaires } from '../../src/settings/deployment.ts'
import { picturesOf } from '../articles/articles.ts'
import { checkWords } from '../articles/moderation.ts'
import { linesIn, needQuick } from '../articles/slowText.ts'
import { keepPace } from '../bounds/attempts.ts'
import { allOf, listRows, type Condition } from '../bounds/paging.ts'
import { insertRow, localTime, sql, updateRow, type Db } from '../db.ts'
import { ok, Refusal, type Call, type Form, type Operations, type User } from '../operation.ts'
import { hasRight, needRight } from '../people/roles.ts'

interface Item {
  id: number
  uid: number | null
  categoryId: number
  title: string
  descript: string
  content: string
  pics: string
  extJson: string
  status: number
  dateBegin: string
  dateEnd: string
  isMemberLimit: number
  limitUserTotal: number
  createTime: string
  once: string | null
  numberJoined: number
}

interface Entry {
  id: number
  yuyueId: number
  uid: number | null
  status: number
  remark: string
  extJson: string
  dateAdd: string
  once: string | null
  sender: string
}

const itemColumns = `entryItem.*,
  (SELECT COUNT(*) FROM entry WHERE yuyueId = entryItem.id) AS numberJoined`

function needItem(db: Db, id: number): Item {
  const item = sql<Item>(db, `SELECT ${itemColumns} FROM entryItem WHERE id = ?`).get(id)
  if (!item) throw new Refusal(700, '该项目不存在')
  return item
}

function needOwnItem(call: Call): Item {
  const { id } = call.needUser()
  const item = needItem(call.db, call.form.number('id'))
  if (item.uid !== id) throw new Refusal(10000, '没有修改权限')
  return item
}

function itemRecord({ extJson, isMemberLimit, once: _once, ...item }: Item) {
  const pictures = JSON.parse(item.pics) as string[]
  const info = { ...item, pics: pictures.join(), pic: pictures[0] ?? '' }
  return {
    info: { ...info, isMemberLimit: isMemberLimit === 1 },
    extJson: JSON.parse(extJson) as unknown,
  }
}

const entryRecord = ({ extJson, once: _once, sender: _sender, ...entry }: Entry) => ({
  ...entry,
  extJson: JSON.parse(extJson) as unknown,
})

/** Form field of an item to its column. */
const itemFields = {
  title: 'title',
  descript: 'descript',
  content: 'content',
  dateBeginStr: 'dateBegin',
  dateEndStr: 'dateEnd',
}
const itemNumbers = ['categoryId', 'status', 'limitUserTotal']

/** The columns of an item that a call sends. */
function itemChange(form: Form): Record<string, string | number> {
  const change: Record<string, string | number> = {}
  for (const [field, column] of Object.entries(itemFields)) {
    if (form.has(field)) change[column] = form.text(field)
  }
  for (const field of itemNumbers) if (form.has(field)) change[field] = form.number(field)
  if (form.has('pics')) change.pics = picturesOf(form)
  if (form.has('isMemberLimit')) change.isMemberLimit = form.flag('isMemberLimit') ? 1 : 0
  return change
}

/** People hand their papers in to the site's own items: nobody puts one of theirs between those. */
function needOpenPlace(db: Db, user: User, categoryId: number): void {
  const official = sql(db, 'SELECT 1 FROM entryItem WHERE categoryId = ? AND uid IS NULL')
  if (official.get(categoryId) && !hasRight(db, user, 'articles')) {
    throw new Refusal(50000, '这里的内容只能由管理员填写')
  }
}

function publish(call: Call) {
  const { db, form } = call
  const user = call.needUser()
  if (form.number('categoryId')) needOpenPlace(db, user, form.number('categoryId'))
  checkWords(db, form.text('title'), form.text('descript'), form.text('content'))
  return db.transaction(() => {
    const once = form.text('once') || null
    const known = 'SELECT id FROM entryItem WHERE uid = ? AND once = ?'
    const id = form.number('id')
      ? needOwnItem(call).id
      : ((once && sql<number>(db, known).pluck().get(user.id, once)) ??
        insertRow(db, 'entryItem', { uid: user.id, once, createTime: localTime() }))
    updateRow(db, 'entryItem', id, itemChange(form))
    return ok({ id })
  })()
}

/** A whole school may answer at once behind one address; nobody buries the others' answers under theirs. */
const SHEETS = { atOnce: 200, every: 10_000 }

/** Applications and feedback are listed thousands at a time: all of them together must fit in one answer. */
const LONGEST_APPLICATION = 15_000
/** Of one address, until somebody has looked at them. */
const MOST_WAITING = 100

function needRoom(db: Db, item: number, sender: string, extJson: string): void {
  if (extJson.length > LONGEST_APPLICATION) {
    throw new Refusal(413, `内容过长，这里最多${LONGEST_APPLICATION}个字`)
  }
  const waiting = sql<number>(
    db,
    'SELECT count(*) FROM entry WHERE sender = ? AND yuyueId = ? AND status = 1',
  ).pluck()
  if (waiting.get(sender, item)! >= MOST_WAITING) {
    throw new Refusal(429, '提交太多，请等待处理后再试')
  }
}

function handIn({ db, form, user, address }: Call) {
  const item = needItem(db, form.number('yuyueId'))
  const isSurvey = item.categoryId === questionnaires
  const now = localTime()
  if (item.dateBegin && now < item.dateBegin) throw new Refusal(20101, '还没有开始')
  if (item.dateEnd && now > item.dateEnd) {
    throw new Refusal(20102, isSurvey ? '问卷已暂停收集' : '已经结束')
  }
  const extJson = form.record('extJsonStr') ?? '{}'
  needQuick(linesIn(JSON.parse(extJson)))
  keepPace(db, `sheet:${address}`, SHEETS)
  if (!isSurvey) needRoom(db, item.id, address, extJson)
  const once = form.text('once') || null
  const known = 'SELECT id FROM entry WHERE yuyueId = ? AND once = ?'
  const sent = once && sql<number>(db, known).pluck().get(item.id, once)
  if (sent) {
    // Answers whose arrival their author never heard of are as they are now. Whatever somebody decides on stays.
    if (isSurvey) updateRow(db, 'entry', sent, { extJson })
    return ok({ id: sent })
  }
  if (item.isMemberLimit && item.numberJoined >= item.limitUserTotal) {
    throw new Refusal(20103, '名额已满')
  }
  // Without a limit for all, it is one for each who is signed in.
  if (!item.isMemberLimit && item.limitUserTotal && user) {
    const own = sql<number>(db, 'SELECT count(*) FROM entry WHERE yuyueId = ? AND uid = ?').pluck()
    if (own.get(item.id, user.id)! >= item.limitUserTotal) {
      throw new Refusal(20104, '你已经提交过了')
    }
  }
  const entry = { yuyueId: item.id, uid: user?.id, remark: form.text('remark'), extJson, once }
  return ok({ id: insertRow(db, 'entry', { ...entry, sender: address, dateAdd: now }) })
}

/** Entries by the conditions given, newest first, so that a new one hides the refused one before. */
function listEntries(call: Call, conditions: Condition[], columns = '*') {
  const { where, values } = allOf(conditions)
  const list = { columns, from: `entry WHERE ${where}`, values, order: 'id DESC' }
  return listRows(call, list, entryRecord)
}

/** Longer ones, from before there was a limit, are read one by one: they would close the list for good. */
const inShort = `*, iif(length(extJson) > ${LONGEST_APPLICATION}, '{}', extJson) AS extJson`

/**
 * Coach bases see the entries addressed to them, and never applications to become a base. On their own
 * ones somebody else decides.
 */
function reviewed(call: Call): Condition[] {
  const user = needRight(call, 'applications')
  if (hasRight(call.db, user, 'bases')) return []
  return [
    ['remark = ?', String(user.id)],
    ['yuyueId <> ?', coachBases.itemId],
    ['uid IS NOT ?', user.id],
  ]
}

/** An entry that the caller of the administration may decide on. */
export function needEntry(call: Call, id = call.form.number('id')): Entry {
  const { where, values } = allOf([['id = ?', id], ...reviewed(call)])
  const entry = sql<Entry>(call.db, `SELECT * FROM entry WHERE ${where}`).get(...values)
  if (!entry) throw new Refusal(700, '该记录不存在')
  return entry
}

/** An entry is decided once; the same decision again finds it done. */
const decide = (status: number) => (call: Call) => {
  const entry = needEntry(call)
  if (entry.status === status) return ok()
  if (entry.status !== 1) throw new Refusal(10000, '该申请已经处理过')
  sql(call.db, 'UPDATE entry SET status = ? WHERE id = ?').run(status, entry.id)
  return ok()
}

/** Items and the entries handed in to them: questionnaires, applications, feedback. */
export const entryOperations: Operations = {
  '/yuyue/publish': publish,
  /** The site's own items, and the caller's: those of others are for who has their link. */
  '/yuyue/items'(call) {
    const { form, needUser, user } = call
    const isMine = form.flag('my')
    return listRows<Item>(
      call,
      {
        columns: itemColumns,
        from: `entryItem WHERE categoryId = ? AND (uid = ?${isMine ? '' : ' OR uid IS NULL'})`,
        values: [form.number('categoryId'), isMine ? needUser().id : (user?.id ?? 0)],
        order: form.text('orderBy') === 'addedUp' ? 'id' : 'id DESC',
      },
      (item) => itemRecord(item).info,
    )
  },
  '/yuyue/info'({ db, form }) {
    return ok(itemRecord(needItem(db, form.number('id'))))
  },
  '/yuyue/del'(call) {
    sql(call.db, 'DELETE FROM entryItem WHERE id = ?').run(needOwnItem(call).id)
    return ok()
  },

  '/yuyue/join': handIn,
  '/yuyue/join/list'(call) {
    const item = call.form.number('yuyueId')
    const own: Condition = ['uid = ?', call.needUser().id]
    return listEntries(call, item ? [own, ['yuyueId = ?', item]] : [own])
  },

  '/user/yuyueJoin/list'(call) {
    const conditions = reviewed(call)
    const { form } = call
    if (form.text('yuyueId')) conditions.push(['yuyueId = ?', form.number('yuyueId')])
    if (form.text('status')) conditions.push(['status = ?', form.number('status')])
    if (form.text('remark')) conditions.push(['remark = ?', form.text('remark')])
    if (form.text('dateAddBegin')) conditions.push(['dateAdd >= ?', form.text('dateAddBegin')])
    return listEntries(call, conditions, inShort)
  },
  '/user/yuyueJoin/info'(call) {
    const { extJson, ...info } = entryRecord(needEntry(call))
    return ok({ info, extJson })
  },
  '/user/yuyueJoin/servered': decide(2),
  '/user/yuyueJoin/cancel': decide(3),
  '/user/yuyueJoin/del'(call) {
    sql(call.db, 'DELETE FROM entry WHERE id = ?').run(needEntry(call).id)
    return ok()
  },
}
