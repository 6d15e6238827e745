/*
 * Checks the month grid at its shortest and longest, and the day filter in zones beside the
 * service's clock, where one local day can touch two service days.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { serviceTime } from '@/text/dates'
import { isWithin, serviceDays, weeksOf } from './months'

afterEach(() => void vi.unstubAllEnvs())

test('the weeks of a month', () => {
  const weeks = weeksOf({ year: 2027, month: 2 })
  expect(weeks).toHaveLength(4)
  expect(weeks[0]![0]).toBe('2027-02-01')
  // 1 August 2027 is a Sunday, so six blanks lead: 6 + 31 = 37 places take six weeks.
  expect(weeksOf({ year: 2027, month: 8 })).toHaveLength(6)
  expect(weeksOf({ year: 2027, month: 8 })[0]!.at(-1)).toBe('2027-08-01')
})

test.each([
  ['Asia/Shanghai', '2027-01-31', '2027-01-31'],
  ['America/Los_Angeles', '2027-01-31', '2027-02-01'],
  ['Australia/Sydney', '2027-01-30', '2027-01-31'],
])('what was made on an evening in %s stands under that day alone', (zone, begin, end) => {
  vi.stubEnv('TZ', zone)
  const day = { first: '2027-01-31', last: '2027-01-31' }
  // Midnight in Sydney, three hours ahead of Shanghai in January, is still 21:00 on the 30th
  // there.
  expect(serviceDays(day)).toEqual({ dateAddBegin: begin, dateAddEnd: end })
  const times = [new Date(2027, 0, 30, 23, 59), new Date(2027, 0, 31, 23, 59), new Date(2027, 1, 1)]
  const records = times.map((time) => ({ dateAdd: serviceTime(time) }))
  expect(records.map(isWithin(day))).toEqual([false, true, false])
})
