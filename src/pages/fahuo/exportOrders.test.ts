/*
 * Checks the head row and the row of texts made from one order. Of two goods only the first is
 * named, a receiver called '=1+1' stays as it is, and the order number gains an apostrophe.
 */
import { expect, test } from 'vitest'
import type { AdminOrderDetail } from '@/backend/admin'
import { orderRows } from './exportOrders'

test('an order to ship is a row of texts, whatever its receiver is called', () => {
  const order = { orderNumber: '297253602131917', amountReal: 59.8, goodsNumber: 2 }
  const to = { linkMan: '=1+1', mobile: '13800138001', provinceStr: '浙江省', cityStr: '杭州市' }
  const goodsList = [{ goodsName: '思考手账' }, { goodsName: '茶' }]
  // The address has neither areaStr nor address; both count as empty.
  const detail = { order, goodsList, apiExtOrderLogistics: to } as unknown as AdminOrderDetail
  const [head, row] = orderRows([detail]).map((cells) => cells.map(({ text }) => text))
  expect(head).toEqual(['订单号', '商品名称', '计费', '数量', '联系人', '手机号', '地址'])
  expect(row).toEqual([
    "'297253602131917",
    '思考手账',
    '59.8',
    '2',
    '=1+1',
    '13800138001',
    '浙江省杭州市',
  ])
})
