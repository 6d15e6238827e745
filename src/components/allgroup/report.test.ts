/*
 * Checks which company a payment is assigned to, and how payments add up by day, month and tag.
 * The fixtures give user 7 two companies and user 8 one, so that both the choice by name and the
 * single-company shortcut are covered.
 */
import { expect, test } from 'vitest'
import { companyOf, monthsOf, tagsOf, totalsOf, type Company, type Payment } from './report'

const company = (id: number, name: string, adminUid: number): Company => ({
  id,
  name,
  adminUid,
  remark: 'organize',
  dateAdd: '',
  members: 2,
  adminNick: '',
  adminMobile: '',
})
const companies = [company(1, 'Alpha', 7), company(2, '晨光', 7), company(3, '独一', 8)]
const pay = (action: object | string, uid = 7, money = 1, dateAdd = '2027-03-01 08:00:00') =>
  ({
    uid,
    money,
    dateAdd,
    nextAction: typeof action === 'string' ? action : JSON.stringify(action),
  }) as Payment

test('a payment belongs to the company that it was for', () => {
  // Types 171 and 17 go by organizeId, 161 and 16 by the payer's own companies. With two of them,
  // a part of the name in any case decides, an unmatched name falls to the first, and no name
  // gives none.
  const cases: [Payment, number | undefined][] = [
    [pay({ type: 171, organizeId: '2' }), 2],
    [pay({ type: 16, name: 'alp' }), 1],
    [pay({ type: 161, name: '别的' }), 1],
    [pay({ type: 161 }), undefined],
    [pay({ type: 161 }, 8), 3],
    [pay({ type: 0 }, 8), undefined],
    [pay('{broken', 8), undefined],
  ]
  for (const [payment, id] of cases) expect(companyOf(payment, companies)?.id).toBe(id)
})

test('sums by day, month and tag are right to the cent', () => {
  const payments = [
    pay({ type: 0 }, 7, 0.1, '2027-02-28 23:00:00'),
    pay({ type: 0 }, 7, 0.2, '2027-03-01 00:00:00'),
    pay({ type: 17, organizeId: 3 }, 7, 9.9, '2026-12-31 10:00:00'),
    pay('', 7, 2, '2026-12-31 10:00:00'),
  ]
  const today = new Date(2027, 2, 1, 12)
  // Summed in whole cents, 10 + 20 + 990 + 200 = 1220, which avoids the drift of adding 0.1 and
  // 0.2 as fractions.
  expect(totalsOf(payments, today)).toEqual({ all: 12.2, month: 0.2, today: 0.2, yesterday: 0.1 })
  const months = (count: number) =>
    monthsOf(payments, count, today).map(({ monthLabel, total }) => [monthLabel, total])
  expect(months(3)).toEqual([
    ['2027年1月', 0],
    ['2027年2月', 0.1],
    ['2027年3月', 0.2],
  ])
  // A count of 0 starts at the earliest month with payments: 9.9 + 2 = 11.9.
  expect(months(0)[0]).toEqual(['2026年12月', 11.9])
  const tags = [{ id: 'a', label: '甲', color: '#000' }]
  // The recharge tag is missing from this list, yet its group keeps its own label. Shares are of
  // 12.2, so 9.9 gives 81.15.
  const found = tagsOf(payments, companies, tags, new Map([[3, 'a']]))
  expect(found.map(({ label, totalMoney, percentage }) => [label, totalMoney, percentage])).toEqual(
    [
      ['甲', 9.9, '81.15'],
      ['无标签', 2, '16.39'],
      ['积分充值', 0.3, '2.46'],
    ],
  )
})
