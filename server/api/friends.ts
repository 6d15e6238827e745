import { publicUser, readUser, type UserRow } from '../access.ts'
import { keepPace } from '../attempts.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { checkWords } from '../moderation.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import { listRows, pageOf, readRows } from '../paging.ts'

/** People write to each other as fast as they like; nobody floods an inbox. */
const WRITING = { atOnce: 100, every: 2000 }
export const keepWritingPace = (db: Db, uid: number) => keepPace(db, `write:${uid}`, WRITING)

function needOther(call: Call): number {
  const uid = call.form.number('uid')
  if (!readUser(call.db, uid)) throw new Refusal(700, '用户不存在')
  return uid
}

const addFriend = (db: Db, uid: number, friendUid: number) =>
  sql(db, 'INSERT OR IGNORE INTO friend (uid, friendUid, dateAdd) VALUES (?, ?, ?)').run(
    uid,
    friendUid,
    localTime(),
  )

/** Each appears in the other's list, which is how a notice finds its reader. */
function befriend(db: Db, one: number, other: number): void {
  addFriend(db, one, other)
  addFriend(db, other, one)
}

const putMessage = (db: Db, owner: number, other: number, uidReceive: number, txt: string) =>
  insertRow(db, 'message', { owner, other, uidReceive, txt, dateAdd: localTime() })

export function sendMessage(db: Db, from: number, to: number, txt: string): void {
  db.transaction(() => {
    if (from !== to) befriend(db, from, to)
    putMessage(db, from, to, to, txt)
    if (from !== to) putMessage(db, to, from, to, txt)
  })()
}

/** As `sendMessage`, for a sender who may not learn whom it reaches: nothing of it stands on that side. */
export function sendUnknown(db: Db, from: number, to: number, txt: string): void {
  db.transaction(() => {
    addFriend(db, to, from)
    putMessage(db, to, from, to, txt)
  })()
}

function follow(db: Db, uid: number, followed: number): void {
  sql(db, 'INSERT OR IGNORE INTO follow (uid, followed, dateAdd) VALUES (?, ?, ?)').run(
    uid,
    followed,
    localTime(),
  )
}

/** The people at the other end of a list of pairs, newest first. */
function peopleList(call: Call, table: 'friend' | 'follow', me: string, them: string) {
  return listRows<UserRow & { since: string }>(
    call,
    {
      columns: `user.*, ${table}.dateAdd AS since`,
      from: `${table} JOIN user ON user.id = ${them} WHERE ${me} = ?`,
      values: [call.needUser().id],
      order: 'since DESC, user.id DESC',
    },
    (row) => ({ ...publicUser(row), uid: row.id, uids: row.id, dateAdd: row.since }),
  )
}

export const friendOperations: Operations = {
  '/user/friend/list': (call) => peopleList(call, 'friend', 'uid', 'friendUid'),
  '/user/friend/add'(call) {
    const { id } = call.needUser()
    const other = needOther(call)
    call.db.transaction(() => befriend(call.db, id, other))()
    return ok()
  },
  '/user/friend/delete'(call) {
    const { id } = call.needUser()
    // Only one's own list: the other may still have messages to read.
    sql(call.db, 'DELETE FROM friend WHERE uid = ? AND friendUid = ?').run(
      id,
      call.form.number('uid'),
    )
    return ok()
  },

  '/userIm/list'(call) {
    const { id } = call.needUser()
    const { limit, offset } = pageOf(call.form, 10000)
    const messages = sql(
      call.db,
      `SELECT id, CASE uidReceive WHEN owner THEN other ELSE owner END AS uidSend, uidReceive,
         txt, dateAdd FROM message WHERE owner = ? AND other = ? ORDER BY id LIMIT ? OFFSET ?`,
    )
    const result = readRows(messages, id, call.form.number('uid'), limit, offset)
    // An empty conversation is no refusal: the messages page tells the two apart.
    return ok({ result })
  },
  /** What others wrote to the user, whoever they are, newest first. */
  '/userIm/received'(call) {
    const { id } = call.needUser()
    return listRows(call, {
      columns: 'id, other AS uidSend, uidReceive, txt, dateAdd',
      from: 'message WHERE owner = ? AND uidReceive = owner AND dateAdd > ?',
      values: [id, call.form.text('dateAddAfter')],
      order: 'dateAdd DESC, id DESC',
    })
  },
  '/userIm/sendmessage'(call) {
    const { id } = call.needUser()
    const other = needOther(call)
    if (!call.form.text('content')) throw new Refusal(400, '消息内容为空')
    checkWords(call.db, call.form.text('content'))
    keepWritingPace(call.db, id)
    sendMessage(call.db, id, other, call.form.text('content'))
    return ok()
  },
  /** Takes away what others wrote to the user, up to the newest one they saw. */
  '/userIm/received/clear'(call) {
    const { id } = call.needUser()
    sql(call.db, 'DELETE FROM message WHERE owner = ? AND uidReceive = owner AND id <= ?').run(
      id,
      call.form.number('upTo'),
    )
    return ok()
  },
  '/userIm/empty'(call) {
    const { id } = call.needUser()
    sql(call.db, 'DELETE FROM message WHERE owner = ? AND other = ?').run(
      id,
      call.form.number('uid'),
    )
    return ok()
  },

  '/user/attention/check'(call) {
    const { id } = call.needUser()
    const follows = sql(call.db, 'SELECT 1 FROM follow WHERE uid = ? AND followed = ?').get(
      id,
      call.form.number('uid'),
    )
    return follows ? ok() : nothing('未关注')
  },
  '/user/attention/add'(call) {
    const { id } = call.needUser()
    const other = needOther(call)
    if (other === id) throw new Refusal(400, '不能关注自己')
    follow(call.db, id, other)
    return ok()
  },
  '/user/attention/remove'(call) {
    const { id } = call.needUser()
    sql(call.db, 'DELETE FROM follow WHERE uid = ? AND followed = ?').run(
      id,
      call.form.number('uid'),
    )
    return ok()
  },
  '/user/attention/attention-me': (call) => peopleList(call, 'follow', 'followed', 'uid'),
  '/user/attention/my-attention': (call) => peopleList(call, 'follow', 'uid', 'followed'),
}
