import { publicUser, readUser } from '../access.ts'
import { updateRow } from '../db.ts'
import { checkWords } from '../moderation.ts'
import { nothing, ok, type Operations } from '../operation.ts'

export const userOperations: Operations = {
  '/user/detail'(call) {
    const row = readUser(call.db, call.needUser().id)!
    return ok({
      base: {
        ...publicUser(row),
        mobile: row.mobile ?? '',
        email: row.email ?? '',
        province: row.province,
        dateAdd: row.dateAdd,
      },
      ext: JSON.parse(row.ext) as unknown,
    })
  },
  '/user/modify'(call) {
    const { id } = call.needUser()
    const { db, form } = call
    const ext = form.record('extJsonStr')
    // The field `city` holds the introduction that others read.
    checkWords(db, form.text('nick'), form.text('city'))
    const profile = form.texts(['nick', 'avatarUrl', 'province', 'city'])
    updateRow(db, 'user', id, { ...profile, ...(ext !== undefined && { ext }) })
    return ok()
  },
  '/user/anonymous/info'({ db, form }) {
    const row = readUser(db, form.number('id'))
    return row ? ok({ userInfo: publicUser(row) }) : nothing('用户不存在')
  },
}
