/*
 * Drives the shop's routes from order to payment, closing and after-sale case, and compares the
 * purse afterwards with what should have been charged or credited. `beforeEach` puts a new server
 * and person into `server`, `uid` and `token`, which the helpers read at the time of the call.
 * Money and points are booked directly with `changePurse` and `grantScore`; from there the usual
 * path is `order`, which answers with an id, then `pay`, then `holds`. Payments from outside,
 * check-ins, points coupons and addresses are tried through the same `server.call`.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, describe, expect, test } from 'vitest'
import { testServer } from '../testing.ts'
import { loadGoods, type GoodsEntry } from './goods.ts'
import { balances, changePurse, grantScore, issueVoucher } from './money.ts'
import { useAnswer } from './orders.ts'

/**
 * The shop's real goods, not a fixture: a changed price or score in the content file can break the
 * sums expected below.
 */
const goods = JSON.parse(
  readFileSync(join(import.meta.dirname, '../content/goods.json'), 'utf8'),
) as GoodsEntry[]
/**
 * Both ids must exist in the content file. The tests count on one point for each AI answer, and on
 * 1 yuan buying 40 points for CONVERT.
 */
const AI = 1402864
const CONVERT = 1917113

let server: ReturnType<typeof testServer>
let uid: number
let token: string

beforeEach(() => {
  server = testServer()
  // The book may be bought once and needs no address; the notebook comes as a parcel and needs
  // one. Neither has `stores`, so stock never refuses them.
  loadGoods(server.db, [
    ...goods,
    { id: 1, title: '一本书', price: '12.50', once: true, categoryId: 387437 },
    { id: 3, title: '手账', price: '60.00', delivered: true, categoryId: 535866 },
  ])
  ;({ uid, token } = server.person())
})

const holds = () => {
  const { balance, score } = balances(server.db, uid)
  return { balance, score }
}
/**
 * Price and score are sent as 0 on purpose: the amounts expected below come from the goods, so a
 * server that believed the buyer would fail these tests.
 */
const order = (goodsId: number, number: unknown = 1, more = {}) =>
  server.call<{ id: number; amountReal: number }>('/kestweb/order/create', {
    token,
    goodsJsonStr: JSON.stringify([{ goodsId, number, price: 0, score: 0 }]),
    autoDeliver: true,
    ...more,
  })
const pay = (orderId: number) => server.call('/kestweb/order/pay', { token, orderId })

test.each([
  ['pages/5-packages.txt', ({ price }: GoodsEntry) => Number(price)],
  ['pages/37-fees.txt', ({ score }: GoodsEntry) => score],
])('%s shows what is charged', (page, priceOf) => {
  const lines = readFileSync(join(import.meta.dirname, '../content', page), 'utf8')
    .trim()
    .split('\n')
  for (const line of lines) {
    // Lines are split at the full-width comma; the second field is the fee and the third the goods
    // id.
    const [, fee, id] = line.split('，')
    const entry = goods.find((item) => item.id === Number(id))
    // The line stands on both sides only so that a failure shows which one is wrong. An id without
    // goods gives undefined, which equals no fee.
    expect([line, entry && priceOf(entry)]).toEqual([line, Number(fee)])
  }
})

test('an AI answer costs its point at once; without points there is no order', async () => {
  grantScore(server.db, uid, 2, '测试')
  // Three orders at once against two points: the points go when the order is made, without a call
  // of `pay`, so the third must find the purse empty.
  const answers = await Promise.all([order(AI), order(AI), order(AI)])
  expect(answers.map(({ code }) => code === 0)).toEqual([true, true, false])
  expect(answers[2]!.msg).toBe('可用积分不足')
  expect(holds().score).toBe(0)
  const { data } = await server.call('/kestweb/order/list', {
    token,
    goodsId: AI,
    statusBatch: '4',
  })
  expect(data).toMatchObject({ orderList: [{ score: 1 }, { score: 1 }] })
})

test('balance becomes points, once for each order', async () => {
  changePurse(server.db, uid, { kind: 'recharge', cents: 1250 })
  const { data } = await order(CONVERT, 7)
  expect(data.amountReal).toBe(7)
  // Making the order has not touched the balance yet; the money goes only with `pay`.
  expect(holds()).toEqual({ balance: 12.5, score: 0 })
  const paid = await Promise.all([pay(data.id), pay(data.id)])
  expect(paid.map(({ code }) => code === 0)).toEqual([true, false])
  // One payment counts although two were sent together: 12.50 − 7 = 5.50 yuan, and 7 × 40 = 280
  // points. A second credit would show as 560.
  expect(holds()).toEqual({ balance: 5.5, score: 280 })
  const another = await order(CONVERT, 6)
  // 6 yuan against the 5.50 left; the refusal must not credit the points either.
  expect((await pay(another.data.id)).msg).toBe('余额不足')
  expect(holds()).toEqual({ balance: 5.5, score: 280 })
})

test.each([0, -3, 0.5, 'x', 1e9])('a quantity of %s is refused', async (number) => {
  grantScore(server.db, uid, 10, '测试')
  expect((await order(AI, number)).code).not.toBe(0)
  expect(holds().score).toBe(10)
})

test('what is sold once is refused the second time, also when only priced', async () => {
  // 50 yuan would cover every book ordered here, so the refusals below can't come from an empty
  // purse.
  changePurse(server.db, uid, { kind: 'recharge', cents: 5000 })
  const { data } = await order(1, 1, { autoDeliver: false })
  // Two unpaid orders for the same book may stand side by side; the rule bites when the second is
  // paid, after the first has gone through.
  const { data: again } = await order(1, 1, { autoDeliver: false })
  await pay(data.id)
  expect((await pay(again.id)).code).toBe(92002)
  expect((await order(1)).code).toBe(92002)
  expect((await order(1, 1, { calculate: true })).code).toBe(92002)
  const { data: detail } = await server.call('/kestweb/order/detail', { token, id: data.id })
  expect(detail).toMatchObject({
    orderInfo: { statusStr: '已完成', isEnd: true, amountReal: 12.5 },
  })
})

test('a cancelled order gives its points back', async () => {
  // Adds the cup to the goods already loaded, since loading removes nothing. Its 30 points are
  // taken when the order is made, while the 8 yuan wait for `pay`.
  loadGoods(server.db, [{ id: 2, title: '茶杯', price: '8.00', score: 30 }])
  grantScore(server.db, uid, 30, '测试')
  const { data } = await order(2)
  expect(holds().score).toBe(0)
  const close = () => server.call('/kestweb/order/close', { token, orderId: data.id })
  // The second closing must fail, or the points would come back twice and leave 60.
  expect([(await close()).code, (await close()).code === 0]).toEqual([0, false])
  expect(holds().score).toBe(30)
  expect((await pay(data.id)).msg).toBe('订单已关闭')
})

test('an after-sale case is filed once, seen by the shop and withdrawn', async () => {
  changePurse(server.db, uid, { kind: 'recharge', cents: 6000 })
  // Goods that come as a parcel are refused without a recipient, before an order exists.
  expect((await order(3)).msg).toBe('请选择收货地址')
  const orderId = (await order(3, 1, { linkMan: '小林' })).data.id
  const refund = (step: string, more = {}) =>
    server.call(`/kestweb/order/refundApply/${step}`, { token, orderId, ...more })
  // With the same reason, two calls send exactly the same case; another reason makes it a
  // different one.
  const apply = (reason = '质量问题') =>
    refund('apply', { type: 1, reason, pic: '/files/a.png,/files/b.png' })
  expect((await apply()).msg).toBe('订单还没有付款')
  await pay(orderId)
  // Sent again after a lost answer it is the same one; another one has to wait.
  expect([(await apply()).code, (await apply()).code, (await apply('不想要了')).code]).toEqual([
    0, 0, 20018,
  ])
  const status = async () =>
    (await server.call('/kestweb/order/detail', { token, id: orderId })).data
  expect(await status()).toMatchObject({ orderInfo: { refundStatus: 1 } })
  // The pictures were sent as one string with a comma and come back as a list of two.
  expect((await refund('info')).data).toMatchObject([
    { baseInfo: { typeStr: '退款退货', statusStr: '待处理' }, pics: [{ pic: '/files/a.png' }, {}] },
  ])
  // Withdrawing works once; after that there is no open case, and the order looks as if none had
  // been filed.
  expect([(await refund('cancel')).code, (await refund('cancel')).code]).toEqual([0, 700])
  expect(await status()).toMatchObject({ orderInfo: { refundStatus: 0, hasRefund: false } })
})

test('an answer belongs to the one who paid for it and is good once', async () => {
  grantScore(server.db, uid, 5, '测试')
  changePurse(server.db, uid, { kind: 'recharge', cents: 100 })
  const answer = (await order(AI)).data.id
  const other = (await order(CONVERT)).data.id
  await pay(other)
  // A stranger's try and an order for other goods must both fail without using the answer up,
  // because the payer's own call right after them has to succeed.
  expect(() => useAnswer(server.db, server.person().uid, answer)).toThrow()
  expect(() => useAnswer(server.db, uid, other)).toThrow()
  useAnswer(server.db, uid, answer)
  expect(() => useAnswer(server.db, uid, answer)).toThrow('订单无效或已使用')
})

describe('a payment from outside', () => {
  // Opens a payment: `outTradeId` is for asking about its status, and `codeUrl` shows the page on
  // GET and pays on POST. Without an order, `nextAction` is empty. The name carries markup to show
  // that the page escapes it.
  const start = (money: string, orderId?: number) =>
    server.call<{ outTradeId: string; codeUrl: string }>('/kestweb/pay/wx/qrcode', {
      token,
      money,
      payName: '<b>积分</b>',
      nextAction: orderId ? JSON.stringify({ type: 0, id: orderId }) : '',
    })
  const status = async (outTradeId: string) =>
    (await server.call('/kestweb/pay/query', { token, outTradeId })).data

  test('pays the order behind it, once', async () => {
    // 3.20 yuan in the purse and 6.80 from outside make up the price of 10 yuan, so the balance
    // ends at exactly 0.
    changePurse(server.db, uid, { kind: 'recharge', cents: 320 })
    const { data: made } = await order(1402902)
    const { data } = await start('6.80', made.id)
    expect(await status(data.outTradeId)).toEqual({ status: 0 })
    const page = await (await server.app.request(data.codeUrl)).text()
    expect(page).toContain('模拟支付')
    expect(page).toContain('&lt;b&gt;积分')
    expect(page).toContain('¥6.80')
    await server.app.request(data.codeUrl, { method: 'POST' })
    // The same payment reported again must change nothing; booked twice, it would leave 6.80 in
    // the balance.
    await server.app.request(data.codeUrl, { method: 'POST' })
    expect(await status(data.outTradeId)).toEqual({ status: 1 })
    expect(holds()).toEqual({ balance: 0, score: 400 })
  })

  test('keeps the money in the balance when the order is gone meanwhile, and says so', async () => {
    const { data: made } = await order(CONVERT)
    const { data } = await start('1', made.id)
    // Closed after the payment was opened but before it is made, so the money arrives with no
    // order left to pay.
    await server.call('/kestweb/order/close', { token, orderId: made.id })
    await server.app.request(data.codeUrl, { method: 'POST' })
    expect(holds()).toEqual({ balance: 1, score: 0 })
    const asked = await server.call('/kestweb/pay/query', { token, outTradeId: data.outTradeId })
    expect(asked.msg).toContain('钱已存入您的余额')
  })

  test('is never asked for an order that needs none', async () => {
    changePurse(server.db, uid, { kind: 'recharge', cents: 100 })
    const { data: made } = await order(CONVERT)
    await pay(made.id)
    expect((await start('1', made.id)).code).toBe(20011)
    // This order belongs to another person, while `start` sends the token of this one.
    const { data: other } = await server.call<{ id: number }>('/kestweb/order/create', {
      token: server.person().token,
      goodsJsonStr: JSON.stringify([{ goodsId: CONVERT, number: 1 }]),
    })
    expect((await start('1', other.id)).code).toBe(700)
  })

  test('is never asked for what another order has brought already', async () => {
    changePurse(server.db, uid, { kind: 'recharge', cents: 1250 })
    const { data: left } = await order(1)
    const { data: paid } = await order(1)
    await pay(paid.id)
    // The order itself is still unpaid, but the book is already owned; the refusal has to come
    // before money is asked for, not after it.
    expect((await start('12.50', left.id)).code).toBe(92002)
  })

  // "0" is well formed and `toCents` reads it as 0 cents; the other four are no amounts at all.
  test.each(['0', '-5', '1.234', 'abc', ''])('of "%s" yuan is refused', async (money) => {
    expect((await start(money)).code).not.toBe(0)
  })
})

test('checking in gives points once a day, a coupon once ever', async () => {
  const signed = () => server.call('/kestweb/score/today-signed', { token })
  const sign = () => server.call('/kestweb/score/sign', { token })
  expect((await signed()).code).toBe(700)
  expect([(await sign()).code, (await sign()).code === 0]).toEqual([0, false])
  expect((await signed()).code).toBe(0)
  // The spaces imitate a number pasted carelessly; the exchange has to accept it all the same.
  const number = ` ${issueVoucher(server.db, 60)} `
  const exchange = () => server.call('/kestweb/score/exchange', { token, number })
  expect([(await exchange()).code, (await exchange()).msg]).toEqual([
    0,
    '这张积分券你已经兑换过，积分已到账',
  ])
  expect(holds().score).toBe(65)
  const { data } = await server.call('/kestweb/score/logs', { token, pageSize: 1 })
  // 5 points for checking in and 60 from the coupon make 65. With one row to a page the two
  // entries fill two pages, the newest first.
  expect(data).toMatchObject({ totalRow: 2, totalPage: 2, result: [{ score: 60, scoreLeft: 65 }] })
  // The answers in this loop aren't looked at; with the two tries above they make six, and the
  // seventh at the latest must be turned away.
  for (let count = 0; count < 4; count++) await exchange()
  // Who tries one number after the other soon waits.
  expect((await exchange()).code).toBe(429)
})

test('one address is the default; others’ addresses stay out of reach', async () => {
  const base = { linkMan: '小林', mobile: '13800138001', address: '科苑路 1 号', isDefault: true }
  const add = (more = {}) =>
    server.call<{ id: number }>('/kestweb/user/shipping-address/add', { token, ...base, ...more })
  const first = (await add({ provinceId: 440000, cityId: 440300, districtId: 440305 })).data.id
  // Sent again after a lost answer, it stands there once.
  expect((await add()).data).toEqual((await add()).data)
  // The later address was added as default too, so this call has to move the mark back to the
  // first. It sends no other fields, and the region must survive that.
  await server.call('/kestweb/user/shipping-address/update', { token, id: first, isDefault: true })
  const { data } = await server.call('/kestweb/user/shipping-address/default/v2', { token })
  expect(data).toMatchObject({ info: { id: first, provinceStr: '广东省', areaStr: '南山区' } })
  const stranger = server.person().token
  const stolen = await server.call('/kestweb/user/shipping-address/detail/v2', {
    token: stranger,
    id: first,
  })
  // The same code as for something that isn't there, so the answer doesn't tell a stranger that
  // the address exists.
  expect(stolen.code).toBe(700)
  const { data: cities } = await server.call('/common/region/v2/child', { pid: 440000 })
  expect(cities).toContainEqual({ id: 440300, name: '深圳市' })
})
