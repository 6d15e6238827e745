/*
 * Checks which hexagram and line three numbers draw, and the six lines of each hexagram.
 */
import { expect, test } from 'vitest'
import { fromNumbers, linesOf } from './hexagrams'

// 9, 17 and 7 leave 1 each; a remainder of 0 counts as 8, or as 6 for the line.
test.each([
  [[1, 1, 1], 1, 1],
  [[9, 17, 7], 1, 1],
  [[8, 8, 6], 2, 6],
  [[0, 0, 0], 2, 6],
  [[2, 1, 3], 10, 3],
  [[1, 2, 3], 43, 3],
])('%j draw %i, line %i', ([a, b, c], number, line) => {
  expect(fromNumbers(a!, b!, c!)).toEqual({ number, line })
})

test('every hexagram has lines of its own', () => {
  const all = Array.from({ length: 64 }, (_, at) => linesOf(at + 1))
  expect(new Set(all).size).toBe(64)
  expect([all[3], all[14], all[47]]).toEqual(['010001', '001000', '011010'])
})
