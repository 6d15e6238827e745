/*
 * Checks how times of the back end are read, written and worded, and how a server's answer
 * corrects a wrong clock. That correction is state of the module, which the last test sets anew
 * with each call.
 */
import { expect, test } from 'vitest'
import { formatTimeAgo, getNowTime, hearTime, parseTime, serviceTime, trueNow } from './dates'

const now = new Date(2024, 4, 3, 10, 0, 0)

// These rows need a local zone eight hours ahead of UTC: `now` is local, while the texts are read
// as China time. The fourth is 86399 seconds old, one short of a day, so it still counts hours.
test.each([
  ['2024-05-03 10:05:00', '刚刚', '刚刚'],
  ['2024-05-03 09:59:01', '刚刚', '刚刚'],
  ['2024-05-03 09:01:00', '59分钟前', '59分钟前'],
  ['2024-05-02 10:00:01', '23小时前', '23小时前 '],
  ['2024-05-02 04:07:00', '昨天 04:07', '昨天 04:07'],
  ['2024-05-01 08:00:00', '前天 08:00', '前天 08:00'],
  ['2024-04-30 12:00:00', '24/04/30', '24-04-30'],
  ['2024-04-30', '24/04/30', '24-04-30'],
  ['', '', ''],
])('%s', (time, slash, list) => {
  expect([formatTimeAgo(time, 'slash', now), formatTimeAgo(time, 'list', now)]).toEqual([
    slash,
    list,
  ])
})

test('the time now', () => {
  expect(getNowTime(new Date(2024, 4, 1, 9, 3, 5))).toBe('2024/05/01 09:03:05')
})

test('the back end tells the time of China', () => {
  const at = new Date('2024-05-01T23:30:05Z')
  expect(serviceTime(at)).toBe('2024-05-02 07:30:05')
  expect(parseTime('2024-05-02 07:30:05')).toEqual(at)
})

// An answer counts as off only if it lies over a minute before the question or after the moment of
// reading.
test('a phone whose clock is a day off knows the time from its servers', () => {
  const off = (said: number, waited = 0) => {
    const now = Date.now()
    hearTime(new Date(now + said).toUTCString(), now - waited)
    return Math.round((trueNow().getTime() - Date.now()) / 60_000)
  }
  const HOUR = 3600_000
  expect([off(-24 * HOUR), off(24 * HOUR), off(-20_000)]).toEqual([-1440, 1440, 0])
  // The phone slept before it read the answer.
  expect(off(-8 * HOUR, 8 * HOUR)).toBe(0)
})
