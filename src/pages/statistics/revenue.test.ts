/*
 * Checks the bounds of a day or month, and the weighted sum of paid orders.
 */
import { expect, test } from 'vitest'
import { countRevenue, rangeOf } from './revenue'

// Months end on their real last day: 29 in the leap year 2028, 28 in 2027.
test.each([
  ['2027-12-31', '2027-12-31 00:00:00', '2027-12-31 23:59:59'],
  ['2028-02', '2028-02-01 00:00:00', '2028-02-29 23:59:59'],
  ['2027-02', '2027-02-01 00:00:00', '2027-02-28 23:59:59'],
])('%s', (period, dateAddBegin, dateAddEnd) => {
  expect(rangeOf(period)).toEqual({ dateAddBegin, dateAddEnd })
})

test('each item counts with its weight, and half a total is none', async () => {
  // Stands in for the back end: a positive count is a total, zero or a missing one is answered
  // with none, and a negative one is refused.
  const orders = (counts: Record<number, number>) => async (goodsId: number) => {
    const totalRow = counts[goodsId] ?? 0
    if (totalRow < 0) return { code: 10000, msg: '没有管理权限', data: null as never }
    return totalRow
      ? { code: 0, msg: '', data: { result: [], totalRow, totalPage: totalRow } }
      : { code: 700, msg: '暂无数据', data: null as never }
  }
  const each = { 1402268: 1, 1402764: 1, 1428155: 1, 1428156: 1 }
  // One order of each gives 1 + 10 + 50 + 100 = 161; below, 3 × 1 + 100 = 103.
  expect(await countRevenue(orders(each))).toBe(161)
  expect(await countRevenue(orders({ 1402268: 3, 1428156: 1 }))).toBe(103)
  expect(await countRevenue(orders({ ...each, 1428155: -1 }))).toMatchObject({ code: 10000 })
})
