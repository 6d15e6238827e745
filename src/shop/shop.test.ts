/*
 * Exercises the shop's choice, line, tree, order and coupon functions with small hand-made data,
 * so no back end is asked. `properties` and `engraving` are shared by the first two tests: one
 * builds a choice step by step, the other hands a finished choice to `lineOf` and follows the line
 * into the order JSON and the totals. The remaining tests each stand alone.
 */
import { expect, test } from 'vitest'
import type { GoodsAddition, GoodsDetail } from '@/backend/operations'
import { couponLabel, readCard } from './couponCard'
import { amountText, goodsJson, lineOf, totalsOf } from './lines'
import { ordersByGoods } from './ordersByGoods'
import { shopTree, withGoods } from './shopTree'
import { chooseValue, isComplete, noChoice, priceWith, toggleAddOn, variantOf } from './skuChoice'

/**
 * Their order matters: `chooseValue` takes a position in this list, and `variantOf` joins its
 * pairs in the same order.
 */
const properties = [
  { id: 11, name: '颜色', childsCurGoods: [{ id: 111, name: '蓝' }] },
  { id: 12, name: '笔尖', childsCurGoods: [{ id: 121, name: '细' }] },
]
/**
 * Type 0 lets one item of the group be chosen at a time, and `required` keeps a choice incomplete
 * until one is.
 */
const engraving: GoodsAddition = {
  id: 21,
  name: '刻字',
  type: 0,
  required: true,
  items: [
    { id: 211, pid: 21, name: '名字', price: 0.1 },
    { id: 212, pid: 21, name: '一句话', price: 3 },
  ],
}

test('a value clears what was chosen after it, and add-ons of one group replace each other', () => {
  const first = chooseValue(noChoice(), properties, 0, 111)
  expect(variantOf(first, properties)).toBeUndefined()
  const both = chooseValue(first, properties, 1, 121)
  expect(variantOf(both, properties)).toBe('11:111,12:121')
  // Choosing at position 0 keeps just what stands before it, here nothing, so 121 is dropped
  // although 111 is the same value as before.
  expect(variantOf(chooseValue(both, properties, 0, 111), properties)).toBeUndefined()

  expect(isComplete(both, properties, [engraving])).toBe(false)
  const engraved = toggleAddOn(toggleAddOn(both, engraving, 212), engraving, 211)
  expect(engraved.addOns).toEqual([211])
  expect(isComplete(engraved, properties, [engraving])).toBe(true)
  // Plain addition of 0.2 and 0.1 gives 0.30000000000000004; counting 20 + 10 cents and dividing
  // once gives exactly 0.3.
  expect(priceWith(0.2, engraved, [engraving])).toBe(0.3)
  expect(toggleAddOn(engraved, engraving, 211).addOns).toEqual([])
})

test('supplied goods are ordered by the supplier’s number, and their sharer still counts', () => {
  const basicInfo = {
    id: 5,
    name: '灯',
    supplyType: 'vop_jd',
    yyId: 900,
    unit: '年',
    logisticsId: 1,
  }
  const goods = { basicInfo, properties } as unknown as GoodsDetail
  const choice = { values: { 11: 111, 12: 121 }, addOns: [211] }
  const bought = { number: 3, price: 0.7, score: 2, kjid: '' }
  const line = lineOf(goods, [engraving], choice, bought)
  expect(JSON.parse(goodsJson([line], (id) => `sharer of ${id}`))).toEqual([
    {
      goodsId: 900,
      inviter_id: 'sharer of 5',
      number: 3,
      propertyChildIds: ',11:111,12:121',
      goodsAdditionList: [{ pid: 21, id: 211 }],
    },
  ])
  // 0.7 * 3 would be 2.0999999999999996, whereas 70 cents * 3 / 100 is 2.1. The unit 年 of the last
  // line selects the wording in years.
  expect(totalsOf([line])).toMatchObject({
    goodsPrice: 2.1,
    goodsScore: 6,
    goodsType: 1,
    remark: '3years',
    text: '共 3 年期限， 合计:',
    showAddress: true,
  })
})

test('yuan and points of a sum stand apart', () => {
  const sums = [amountText(8, 600), amountText(8.5, 0), amountText(0, 600), amountText(0, 0)]
  expect(sums).toEqual(['¥8 + 600积分', '¥8.5', '600积分', '¥0'])
})

test('a tab has a section for each category below it, or one of its own', () => {
  const category = (id: number, pid: number) => ({ id, pid, name: `c${id}`, level: 1 })
  const tree = shopTree([category(2, 1), category(3, 1), category(4, 2), category(5, 2)], 1)
  expect(tree.tabs.map(({ id }) => id)).toEqual([0, 2, 3])
  const item = (id: number, categoryId: number) => ({ id, categoryId }) as never
  // Item 9 has category 1, the id of the recommended section, yet that section is filled by its
  // position from the second list, not by matching categories.
  const filled = withGoods(tree.sections, [item(7, 4), item(8, 3), item(9, 1)], [item(9, 1)])
  expect(filled.map(({ id, goodsList }) => [id, goodsList.length])).toEqual([
    [1, 1],
    [4, 1],
    [5, 0],
    [3, 1],
  ])
})

test('orders stand in the order of the shop’s goods, each once', async () => {
  const orders: Record<number, { id: number }[]> = { 10: [{ id: 2 }], 20: [{ id: 1 }, { id: 2 }] }
  // The lists flatten to 2, 1, 2; a Map keeps a repeated key at its first place, which leaves 2,
  // 1.
  const shown = await ordersByGoods([{ id: 10 }, { id: 20 }], async (goodsId) => orders[goodsId]!)
  expect(shown.map(({ id }) => id)).toEqual([2, 1])
})

test('cards and coupons', () => {
  expect(readCard('1234567887654321')).toEqual({ number: '12345678', pwd: '87654321' })
  expect(readCard('12345678 7654321x')).toBeUndefined()
  const coupon = { name: '见面礼', money: 5, moneyType: 0, moneyHreshold: 30 }
  expect(couponLabel(coupon)).toBe('见面礼 （面值5元，满30元可用）')
  expect(couponLabel({ ...coupon, moneyType: 1, moneyHreshold: 0 })).toBe('见面礼 （面值5%）')
})
