import type {
  ExtJson,
  ProfileForm,
  UserBase,
  UserDetail,
} from '../../src/backend/operations/index.ts'
import { defaultAvatar, defaultNick } from '../../src/settings/settings.ts'
import { checkWords } from '../articles/moderation.ts'
import { needOurs } from '../articles/ownPictures.ts'
import { sql, updateRow, type Db } from '../db.ts'
import { nothing, ok, refuse, type Call, type Operations } from '../operation.ts'
import {
  profileFields,
  publicUser,
  readUser,
  type ProfileRow,
  type UserRow,
} from '../people/access.ts'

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

/**
 * Articles hold their author's name and face. Whoever takes another one wants it under all of them, and so does
 * who takes a first one: until then the app signs for them.
 */
function signAnew(db: Db, was: UserRow, profile: Partial<ProfileRow>) {
  const now = { ...was, ...profile }
  const signed = [
    ['author', was.nick || defaultNick, now.nick || defaultNick],
    ['pic', was.avatarUrl || defaultAvatar, now.avatarUrl || defaultAvatar],
    ['income', was.avatarUrl || defaultAvatar, now.avatarUrl || defaultAvatar],
  ] as const
  for (const [column, old, current] of signed) {
    if (current === old) continue
    const rename = `UPDATE article SET ${column} = ? WHERE uid = ? AND ${column} = ?`
    sql(db, rename).run(current, was.id, old)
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
      signAnew(db, stored, profile)
      return ok()
    })()
  },
  '/user/anonymous/info'({ db, form }) {
    const row = readUser(db, form.number('id'))
    return row ? ok({ userInfo: publicUser(row) }) : nothing('用户不存在')
  },
}
