/*
 * Checks on a test server's database when needPoints refuses an answer and what bookTokens takes
 * from the purse.
 */
import { expect, test } from 'vitest'
import { balances, grantScore } from '../shop/money.ts'
import { testServer } from '../testing.ts'
import { bookTokens, needPoints } from './assistantUsage.ts'

test('the first answer is only counted; without points there is no further one', () => {
  const { db, person } = testServer()
  const { uid } = person()
  needPoints(db, uid)
  expect(bookTokens(db, uid, 10_000, '一_7')).toBe(false)
  expect(() => needPoints(db, uid)).toThrow('积分余额不足')
  expect(bookTokens(db, uid, 100, '一_7')).toBe(true)
  grantScore(db, uid, 5, '')
  expect(bookTokens(db, uid, 5000, '一_7')).toBe(false)
  // The 5 points granted less the 2 that this booking took.
  expect(balances(db, uid).score).toBe(3)
})

test('points that are too few for an answer are spent on it, and buy no other', () => {
  const { db, person } = testServer()
  const { uid } = person()
  // Booking no tokens still stores a usage record, without which needPoints would let the person
  // begin whatever the purse holds.
  bookTokens(db, uid, 0, '')
  grantScore(db, uid, 1, '')
  expect(bookTokens(db, uid, 50_000, '')).toBe(true)
  expect(balances(db, uid).score).toBe(0)
  expect(() => needPoints(db, uid)).toThrow('积分余额不足')
})
