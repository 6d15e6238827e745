/*
 * Checks that bans match a whole user id and end on their date.
 */
import { expect, it } from 'vitest'
import { bannedUntil } from './shareBans'

it('only the very person is kept from sharing, and only until the day', () => {
  // 1234 is also the tail of 151234, and 77's date has passed.
  const lines = '151234,2030-01-31\r\n1234，2026-05-01\n77,2020-01-01'
  const now = new Date('2026-01-01')
  expect(['1234', '151234', '123', '77'].map((uid) => bannedUntil(lines, uid, now))).toEqual([
    '2026-05-01',
    '2030-01-31',
    undefined,
    undefined,
  ])
})
