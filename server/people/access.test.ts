/*
 * Checks, each time on a test server or on hashes made on the spot, how a token leads to its user,
 * how passwords are kept, and who counts as a member.
 */
import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'
import { hashPassword, isMember, isPassword, needMember, userOfToken } from './access.ts'

test('a token names its user until it ends', () => {
  const { db, person } = testServer()
  const { uid, token } = person()
  expect(userOfToken(db, token)).toEqual({ id: uid, isAdmin: false })
  expect(userOfToken(db, `${token}0`)).toBeNull()
  // Ends the stored token by date alone, so the null below can't come from a changed or missing
  // token.
  db.prepare("UPDATE token SET expires = '2020-01-01 00:00:00'").run()
  expect(userOfToken(db, token)).toBeNull()
})

test('passwords are stored as salted hashes', async () => {
  const stored = await hashPassword('秘密 1')
  expect(stored).not.toContain('秘密')
  // The same password hashed again differs, so hashes can't be compared directly; `isPassword` has
  // to do it.
  expect(await hashPassword('秘密 1')).not.toBe(stored)
  expect(await isPassword('秘密 1', stored)).toBe(true)
  expect(await isPassword('秘密 2', stored)).toBe(false)
  // An empty stored value must not let an empty password in.
  expect(await isPassword('', '')).toBe(false)
})

test('members of an organisation', () => {
  const { db, person, organisation } = testServer()
  const [member, stranger] = [person().uid, person().uid]
  const id = organisation(member)
  expect([member, stranger].map((uid) => isMember(db, uid, id))).toEqual([true, false])
  expect(() => needMember(db, stranger, id)).toThrow('您不是该组织的成员')
})
