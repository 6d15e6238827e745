/*
 * Checks the names of hours, days, weeks and months, the run chosen at first, the refusals, and
 * the way through a browser field and back. `periodsBetween` returns a list of names or a message,
 * so the refusals are compared as plain strings.
 */
import { expect, it } from 'vitest'
import {
  firstRun,
  fromField,
  periodKinds,
  periodsBetween,
  toField,
  type PeriodType,
} from './periods'

/**
 * Texts with a time but no zone are read as local time, so the results don't depend on where the
 * tests run.
 */
const run = (type: PeriodType, from: string, to: string) =>
  periodsBetween(type, new Date(from), new Date(to))

// Hours leave the end out, the other kinds include it. The week of 2024-12-31 has its Thursday on
// 2 January, so it is the first of 2025; that of 2027-01-03 has it on 31 December and stays in
// 2026.
it.each<[PeriodType, string, string, string[]]>([
  [
    'hour',
    '2025-03-05T23:00',
    '2025-03-06T01:00',
    ['2025-03-05 (23:00-00:00)', '2025-03-06 (00:00-01:00)'],
  ],
  ['day', '2025-02-28T00:00', '2025-03-01T00:00', ['2025-02-28', '2025-03-01']],
  [
    'week',
    '2024-12-31T00:00',
    '2025-01-06T00:00',
    ['2025年第1周 (12-30~01-05)', '2025年第2周 (01-06~01-12)'],
  ],
  ['week', '2026-12-30T00:00', '2027-01-03T00:00', ['2026年第53周 (12-28~01-03)']],
  [
    'month',
    '2024-11-30T00:00',
    '2025-02-01T00:00',
    ['2024年11月', '2024年12月', '2025年1月', '2025年2月'],
  ],
])('each %s has its name', (type, from, to, names) => expect(run(type, from, to)).toEqual(names))

it('begins with a run from now on', () => {
  const now = new Date('2025-03-05T14:20')
  const names = (['hour', 'day', 'week', 'month'] as const).map((type) =>
    periodsBetween(type, ...firstRun(type, now)),
  )
  // 14:20 goes back to 14:00, and nine steps reach 23:00, which isn't included: nine hours, but
  // ten of the rest.
  expect(names.map((one) => [one.length, one.at(-1)])).toEqual([
    [9, '2025-03-05 (22:00-23:00)'],
    [10, '2025-03-14'],
    [10, '2025年第19周 (05-05~05-11)'],
    [10, '2025年12月'],
  ])
  // Nine months on from 31 May would spill over into March; starting from the first of the month
  // gives February.
  expect(firstRun('month', new Date('2025-05-31T09:00'))[1].getMonth()).toBe(1)
})

it('refuses what is no run, or too long a one', () => {
  expect(run('hour', '2025-03-05T10:00', '2025-03-05T10:00')).toBe('结束时间需晚于起始')
  expect(run('day', '2025-03-05T00:00', '2025-03-04T00:00')).toBe('结束日期需晚于起始')
  expect(run('hour', '2025-03-05T00:00', '2025-03-07T12:00')).toHaveLength(60)
  expect(run('hour', '2025-03-05T00:00', '2025-03-07T13:00')).toBe(
    '最多只能设置60个小时，当前已选61个',
  )
  // Five years are 60 months, and the included end makes 61.
  expect(run('month', '2020-01-01T00:00', '2025-01-01T00:00')).toBe(
    '最多只能设置60个月，当前已选61个月',
  )
})

it('moments come back from the fields of the browser', () => {
  const moment = new Date('2025-03-05T14:00')
  for (const type of Object.keys(periodKinds) as PeriodType[]) {
    const back = fromField(toField(type, moment))!
    // A month field drops the day, so only the beginnings of the periods can be compared.
    expect(periodKinds[type].start(back)).toEqual(periodKinds[type].start(moment))
  }
  expect(fromField('')).toBeUndefined()
})
