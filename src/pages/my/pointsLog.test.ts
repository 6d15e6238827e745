/*
 * Checks the order and labels of the merged log and the sum of a month. The helper derives the
 * direction of an entry from its sign: below zero is spending, the rest income.
 */
import { expect, test } from 'vitest'
import { coversMonth, mergedRows, monthlyUsage, rowLabel } from './pointsLog'

const entry = (dateAdd: string, score: number, typeStr = '购买商品') => ({
  typeStr,
  behavior: score < 0 ? (1 as const) : (0 as const),
  behaviorStr: score < 0 ? '支出' : '收入',
  remark: '',
  dateAdd,
  score,
})

test('free uses stand among the log by their time, and each line says what it was for', () => {
  const logs = [
    entry('2027-01-03 10:00:00', -1),
    entry('2027-01-01 10:00:00', -4, '管理员调整'),
    entry('2026-12-31 10:00:00', 9, '管理员调整'),
  ]
  // The free use of 2 January lands between the log entries of the 3rd and the 1st.
  const rows = mergedRows(logs, [entry('2027-01-02 10:00:00', -2, '')])
  expect(rows.map(rowLabel)).toEqual(['思考表格AI使用', '系统赠送', '智能体AI使用', '管理员调整'])
})

test('the month counts what was spent in it, and free points only of the same month', () => {
  const now = '2027-01-05 09:00:00'
  const logs = [entry('2027-01-03 10:00:00', -3), entry('2026-12-30 10:00:00', -2)]
  const free = { freePointsUsed: 5, freePointsMonthCode: 202701 }
  // January's 3 and the 5 free points make 8; with the code of December the 5 drop out and 3
  // remain.
  expect(monthlyUsage(logs, free, now)).toBe(8)
  expect(monthlyUsage(logs, { ...free, freePointsMonthCode: 202612 }, now)).toBe(3)
  expect([coversMonth(logs, now), coversMonth(logs.slice(0, 1), now)]).toEqual([true, false])
})
