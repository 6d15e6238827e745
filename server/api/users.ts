import type {
  ExtJson,
  ProfileForm,
  UserBase,
  UserDetail,
} from '../../src/backend/operations/index.ts'
import { profileFields, publicUser, readUser, type ProfileRow, type UserRow } from '../access.ts'
import { updateRow } from '../db.ts'
import { checkWords } from '../moderation.ts'
import { nothing, ok, refuse, type Call, type Operations } from '../operation.ts'
import { needOurs } from '../ownPictures.ts'

/** What the user gets of their own account. */
function account(row: UserRow) {
  const profile = Object.fromEntries(profileFields.map((name) => [name, row[name]])) as ProfileRow
  const base: Required<UserBase> = { ...publicUser(row), ...profile, mobile: row.mobile ?? '' }
  return {
    base: { ...base, email: row.email ?? '', dateAdd: row.dateAdd },
    ext: JSON.parse(row.ext) as ExtJson,
    extRevision: row.extRevision,
  }
}

export const userOperations: Operations = {
  '/user/detail': (call) => ok<UserDetail>(account(readUser(call.db, call.needUser().id)!)),

  /** A write of the settings may name the revision they grew from; a stale one gets the newest. */
  '/user/modify'(call: Call<keyof ProfileForm>) {
    const { id } = call.needUser()
    const { db, form } = call
    const ext = form.record('extJsonStr')
    // The field `city` holds the introduction that others read.
    checkWords(db, form.text('nick'), form.text('city'))
    const profile = form.texts(profileFields)
    return db.transaction(() => {
      const stored = readUser(db, id)!
      const { extRevision } = stored
      needOurs([profile.avatarUrl], [stored.avatarUrl])
      if (form.text('extRevision') && form.number('extRevision') !== extRevision) {
        return refuse(30000, '其他设备已修改', account(stored))
      }
      const settings = ext !== undefined && { ext, extRevision: extRevision + 1 }
      updateRow(db, 'user', id, { ...profile, ...settings })
      return ok()
    })()
  },
  '/user/anonymous/info'({ db, form }) {
    const row = readUser(db, form.number('id'))
    return row ? ok({ userInfo: publicUser(row) }) : nothing('用户不存在')
  },
}
