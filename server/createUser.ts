import { localTime, sql, type Db } from './db.ts'
import { grantScore } from './money.ts'

/** What a newcomer gets to try the paid answers with. */
const WELCOME_POINTS = 50

export interface NewUser {
  mobile?: string | null
  email?: string | null
  /** As `hashPassword` gives it; without one the user signs in by code or WeChat only. */
  password?: string
  nick?: string
  avatarUrl?: string
  city?: string
  /** The extension object as JSON text. */
  ext?: string
  referrer?: number
  remark?: string
  isAdmin?: boolean
}

/** A new account with its starting points; gives its id. */
export function createUser(db: Db, user: NewUser, points = WELCOME_POINTS): number {
  return db.transaction(() => {
    const { lastInsertRowid } = sql(
      db,
      `INSERT INTO user
         (mobile, email, password, nick, avatarUrl, city, ext, referrer, remark, isAdmin, dateAdd)
         VALUES (@mobile, @email, @password, @nick, @avatarUrl, @city, @ext, @referrer, @remark,
         @isAdmin, @dateAdd)`,
    ).run({
      mobile: user.mobile ?? null,
      email: user.email ?? null,
      password: user.password ?? '',
      nick: user.nick ?? '',
      avatarUrl: user.avatarUrl ?? '',
      city: user.city ?? '',
      ext: user.ext ?? '{}',
      referrer: user.referrer ?? 0,
      remark: user.remark ?? '',
      isAdmin: user.isAdmin ? 1 : 0,
      dateAdd: localTime(),
    })
    const uid = Number(lastInsertRowid)
    if (points > 0) grantScore(db, uid, points, '新用户赠送')
    return uid
  })()
}
