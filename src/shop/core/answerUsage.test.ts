/*
 * Checks how addTokens charges one point per 2500 tokens, carries the rest over and picks who
 * pays.
 */
import { expect, test } from 'vitest'
import { addTokens, type Usage } from './answerUsage'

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
  // The stored record matters here: without one no points are due, whatever the tokens.
  const charged = addTokens(usage({ currentUsageTokens: current }), tokens, 202701, false)
  expect([charged.points, charged.usage.currentUsageTokens]).toEqual([points, left])
})

test('free points last for a month, and the charge that passes their end is still free', () => {
  const nearEnd = usage({ freePointsUsed: 399 })
  // 399 is still below the limit of 400, so all 3 points go free and the count ends at 402.
  const last = addTokens(nearEnd, 7500, 202701, true)
  expect(last).toMatchObject({ paidBy: 'allowance', usage: { freePointsUsed: 402 } })
  expect(addTokens(last.usage, 2500, 202701, true).paidBy).toBe('purse')
  // Another month starts the count from 0 again.
  const next = addTokens(last.usage, 2500, 202702, true)
  expect(next).toMatchObject({ paidBy: 'allowance', usage: { freePointsUsed: 1 } })
})
