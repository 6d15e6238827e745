/*
 * Checks the end date and the days left that validityOf works out against a fixed day, 2025-03-01.
 */
import { expect, test } from 'vitest'
import { validityOf } from './validity'

const order = (datePay: string | null, goodsNumber = 1) => ({
  datePay,
  goodsNumber,
})

// 2025 has no 29 February, so a year from the leap day rolls over to 1 March; an unpaid order
// counts from today.
test.each([
  ['a leap day', [order('2024-02-29 07:30:00')], '2024-02-29', '2025-03-01', 0],
  [
    'the farthest end',
    [order('2024-02-01 10:00:00', 3), order('2025-01-01 10:00:00')],
    '2024-02-01',
    '2027-02-01',
    702,
  ],
  ['an end that has passed', [order('2023-03-01 23:59:59')], '2023-03-01', '2024-03-01', -365],
  ['not paid yet', [order(null)], '2025-03-01', '2026-03-01', 365],
] as const)('%s', (_, orders, startDate, endDate, daysLeft) => {
  const now = new Date('2025-03-01T02:00:00Z')
  expect(validityOf(orders, now)).toEqual({ startDate, endDate, daysLeft })
})

test('nothing bought holds for no time', () => expect(validityOf([])).toBeNull())
