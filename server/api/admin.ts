/*
 * Serves the administration: its login, the users, the staff of coach bases, and the lists of
 * organisations and payments. Login trades a user's token for one of kind admin, and the other
 * operations begin with needRight for the one right they need. Only then do they read the form, so
 * a caller without the right learns nothing about the data. Lists go through listRows, which takes
 * SQL fragments written here and, for payments, bound values.
 */
import { coachBases } from '../../src/settings/deployment.ts'
import { listRows } from '../bounds/paging.ts'
import { localTime, sql, updateRow } from '../db.ts'
import { nothing, ok, Refusal, type Operations } from '../operation.ts'
import { hashPassword, issueToken, readUser } from '../people/access.ts'
import { createUser } from '../people/createUser.ts'
import { needRight, rightsOf } from '../people/roles.ts'
import { isMobile, needPassword } from './accounts.ts'

/**
 * The query also selects nick and mobile, which aren't declared here; they reach the answer
 * through the rest of the row.
 */
interface PaymentRow {
  number: number
  uid: number
  cents: number
  name: string
  orderId: number | null
  status: number
  dateAdd: string
}

const HALF_DAY = 12 * 3600

/** The administration of people; what belongs to orders or content stands with its own family. */
export const adminOperations: Operations = {
  '/login/token'(call) {
    const user = call.needUser()
    const rights = rightsOf(call.db, user)
    if (!rights.length) throw new Refusal(10000, '没有管理权限')
    const use = { seconds: HALF_DAY, kind: 'admin', from: call.form.text('token') } as const
    return ok({ token: issueToken(call.db, user.id, use), uid: user.id, rights })
  },
  async '/user/apiExtUser/addNewUser'(call) {
    needRight(call, 'people')
    const { db, form } = call
    const mobile = form.text('mobile').trim()
    if (!isMobile(mobile)) throw new Refusal(400, '手机号码格式不正确')
    // Hashing is awaited before the number is looked up. From the lookup to createUser nothing is
    // awaited, so two calls with the same number can't both find it free within one process.
    const password = await hashPassword(needPassword(form))
    if (sql(db, 'SELECT 1 FROM user WHERE mobile = ?').get(mobile)) {
      throw new Refusal(10000, '该手机号已注册')
    }
    const user = { mobile, password, nick: form.text('nick'), remark: form.text('remark') }
    return ok({ id: createUser(db, user) })
  },
  '/user/apiExtUser/modify'(call) {
    needRight(call, 'people')
    const { db, form } = call
    const id = form.number('id')
    if (!readUser(db, id)) return nothing('用户不存在')
    // A field that wasn't sent makes this false, and spreading false adds no column, so the stored
    // value stays. A grade of 2.7 is cut to 2.
    const grade = form.has('grade') && { grade: Math.trunc(form.number('grade', 1)) }
    const isSeller = form.has('isSeller') && { isSeller: form.flag('isSeller') ? 1 : 0 }
    updateRow(db, 'user', id, { ...form.texts(['nick', 'remark']), ...grade, ...isSeller })
    return ok()
  },
  /** Who uses the administration as a coach base. Its login is the app's own. */
  '/user/admin/list'(call) {
    needRight(call, 'bases')
    return listRows(call, { from: 'staff', order: 'dateAdd, uid' })
  },
  '/user/admin/save'(call) {
    needRight(call, 'bases')
    const { db, form } = call
    const uid = form.number('uid')
    if (!readUser(db, uid)) return nothing('用户不存在')
    // One role can be given here, that of the coach bases; anything else, including the flag for a
    // super administrator, is refused before a row is written.
    if (form.flag('isSuperAdmin') || form.number('roleIds') !== coachBases.roleId) {
      throw new Refusal(10000, '没有这个角色')
    }
    // Once for each person, however often their approval is sent.
    sql(
      db,
      `INSERT INTO staff (uid, roleId, username, realname, dateAdd) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET username = excluded.username, realname = excluded.realname`,
    ).run(uid, coachBases.roleId, form.text('username'), form.text('realname'), localTime())
    // A repeated call ends here too: it renews username and realname but leaves the first roleId
    // and dateAdd.
    return ok({ uid })
  },
  '/hostedUser/userBase/info'(call) {
    needRight(call, 'people')
    const row = readUser(call.db, call.form.number('id'))
    if (!row) return nothing('用户不存在')
    return ok({ userBase: { id: row.id, nick: row.nick, mobile: row.mobile ?? '' } })
  },
  '/user/organizeInfo/list'(call) {
    needRight(call, 'organisations')
    const columns = `organisation.*, ifnull(nick, '') AS adminNick, ifnull(mobile, '') AS adminMobile,
      (SELECT COUNT(*) FROM member WHERE organizeId = organisation.id) AS members`
    // The left join keeps organisations whose adminUid matches no user; ifnull then turns their
    // missing nick and mobile into empty texts.
    const from = 'organisation LEFT JOIN user ON user.id = adminUid'
    const answer = listRows(call, { columns, from, order: 'organisation.id' })
    const data = answer.data as { totalRow: number } | null
    // The count is given a second time as total. An answer without data is passed on as it came.
    return data ? ok({ ...data, total: data.totalRow }) : answer
  },
  '/user/apiExtUserPay/list'(call) {
    needRight(call, 'payments')
    // An end of 2024-07-08 becomes "2024-07-08~", which sorts after "2024-07-08 23:59:59" and
    // before the next day. Without an end the bound is "9999~", and an empty begin sorts before
    // every date.
    const { form } = call
    // Amounts are stored in cents, so 1250 goes out as 12.5. A payment without an order gets an
    // empty nextAction, the others a JSON text that holds the order's id.
    return listRows<PaymentRow>(
      call,
      {
        columns: `payment.rowid AS number, uid, cents, name, orderId, status, payment.dateAdd, nick,
          ifnull(mobile, '') AS mobile`,
        from: 'payment JOIN user ON user.id = uid WHERE payment.dateAdd >= ? AND payment.dateAdd < ?',
        // Both days are included, and no time of a day comes after "~".
        values: [form.text('dateAddBegin'), `${form.text('dateAddEnd') || '9999'}~`],
        order: 'payment.dateAdd DESC, payment.rowid',
      },
      ({ number, cents, name, orderId, ...row }) => ({
        ...row,
        id: number,
        money: cents / 100,
        payName: name,
        nextAction: orderId === null ? '' : JSON.stringify({ type: 0, id: orderId }),
      }),
    )
  },
}
