/*
 * Checks the calendar of plays and the geometry of its pies, whose parts run clockwise from the
 * top.
 */
import { expect, test } from 'vitest'
import type { Evening } from './evening'
import { eveningDays, partAt, pieOf } from './eveningMonth'

test('weeks begin on Monday, and each play stands on its day', () => {
  const plays = [
    { dateAdd: '2026-02-28 23:59:59' },
    { dateAdd: '2026-02-01 00:00:01' },
  ] as Evening[]
  const { days, before } = eveningDays({ year: 2026, month: 2 }, plays)
  // The first of February 2026 is a Sunday, so six places from Monday to Saturday stay empty
  // before it.
  expect([days.length, before]).toEqual([28, 6])
  expect(days.filter(({ plays: own }) => own.length).map(({ date }) => date)).toEqual([
    '2026-02-01',
    '2026-02-28',
  ])
})

test('a pie has equal parts', () => {
  expect(pieOf(['red', 'blue'])).toBe('conic-gradient(red 0% 50%,blue 50% 100%)')
})

// For -1 and 1 the angle is an eighth of a turn before the top: (-0.125 + 1) * 4 = 3.5, which is
// part 3.
test.each([
  [1, 1, 4, 0],
  [1, -1, 4, 1],
  [-1, 1, 4, 3],
  [-5, 0, 1, 0],
])('a tap %i to the right and %i up meets part %#', (x, y, count, part) =>
  expect(partAt(x, y, count)).toBe(part),
)
