import { checkListed } from '../articles/moderation.ts'
import { keepPace } from '../bounds/attempts.ts'
import { listRows, readRows } from '../bounds/paging.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import { publicColumns, publicUser, readUser, type PublicRow } from '../people/access.ts'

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

/** Each appears in the other's list, by which their messages are found. */
function befriend(db: Db, one: number, other: number): void {
  addFriend(db, one, other)
  addFriend(db, other, one)
}

const putMessage = (db: Db, owner: number, other: number, uidReceive: number, txt: string) =>
  insertRow(db, 'message', { owner, other, uidReceive, txt, dateAdd: localTime() })

export function sendMessage(db: Db, from: number, to: number, txt: string): void {
  db.transaction(() => {
    befriend(db, from, to)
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
function followList(call: Call, me: 'uid' | 'followed', them: 'uid' | 'followed') {
  return listRows<PublicRow & { since: string }>(
    call,
    {
      columns: `${publicColumns}, follow.dateAdd AS since`,
      from: `follow JOIN user ON user.id = ${them} WHERE ${me} = ?`,
      values: [call.needUser().id],
      order: 'since DESC, user.id DESC',
    },
    (row) => ({ ...publicUser(row), uid: row.id, uids: row.id, dateAdd: row.since }),
  )
}

/** More than anybody reads of what one person wrote: messages, and characters of them all. */
const LONGEST_TALK = 1000
const MOST_WORDS = 500_000

/** What stays of somebody's messages when their account goes: it lies on the reader's own side. */
export function keepMessages(db: Db, from: number): void {
  sql(
    db,
    `UPDATE message SET other = owner
     WHERE other = ? AND owner IN (SELECT uid FROM friend WHERE friendUid = ?)`,
  ).run(from, from)
  sql(
    db,
    `INSERT OR IGNORE INTO friend (uid, friendUid, dateAdd)
     SELECT uid, uid, dateAdd FROM friend WHERE friendUid = ?`,
  ).run(from)
}

export const friendOperations: Operations = {
  /** Whoever wrote last comes first, with the time of it. */
  '/user/friend/list': (call) =>
    listRows(call, {
      columns: `friendUid AS uids, (SELECT max(dateAdd) FROM message
        WHERE owner = uid AND other = friendUid AND uidReceive = owner) AS lastWrote`,
      from: 'friend WHERE uid = ?',
      values: [call.needUser().id],
      order: 'lastWrote DESC, uids DESC',
    }),
  '/user/friend/add'(call) {
    const { id } = call.needUser()
    const other = needOther(call)
    call.db.transaction(() => befriend(call.db, id, other))()
    return ok()
  },
  '/user/friend/delete'(call) {
    const { id } = call.needUser()
    // Only from one's own list: the other may still have messages to read. Whoever wrote meanwhile stays.
    sql(
      call.db,
      `DELETE FROM friend WHERE uid = ? AND friendUid = ?
       AND NOT EXISTS (SELECT 1 FROM message WHERE owner = uid AND other = friendUid)`,
    ).run(id, call.form.number('uid'))
    return ok()
  },

  /** The newest messages exchanged with somebody, in the order they came. */
  '/userIm/list'(call) {
    const { id } = call.needUser()
    const messages = sql(
      call.db,
      `SELECT id, uidSend, uidReceive, txt, dateAdd FROM (
         SELECT id, CASE uidReceive WHEN owner THEN other ELSE owner END AS uidSend, uidReceive,
           txt, dateAdd, sum(length(txt)) OVER (ORDER BY id DESC) AS words
         FROM message WHERE owner = ? AND other = ? ORDER BY id DESC LIMIT ${LONGEST_TALK}
       ) WHERE words <= ${MOST_WORDS} ORDER BY id`,
    )
    // An empty conversation is no refusal: the messages page tells the two apart.
    return ok({ result: readRows(messages, id, call.form.number('uid')) })
  },
  '/userIm/sendmessage'(call) {
    const { id } = call.needUser()
    const other = needOther(call)
    if (!call.form.text('content')) throw new Refusal(400, '消息内容为空')
    checkListed(call.db, call.form.text('content'))
    keepWritingPace(call.db, id)
    sendMessage(call.db, id, other, call.form.text('content'))
    return ok()
  },
  /** `upTo` spares what came after the newest message that the user saw. */
  '/userIm/empty'(call) {
    const { id } = call.needUser()
    sql(call.db, 'DELETE FROM message WHERE owner = ? AND other = ? AND id <= ?').run(
      id,
      call.form.number('uid'),
      call.form.number('upTo', Number.MAX_SAFE_INTEGER),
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
  '/user/attention/attention-me': (call) => followList(call, 'followed', 'uid'),
  '/user/attention/my-attention': (call) => followList(call, 'uid', 'followed'),
}
