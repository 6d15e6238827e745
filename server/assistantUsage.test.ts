/*
 * Checks how the tokens of answers become points and who pays for them. The first tests call
 * `addTokens` alone, with month and free points given; the later ones book into a test database,
 * where each call builds on the usage and balance left before.
 */
import { expect, test } from 'vitest'
import { addTokens, bookTokens, needPoints, type Usage } from './assistantUsage.ts'
import { balances, grantScore } from './money.ts'
import { testServer } from './testing.ts'

const usage = (more: Partial<Usage>): Usage => ({
  totalUsageTokens: 0,
  currentUsageTokens: 0,
  freePointsMonthCode: 202701,
  freePointsUsed: 0,
  freePointsTotalUsed: 0,
  ...more,
})

test.each([
  ['a rest stays for the next answer', 1000, 1499, 0, 2499],
  ['a full point is due at once', 1000, 1500, 1, 0],
  ['a long answer costs several', 0, 6200, 2, 1200],
])('%s', (_, current, tokens, points, left) => {
  const charged = addTokens(usage({ currentUsageTokens: current }), tokens, 202701, false)
  expect([charged.points, charged.usage.currentUsageTokens]).toEqual([points, left])
})

test('free points last for a month, and the charge that passes their end is still free', () => {
  const nearEnd = usage({ freePointsUsed: 399 })
  // 7500 tokens are 3 points: 399 is still below 400, so all three are free and the count ends at
  // 402.
  const last = addTokens(nearEnd, 7500, 202701, true)
  expect(last).toMatchObject({ paidBy: 'allowance', usage: { freePointsUsed: 402 } })
  expect(addTokens(last.usage, 2500, 202701, true).paidBy).toBe('purse')
  const next = addTokens(last.usage, 2500, 202702, true)
  expect(next).toMatchObject({ paidBy: 'allowance', usage: { freePointsUsed: 1 } })
})

test('the first answer is only counted; without points there is no further one', () => {
  const { db, person } = testServer()
  const { uid } = person()
  needPoints(db, uid)
  expect(bookTokens(db, uid, 10_000, '一_7')).toBe(false)
  // Throws only where the settings grant no free points.
  expect(() => needPoints(db, uid)).toThrow('积分余额不足')
  // The 10000 tokens kept before and these 100 make 4 points due, on an empty purse.
  expect(bookTokens(db, uid, 100, '一_7')).toBe(true)
  grantScore(db, uid, 5, '')
  // 100 tokens were left over: 5100 cost 2 of the 5 points.
  expect(bookTokens(db, uid, 5000, '一_7')).toBe(false)
  expect(balances(db, uid).score).toBe(3)
})

test('points that are too few for an answer are spent on it, and buy no other', () => {
  const { db, person } = testServer()
  const { uid } = person()
  // Uses up the uncharged first answer, so the next owes 20 points.
  bookTokens(db, uid, 0, '')
  grantScore(db, uid, 1, '')
  expect(bookTokens(db, uid, 50_000, '')).toBe(true)
  expect(balances(db, uid).score).toBe(0)
  expect(() => needPoints(db, uid)).toThrow('积分余额不足')
})
