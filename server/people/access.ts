import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import type { PublicUser } from '../../src/backend/operations/index.ts'
import { localTime, sql, type Db } from '../db.ts'
import { Refusal, type User } from '../operation.ts'

/** Tokens are stored as their hash, so a copy of the database signs nobody in. */
export const hashToken = (token: string) => createHash('sha256').update(token).digest('hex')

/** What a token opens: the app's operations, the administration, the second back end, the agents, video uploads. */
export type TokenKind = 'login' | 'admin' | 'second' | 'agent' | 'video'

export function userOfToken(db: Db, token: string, kind: TokenKind = 'login'): User | null {
  if (!token) return null
  const row = sql<{ id: number; isAdmin: number }>(
    db,
    `SELECT user.id, user.isAdmin FROM token JOIN user ON user.id = token.uid
       WHERE token.hash = ? AND token.kind = ? AND token.expires > ?`,
  ).get(hashToken(token), kind, localTime())
  return row ? { id: row.id, isAdmin: row.isAdmin === 1 } : null
}

const DAY = 24 * 3600
const LONGEST = 3650 * DAY

interface TokenUse {
  /** It lives for 30 days unless other seconds are asked for. */
  seconds?: number
  kind?: TokenKind
  /** The token that this one is made from: it ends with it. */
  from?: string
}

/** A new token of the user. */
export function issueToken(db: Db, uid: number, use: TokenUse = {}): string {
  const { seconds = 0, kind = 'login', from } = use
  const token = randomBytes(24).toString('hex')
  // Ends are stored in whole seconds: one more keeps a token of one second usable.
  const life = seconds > 0 ? Math.min(seconds + 1, LONGEST) : 30 * DAY
  sql(db, 'DELETE FROM token WHERE uid = ? AND expires <= ?').run(uid, localTime())
  sql(db, 'INSERT INTO token (hash, uid, kind, expires, madeFrom) VALUES (?, ?, ?, ?, ?)').run(
    hashToken(token),
    uid,
    kind,
    localTime(new Date(Date.now() + life * 1000)),
    from ? hashToken(from) : null,
  )
  return token
}

const derive = promisify<string, Buffer, number, Buffer>(scrypt)

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${(await derive(password, salt, 32)).toString('hex')}`
}

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':')
  // Without a stored password the same work is done, so the time taken tells nothing.
  const derived = await derive(password, Buffer.from(salt, 'hex'), 32)
  const expected = Buffer.from(hash, 'hex')
  return expected.length === derived.length && timingSafeEqual(expected, derived)
}

/** Whether the account of this number or mail address has signed in from there before. */
export const isKnownAddress = (db: Db, name: string, address: string) =>
  !!sql(
    db,
    `SELECT 1 FROM knownAddress WHERE address = ?
       AND uid IN (SELECT id FROM user WHERE mobile = ? UNION SELECT id FROM user WHERE email = ?)`,
  ).get(address, name, name)

/** What people say of themselves: the app's `Profile`. A new field stands there and here. */
export const profileFields = ['nick', 'avatarUrl', 'province', 'city'] as const
export type ProfileRow = Record<(typeof profileFields)[number], string>

export interface UserRow extends ProfileRow {
  id: number
  mobile: string | null
  email: string | null
  password: string
  grade: number
  isSeller: number
  isAdmin: number
  ext: string
  /** Counts the writes of `ext`. */
  extRevision: number
  referrer: number
  remark: string
  dateAdd: string
}

export function readUser(db: Db, uid: number): UserRow | undefined {
  return sql<UserRow>(db, 'SELECT * FROM user WHERE id = ?').get(uid)
}

/** What lists read of users: the settings of each can be millions of signs long. */
export const publicColumns = 'user.id, user.nick, avatarUrl, grade, city, isSeller'
export type PublicRow = Pick<UserRow, 'id' | 'nick' | 'avatarUrl' | 'grade' | 'city' | 'isSeller'>

/** What everybody may see of a user. */
export function publicUser(row: PublicRow): Required<PublicUser> {
  const { id, nick, avatarUrl, grade, city } = row
  return { id, nick, avatarUrl, grade, city, isSeller: row.isSeller === 1 }
}

export function isMember(db: Db, uid: number, organizeId: number): boolean {
  return !!sql(db, 'SELECT 1 FROM member WHERE organizeId = ? AND uid = ?').get(organizeId, uid)
}

/** Refuses (50000) who doesn't belong to the organisation. */
export function needMember(db: Db, uid: number, organizeId: number): void {
  if (!isMember(db, uid, organizeId)) throw new Refusal(50000, '您不是该组织的成员')
}
