import { expect, test } from 'vitest'
import { twoWayTitle } from './twoWay'

test('a check-in carries the name of its line and the day', () => {
  expect(twoWayTitle('我的路', new Date(2026, 2, 5))).toBe('我的路-双运线打卡03.05')
})
