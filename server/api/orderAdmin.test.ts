/*
 * Follows one order through the staff's endpoints, from unpaid through an after-sale case that is
 * opened and cancelled to shipped, and checks at each stage what the lists show and whether
 * shipping is refused.
 */
import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

test('a paid order is found by its goods, seen and shipped once', async () => {
  const { db, app, call, person } = testServer()
  db.exec(
    `INSERT INTO goods (id, categoryId, name, cents, dateAdd) VALUES (7, 535866, '本子', 500, '')`,
  )
  const [boss, buyer] = [person('站长', true), person()]
  const bought = await call<{ id: number }>('/kestweb/order/create', {
    token: buyer.token,
    goodsJsonStr: '[{"goodsId":7,"number":1}]',
    linkMan: '林小满',
    mobile: '13800138001',
  })
  const id = String(bought.data.id)
  // The staff's endpoints are called with a token from this login, sent in the X-Token header
  // instead of a form field.
  const { token } = (await call<{ token: string }>('/login/token', { token: boss.token })).data
  const run = async (name: string, fields: Record<string, string>) => {
    const init = {
      method: 'POST',
      headers: { 'X-Token': token },
      body: new URLSearchParams(fields),
    }
    // 'Order/fahuo' becomes '/user/apiExtOrder/fahuo'.
    const answer = await app.request(`/user/apiExt${name}`, init)
    return (await answer.json()) as { code: number; data: unknown }
  }
  // maskMobile holds the last four digits of the buyer's number above.
  const parcel = { id, expressCompanyId: '57', number: 'SF100', maskMobile: '8001' }
  // Still unpaid, so it can't be shipped.
  expect((await run('Order/fahuo', parcel)).code).toBe(20016)
  // Stands in for a payment, without purse or payment date.
  db.prepare('UPDATE shopOrder SET status = 1').run()
  const goods = await run('ShopGoods/list', { categoryIdSel: '535866' })
  expect(goods.data).toMatchObject({ result: [{ id: 7, numberOrders: 1 }] })
  await run('Order/remarkAdmin', { id, remarkAdmin: 'ok' })
  const waiting = await run('Order/list', { goodsId: '7', status: '1' })
  expect(waiting.data).toMatchObject({ result: [{ id: Number(id), remarkAdmin: 'ok' }] })
  // The filter only asks whether the number is above 0, so 42 works like 1.
  const refunds = () => run('Order/list', { refundStatus: '42' })
  expect((await refunds()).code).toBe(700)
  const refund = { token: buyer.token, orderId: id }
  await call('/kestweb/order/refundApply/apply', { ...refund, type: 0, reason: '空包裹' })
  expect((await refunds()).data).toMatchObject({ result: [{ id: Number(id), refundStatus: 1 }] })
  await call('/kestweb/order/refundApply/cancel', refund)
  expect((await run('Order/fahuo', parcel)).code).toBe(0)
  // The first call moved the order to status 2, so the same parcel is refused.
  expect((await run('Order/fahuo', parcel)).code).toBe(20016)
  expect((await run('Order/detail', { id })).data).toMatchObject({
    order: { status: 2 },
    apiExtOrderLogistics: { linkMan: '林小满', shipperName: '顺丰速运', trackingNumber: 'SF100' },
  })
})
