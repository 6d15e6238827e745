import { expect, test } from 'vitest'
import { weeksOf } from './months'

test('the weeks of a month', () => {
  const weeks = weeksOf({ year: 2027, month: 2 })
  expect(weeks).toHaveLength(4)
  expect(weeks[0]![0]).toBe('2027-02-01')
  expect(weeksOf({ year: 2027, month: 8 })).toHaveLength(6)
  expect(weeksOf({ year: 2027, month: 8 })[0]!.at(-1)).toBe('2027-08-01')
})
