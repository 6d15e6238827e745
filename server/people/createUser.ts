import { insertRow, localTime, type Db } from '../db.ts'
import { grantScore } from '../shop/money.ts'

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
  isSeller?: boolean
}

/** A new account with its starting points; gives its id. */
export function createUser(db: Db, user: NewUser, points = WELCOME_POINTS): number {
  return db.transaction(() => {
    const flags = { isAdmin: user.isAdmin ? 1 : 0, isSeller: user.isSeller ? 1 : 0 }
    const row = { ...user, ...flags, dateAdd: localTime() }
    const uid = insertRow(db, 'user', row)
    if (points > 0) grantScore(db, uid, points, '新用户赠送')
    return uid
  })()
}
