/*
 * Takes one paid order through an after-sale request, and checks who may decide it and that its
 * money comes back only once.
 */
import { expect, test } from 'vitest'
import { loadGoods } from '../shop/goods.ts'
import { balances, changePurse } from '../shop/money.ts'
import { testServer } from '../testing.ts'

test('an after-sale case is decided at this machine, and by no foreign page', async () => {
  const { db, app, call, person } = testServer()
  const { uid, token } = person()
  loadGoods(db, [{ id: 1, title: '<b>茶</b>', price: '60.00', delivered: true }])
  // 6000 cents cover the price of 60.00 exactly, so the balance is 0 after paying and 60 after the
  // refund.
  changePurse(db, uid, { kind: 'recharge', cents: 6000 })
  const form = { token, goodsJsonStr: '[{"goodsId":1,"number":1}]', linkMan: '小林' }
  const { id } = (await call<{ id: number }>('/kestweb/order/create', form)).data
  await call('/kestweb/order/pay', { token, orderId: id })
  const reason = { orderId: id, type: 0, reason: '空包裹' }
  await call('/kestweb/order/refundApply/apply', { token, ...reason })

  // The title was loaded with a tag in it, which has to reach the page escaped.
  expect(await (await app.request('/backoffice')).text()).toContain('&lt;b&gt;茶')
  const far = await app.request('/backoffice', { headers: { 'X-Forwarded-For': '203.0.113.9' } })
  expect(far.status).toBe(403)
  const decide = (origin: string) =>
    app.request('/backoffice', {
      method: 'POST',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded', Origin: origin },
      body: `id=${id}&agree=1`,
    })
  expect((await decide('http://elsewhere.example')).status).toBe(403)
  expect(balances(db, uid).balance).toBe(0)
  await decide('http://localhost')
  // The first decision closed the case, so the same form now brings an alert, and the balance
  // below shows no second refund.
  expect(await (await decide('http://localhost')).text()).toContain('role="alert"')
  expect(balances(db, uid).balance).toBe(60)
})
