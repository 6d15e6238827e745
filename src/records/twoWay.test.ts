/*
 * Checks a check-in's title and how its keywords lose their line.
 */
import { expect, test } from 'vitest'
import { twoWayKeywords, twoWayTitle, withoutBinding } from './twoWay'

test('a check-in carries the name of its line and the day', () => {
  // Months count from 0, so 2 is March.
  expect(twoWayTitle('我的路', new Date(2026, 2, 5))).toBe('我的路-双运线打卡03.05')
})

test('a check-in taken out of its line stays in its folder', () => {
  expect(withoutBinding(`${twoWayKeywords(7)},FolderId:a`)).toBe('思考圈:双运线2,FolderId:a')
})
