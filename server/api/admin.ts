import { hashPassword, issueToken, needSiteAdmin, readUser } from '../access.ts'
import { createUser } from '../createUser.ts'
import { nothing, ok, Refusal, type Operations } from '../operation.ts'
import { listAnswer, pageOf } from '../paging.ts'
import { isMobile } from './accounts.ts'

const HALF_DAY = 12 * 3600

/** The administration of people; what belongs to orders or content stands with its own family. */
export const adminOperations: Operations = {
  '/login/token'(call) {
    const user = call.needUser()
    if (!user.isAdmin) throw new Refusal(10000, '没有管理权限')
    return ok({ token: issueToken(call.db, user.id, HALF_DAY, 'admin'), uid: user.id })
  },
  async '/user/apiExtUser/addNewUser'(call) {
    needSiteAdmin(call)
    const { db, form } = call
    const mobile = form.text('mobile').trim()
    if (!isMobile(mobile)) throw new Refusal(400, '手机号码格式不正确')
    if (!form.text('pwd')) throw new Refusal(400, '请输入密码')
    const password = await hashPassword(form.text('pwd'))
    if (db.prepare('SELECT 1 FROM user WHERE mobile = ?').get(mobile)) {
      throw new Refusal(10000, '该手机号已注册')
    }
    const user = { mobile, password, nick: form.text('nick'), remark: form.text('remark') }
    return ok({ id: createUser(db, user) })
  },
  '/user/apiExtUser/modify'(call) {
    needSiteAdmin(call)
    const { db, form } = call
    const id = form.number('id')
    if (!readUser(db, id)) return nothing('用户不存在')
    db.transaction(() => {
      for (const field of ['nick', 'remark'].filter((field) => form.has(field))) {
        db.prepare(`UPDATE user SET ${field} = ? WHERE id = ?`).run(form.text(field), id)
      }
      if (form.has('grade')) {
        const grade = Math.trunc(form.number('grade', 1))
        db.prepare('UPDATE user SET grade = ? WHERE id = ?').run(grade, id)
      }
    })()
    return ok()
  },
  '/hostedUser/userBase/info'(call) {
    needSiteAdmin(call)
    const row = readUser(call.db, call.form.number('id'))
    if (!row) return nothing('用户不存在')
    return ok({ userBase: { id: row.id, nick: row.nick, mobile: row.mobile ?? '' } })
  },
  '/user/organizeInfo/list'(call) {
    needSiteAdmin(call)
    const { limit, offset } = pageOf(call.form)
    const total = call.db.prepare('SELECT COUNT(*) FROM organisation').pluck().get() as number
    const result = call.db
      .prepare(
        `SELECT organisation.*, (SELECT COUNT(*) FROM member WHERE organizeId = organisation.id)
         AS members FROM organisation ORDER BY id LIMIT ? OFFSET ?`,
      )
      .all(limit, offset)
    const answer = listAnswer(result, total, limit)
    return answer.code === 0 ? ok({ ...(answer.data as object), total }) : answer
  },
}
