/*
 * Checks that stored ratings are read, replaced by id and averaged.
 */
import { expect, it } from 'vitest'
import { averages, readRatings, withRating } from './dayRating'

it('keeps the last rating of each thought and rounds averages up', () => {
  const stored = '<p>[{&quot;id&quot;:1,&quot;rate&quot;:[3,1,5]},{"id":2,"rate":[1,1,1]}]</p>'
  const list = withRating(readRatings(stored), { id: 2, rate: [4, 2, 5] })
  expect(list.map(({ id }) => id)).toEqual([1, 2])
  // Before rounding up: (3+4)/2 = 3.5, (1+2)/2 = 1.5, (5+5)/2 = 5.
  expect(averages(list)).toEqual([4, 2, 5])
  expect(readRatings('')).toEqual([])
})
