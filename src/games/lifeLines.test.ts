/*
 * Checks that scores survive being written in the axes' order and read back in the board's.
 */
import { expect, test } from 'vitest'
import { readScores, writeScores } from './lifeLines'

test('scores stay with their line, and a short list is not rated at its end', () => {
  expect(writeScores(readScores(''))).toBe(',,,,,,,,,,,')
  const scores = readScores('')
  scores[11] = 7 // 8. 辩证洞察线, the last axis
  scores[8] = 3 // 1. 规则守护线, the third
  expect(writeScores(scores)).toBe(',,3,,,,,,,,,7')
  expect(readScores(writeScores(scores))).toEqual(scores)
  // A lone 5 stands on axis 0, and (10 - 10 + 12) % 12 = 0 gives that axis to place 10.
  expect(readScores('5')[10]).toBe(5)
})
