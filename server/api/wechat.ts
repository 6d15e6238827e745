/*
 * Signs people in through a simulated WeChat and binds its users to accounts. A code is traded for
 * an openid, and the openid leads to an account; `login` creates one if there is none,
 * `bindOpenid` uses the one signed in.
 */
import { keepPace } from '../bounds/attempts.ts'
import { sql, type Db } from '../db.ts'
import { ok, Refusal, type Call, type Operations } from '../operation.ts'
import { createUser } from '../people/createUser.ts'
import { signedIn } from './accounts.ts'

/** Who a code of the simulated WeChat stands for; each code is good once. */
export function takeOpenid(db: Db, code: string): string {
  // Reading and deleting are one statement, so two requests with the same code can't both get the
  // openid.
  const openid = sql<string>(
    db,
    'DELETE FROM wechatCode WHERE code = ? AND expires > ? RETURNING openid',
  )
    .pluck()
    .get(code, Date.now())
  if (!openid) throw new Refusal(400, '微信授权已失效，请重新授权')
  return openid
}

export const accountOf = (db: Db, openid: string) =>
  sql<number>(db, 'SELECT uid FROM wechat WHERE openid = ?').pluck().get(openid)

/**
 * A row that is already there stays as it is, without an error, so callers must look up who has
 * the openid.
 */
const bind = (db: Db, openid: string, uid: number) =>
  sql(db, 'INSERT OR IGNORE INTO wechat (openid, uid) VALUES (?, ?)').run(openid, uid)

/** As many as an address gets codes for: each newcomer has some points to begin with. */
const NEWCOMERS = { atOnce: 50, every: 120_000 }

function login(call: Call) {
  const { db, form, address } = call
  const ext = form.record('postJsonString') ?? '{}'
  // Whatever is thrown in here also undoes the deletion of the code, which can then be tried
  // again.
  const uid = db.transaction(() => {
    const openid = takeOpenid(db, form.text('code'))
    const known = accountOf(db, openid)
    if (known) return known
    keepPace(db, `newcomer:${address}`, NEWCOMERS)
    const created = createUser(db, { ext })
    bind(db, openid, created)
    return created
  })()
  return signedIn(call, uid)
}

function bindOpenid(call: Call) {
  const { id } = call.needUser()
  const { db, form } = call
  const openid = takeOpenid(db, form.text('code'))
  bind(db, openid, id)
  // Read back after the insert, which may have been ignored. Binding the same account twice
  // passes.
  if (accountOf(db, openid) !== id) throw new Refusal(10000, '该微信已绑定其他帐号')
  return ok()
}

export const wechatOperations: Operations = {
  '/user/wxsns/authorization': login,
  '/user/wxmp/auth': login,
  '/user/wxsns/bindOpenid': bindOpenid,
  '/user/wxsns/bindOpenid/v2': bindOpenid,
  '/user/wxmp/bindOpenid': bindOpenid,
}
