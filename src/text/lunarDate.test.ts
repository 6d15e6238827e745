/*
 * Compares lunar dates with known days, mostly around the turn of a year or month, and the day
 * words with the platform's own calendar.
 */
import { expect, test } from 'vitest'
import { dayInWords, lunarDate } from './lunarDate'

test.each([
  ['1901-01-01', '庚子 鼠 十一月 十一'],
  ['1980-01-01', '己未 羊 十一月 十四'],
  ['2023-03-22', '癸卯 兔 闰二月 初一'],
  ['2024-02-09', '癸卯 兔 腊月 三十'],
  ['2024-02-10', '甲辰 龙 正月 初一'],
  ['2100-12-31', '庚申 猴 腊月 初一'],
])('%s', (day, expected) => {
  // Both ends of the local day must give the same lunar date, since only the local year, month and
  // day are used.
  for (const clock of ['00:00:00', '23:59:59']) {
    const { gzYear, animal, IMonthCn, IDayCn } = lunarDate(new Date(`${day}T${clock}`))
    expect([gzYear, animal, IMonthCn, IDayCn].join(' ')).toBe(expected)
  }
})

// 11 January 2024 begins a lunar month of 30 days, so every day number occurs once.
test('says each day of a month as phones do that have words for it', () => {
  const calendar = new Intl.DateTimeFormat('zh-CN-u-ca-chinese', { dateStyle: 'long' })
  const long = Array.from({ length: 30 }, (_, day) => new Date(2024, 0, 11 + day, 12))
  const words = long.map(
    (date) => calendar.formatToParts(date).find(({ type }) => type === 'day')!.value,
  )
  expect(long.map((_, day) => dayInWords(String(day + 1)))).toEqual(words)
})
