/*
 * Checks that a round's grades survive writing and reading, with the card and mascot kept and one
 * circle for both ends.
 */
import { expect, test } from 'vitest'
import { readGrades, writeGrades } from './energyRound'

test('both grades of a round are about the same circle', () => {
  let tags = writeGrades('-1,-1,0,-1', { circle: 2, start: 5, end: -1 })
  expect(tags).toBe('2|5,-1,0,2|-1')
  tags = writeGrades(tags, { ...readGrades(tags), end: 3 })
  expect(tags).toBe('2|5,-1,0,2|3')
  // Only the circle is changed, yet the end grade moves from 2|3 to 4|3 with it.
  expect(writeGrades(tags, { ...readGrades(tags), circle: 4 })).toBe('4|5,-1,0,4|3')
  expect(readGrades('-1,-1,-1,-1')).toEqual({ circle: -1, start: -1, end: -1 })
})
