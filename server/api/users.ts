import { publicUser, readUser } from '../access.ts'
import { updateRow } from '../db.ts'
import { checkWords } from '../moderation.ts'
import { nothing, ok, Refusal, type Form, type Operations } from '../operation.ts'

/** An extension object as it is stored: its JSON text just as it came, so that its order stays. */
export function extensionText(form: Form, field: string): string | undefined {
  const value = form.json(field)
  if (value === undefined) return undefined
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new Refusal(400, `参数格式不正确：${field}`)
  }
  return form.text(field)
}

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
    const ext = extensionText(form, 'extJsonStr')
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
