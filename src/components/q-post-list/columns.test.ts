/*
 * Checks the column count around its limits, and that an empty list gives no columns at all.
 */
import { expect, it } from 'vitest'
import { columnCount, dealOut } from './columns'

it('posts go to the columns in turn', () => {
  expect([390, 768, 1199, 1200].map(columnCount)).toEqual([2, 3, 3, 4])
  expect(dealOut([1, 2, 3, 4, 5, 6, 7], 3)).toEqual([
    [1, 4, 7],
    [2, 5],
    [3, 6],
  ])
  expect(dealOut([], 3)).toEqual([])
})
