/*
 * Tries the purse rules on a fresh in-memory database that holds user 1, booking entries and
 * reading back balances and log sums, and tries the parsing of yuan on its own.
 */
import { expect, test } from 'vitest'
import { openDatabase } from '../db.ts'
import { balances, changePurse, grantScore, toCents } from './money.ts'

function withUser() {
  const db = openDatabase(':memory:')
  db.prepare("INSERT INTO user (id, dateAdd) VALUES (1, '2027-01-01 08:00:00')").run()
  return db
}

test('a purse never goes below zero, and a refused change leaves no trace', () => {
  const db = withUser()
  grantScore(db, 1, 3, '新人礼')
  changePurse(db, 1, { kind: 'recharge', cents: 1010 })
  expect(() => changePurse(db, 1, { kind: 'order', cents: -5, score: -4 })).toThrow('可用积分不足')
  expect(() => changePurse(db, 1, { kind: 'order', cents: -1011 })).toThrow('余额不足')
  changePurse(db, 1, { kind: 'order', cents: -333, score: -3 })
  expect(balances(db, 1)).toEqual({ balance: 6.77, score: 0, freeze: 0, totleConsumed: 3.33 })
  // The log row is written before the purse is checked, so only the rollback keeps the two refused
  // entries out: 1010 − 333 = 677 cents and 3 − 3 = 0 points.
  const sums = db.prepare('SELECT sum(cents) AS cents, sum(score) AS score FROM purseLog').get()
  expect(sums).toEqual({ cents: 677, score: 0 })
})

test('what may happen once happens once', () => {
  const db = withUser()
  const entry = { kind: 'sign', score: 5, once: 'sign:2027-01-01' } as const
  expect([changePurse(db, 1, entry), changePurse(db, 1, entry)]).toEqual([true, false])
  expect(balances(db, 1).score).toBe(5)
})

// A third decimal passes only when it is 0, hence NaN for 1.005; "6.8" becomes 6 × 100 + 80
// without float multiplication.
test.each([
  ['10', 1000],
  ['6.8', 680],
  ['0.07', 7],
  ['1.10', 110],
  ['1.005', Number.NaN],
  ['-1', Number.NaN],
  ['1e3', Number.NaN],
  ['', Number.NaN],
])('%s yuan are %s cents', (yuan, cents) => {
  expect(toCents(yuan)).toBe(cents)
})
