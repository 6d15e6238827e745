/*
 * Serves a set of named operations under one address, `/quickApi/:name`. A request first passes a
 * size limit that depends on the name, then its fields and access token are gathered into a
 * `QuickCall`, which the operation of that name works on. Operations call `needUser` themselves
 * when they need a signed-in user and throw a `Refusal` for whatever they don't accept. The route
 * turns that refusal into an ordinary answer with the code inside `result`. Signing in comes
 * first: `quickLoginUser` trades a login for the access token that `needUser` looks for.
 */
import type { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { agentKeyAdmins } from '../../src/settings/settings.ts'
import { disk, inTurn } from '../bounds/limits.ts'
import { addressOf } from '../bounds/origin.ts'
import { readRows } from '../bounds/paging.ts'
import { insertRow, localTime, sql, updateRow, type Db, type Server } from '../db.ts'
import { Refusal, type User } from '../operation.ts'
import { issueToken, readUser, userOfToken } from '../people/access.ts'
import { seal } from '../people/seal.ts'
import { changePurse } from '../shop/money.ts'
import { fieldsOf, type Fields } from './fields.ts'

interface QuickCall {
  db: Db
  dataDir: string
  fields: Fields
  /** The access token that came in the header. */
  access: string
  /** Whose it is; refuses (401) without one. */
  needUser(): User
}

interface QuickRecord {
  id: number
  uid: number
  content: string
}

/**
 * Anything but a string or a number, a missing field included, becomes an empty text, so the
 * columns get text in every case.
 */
const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/**
 * With an id it replaces the whole content of that record, without one it adds a record. Type,
 * reference and domain are set at the start and an update leaves them alone.
 */
function setJson({ db, fields, needUser }: QuickCall) {
  const user = needUser()
  // `typeof null` is 'object' as well, hence the second test. Arrays pass.
  if (typeof fields.content !== 'object' || !fields.content)
    throw new Refusal(400, '内容格式不正确')
  const content = JSON.stringify(fields.content)
  if (fields.id) {
    const id = Number(fields.id)
    const record = sql<QuickRecord>(db, 'SELECT * FROM quickJson WHERE id = ?').get(id)
    if (!record) throw new Refusal(404, '记录不存在')
    if (record.uid !== user.id && !user.isAdmin) throw new Refusal(403, '没有修改权限')
    sql(db, 'UPDATE quickJson SET content = ? WHERE id = ?').run(content, id)
    return { code: 0, data: { id } }
  }
  const [type, refId, domain] = [fields.type, fields.ref_id, fields.domain].map(textOf)
  // Administrators read these of all users: nobody else may write what they take for theirs.
  if (type === 'groupTagPaymentRecords' && !user.isAdmin) throw new Refusal(403, '没有修改权限')
  const id = insertRow(db, 'quickJson', { uid: user.id, type, refId, domain, content })
  return { code: 0, data: { id } }
}

/**
 * Finds records by exact type, reference and domain; a field left out is compared as an empty
 * text, just as `setJson` stores it.
 */
function listJson({ db, fields, needUser }: QuickCall) {
  const user = needUser()
  const [type, refId, domain] = [fields.type, fields.ref_id, fields.domain].map(textOf)
  const found = sql<QuickRecord>(
    db,
    `SELECT id, uid, content FROM quickJson WHERE type = ? AND refId = ? AND domain = ?
       AND (uid = ? OR ?) ORDER BY id`,
  )
  // The last value switches the filter on the owner: 1 makes `uid = ? OR ?` true for each row, so
  // administrators see the records of all users.
  const records = readRows(found, type, refId, domain, user.id, user.isAdmin ? 1 : 0)
  if (!records.length) throw new Refusal(404, '暂无数据')
  const data = records.map(({ id, content }) => ({ id, content: JSON.parse(content) as unknown }))
  return { code: 0, data }
}

/** Users take points from themselves; only an administrator gives some or changes another's. */
function adjustScore({ db, fields, needUser }: QuickCall) {
  const user = needUser()
  const [uid, score] = [Number(fields.uid), Number(fields.score)]
  // Refuses 0, fractions, and missing or unreadable numbers, which become NaN.
  if (!Number.isSafeInteger(score) || !score) throw new Refusal(400, '积分数量不正确')
  // A user with id 5 may send uid 5 and score -3, but neither uid 5 with 3 nor uid 6 with -3.
  if (!user.isAdmin && (uid !== user.id || score > 0)) throw new Refusal(403, '没有权限')
  if (!readUser(db, uid)) throw new Refusal(404, '用户不存在')
  changePurse(db, uid, { kind: 'adjust', score, remark: textOf(fields.remark) })
  return { code: 0 }
}

/** Writes a row of the agents' tables: 0 is a new one. Administrators only. */
function setAgentRow({ db, fields, needUser }: QuickCall, table: string, row: Fields) {
  if (!needUser().isAdmin) throw new Refusal(403, '没有权限')
  // A missing id or null must not turn into 0, since `Number(null)` is 0 and would add a row.
  const id = Number(fields.id ?? Number.NaN)
  if (!Number.isSafeInteger(id) || id < 0) throw new Refusal(400, 'ID格式不正确')
  const values = { ...row, dateUpdate: localTime() }
  if (!id) return { code: 0, data: { id: insertRow(db, table, values) } }
  // The table's name becomes part of the SQL itself, so callers must pass a constant and no text
  // from a request.
  if (!sql(db, `SELECT 1 FROM ${table} WHERE id = ?`).get(id)) throw new Refusal(404, '记录不存在')
  updateRow(db, table, id, values)
  return { code: 0, data: { id } }
}

const operations: Record<string, (call: QuickCall) => object> = {
  quickLoginUser({ db, fields }) {
    const from = textOf(fields.token)
    const user = userOfToken(db, from)
    // The token decides who signs in; the uid sent along only has to agree with it, as a number or
    // as digits.
    if (!user || user.id !== Number(fields.uid)) throw new Refusal(401, '登录已失效')
    return { code: 0, data: { token: issueToken(db, user.id, { kind: 'second', from }) } }
  },
  /** Both back ends share their accounts here, so whoever is registered there is known. */
  quickRegisterUser({ db, fields }) {
    if (!readUser(db, Number(fields.uid))) throw new Refusal(404, '用户不存在')
    return { code: 0 }
  },
  // The token lasts an hour and lies in `token` beside `code`, not in `data` as with the other
  // operations.
  quickCozeToken({ db, access: from, needUser }) {
    const token = issueToken(db, needUser().id, { seconds: 3600, kind: 'agent', from })
    return { code: 0, token: { access_token: token } }
  },
  quickSetCozeConfig(call) {
    const { fields, dataDir, needUser } = call
    // The list holds ids as text, hence the template string. `setAgentRow` asks for an
    // administrator as well, so both must hold.
    if (!agentKeyAdmins.includes(`${needUser().id}`)) throw new Refusal(403, '没有权限')
    const [phone, realname, appId, keyId] = [
      fields.phone,
      fields.realname,
      fields.appId,
      fields.keyid,
    ].map(textOf)
    const privateKey = seal(dataDir, textOf(fields.privateKey))
    // The uid is that of whoever writes, so changing a key also puts their id on it.
    const row = { uid: needUser().id, phone, realname, appId, keyId, privateKey }
    return setAgentRow(call, 'agentKey', row)
  },
  quickSetCozeConfigBotItem(call) {
    const [botId, keyId, name] = [call.fields.bot_id, call.fields.key_id, call.fields.bot_name].map(
      textOf,
    )
    if (!/^\d*$/.test(botId!)) throw new Refusal(400, 'bot_id必须是数字')
    return setAgentRow(call, 'agentBot', { botId, keyId, name })
  },
  hostedAdjustUserScore: adjustScore,
  quickSetJson: setJson,
  quickGetJsonList: listJson,
}

/** The makers' second back end: JSON in and out, the access token in the header. */
export function mountSecondBackend(app: Hono, { db, dataDir }: Server): void {
  const atMost = (maxSize: number) =>
    bodyLimit({ maxSize, onError: (c) => c.json({ code: 413, msg: '内容过大' }) })
  const [short, long] = [atMost(20_000), atMost(1024 * 1024)]
  // Before anybody has signed in, there is little to say.
  app.post('/quickApi/:name', (c, next) =>
    (c.req.param('name') === 'quickSetJson' ? long : short)(c, next),
  )
  // Runs after the size check on the same path, which hands over with `next`; registered before
  // it, this handler would answer without any check.
  app.post('/quickApi/:name', async (c) => {
    const name = c.req.param('name')
    // Has to come before `operations[name]!` below, which takes for granted that the name is
    // there.
    if (!Object.hasOwn(operations, name)) return c.json({ code: 404, msg: '没有这个操作' })
    const fields = await fieldsOf(c)
    const address = addressOf(c)
    const access = c.req.header('x-access-token') ?? ''
    // Looked up only when an operation asks, so that signing in works without an access token.
    const needUser = () => {
      const user = userOfToken(db, access, 'second')
      if (!user) throw new Refusal(401, '登录已失效')
      return user
    }
    try {
      const run = () => operations[name]!({ db, dataDir, fields, access, needUser })
      // Without `await`, a rejected promise would leave the function past the `catch`, and
      // refusals would not become answers.
      return await inTurn(address, () =>
        c.json({ code: 0, result: disk.counting(db, address, run) }),
      )
    } catch (error) {
      // A refusal keeps HTTP status 200 and the outer code 0; the reason stands in `result`. Other
      // errors go on to the app.
      if (!(error instanceof Refusal)) throw error
      return c.json({ code: 0, result: { code: error.code, msg: error.message } })
    }
  })
}
