/*
 * Drives the shop as its pages and its staff do: orders are placed, paid, refunded and exchanged
 * over HTTP, and the results are read from answers, balances and database rows. Each test gets a
 * fresh server with three kinds of goods and one buyer holding 1000 yuan, so the expected sums can
 * be worked out by hand. Some steps go straight to functions such as `endOrders`, `refundOrder`
 * and `decideRefund`, either to set the clock or to act as the shop. Hand-picked cases come first,
 * then a long random run that compares purses, points, stock and coupons with what the orders say
 * should be there. Amounts handed to `changePurse` are cents, while answers and `balance` are in
 * yuan.
 */
import { beforeEach, expect, test } from 'vitest'
import { allows, orderSteps, type OrderStep } from '../../src/shop/core/orderStates.ts'
import { testServer } from '../testing.ts'
import { printCard } from './coupons.ts'
import { loadGoods, piecesLeft } from './goods.ts'
import { balances, changePurse } from './money.ts'
import { endOrders, factsOf, holds, type Order } from './orders.ts'
import { refundOrder } from './refundOrder.ts'
import { decideRefund } from './refunds.ts'

const NOTEBOOK = 1
const TIP = 2
const BOOK = 3
/**
 * Only green carries an `extra`, so a green notebook costs 29.90 + 0.10 = 30.00 yuan. Many of the
 * sums below rest on this round price.
 */
const properties = [
  {
    id: 11,
    name: '颜色',
    values: [
      { id: 111, name: '蓝' },
      { id: 112, name: '绿', extra: '0.10' },
    ],
  },
]
const additions = [
  { id: 21, name: '刻字', type: 0, items: [{ id: 211, name: '刻名字', price: '0.20' }] },
]
/**
 * Sent with each order made by `create`, because `createOrder` refuses delivered goods without a
 * `linkMan`.
 */
const address = { linkMan: '小林', mobile: '13800138001', address: '科苑路 1 号' }

let server: ReturnType<typeof testServer>
let buyer: { uid: number; token: string }

// Everything is built anew before each test. Some tests therefore query `shopOrder` without a
// condition and count on finding their single order.
beforeEach(() => {
  server = testServer()
  buyer = server.person('买家')
  loadGoods(server.db, [
    {
      id: NOTEBOOK,
      title: '手账',
      price: '29.90',
      categoryId: 1,
      commission: '2.00',
      delivered: true,
      stores: { '11:111': 1, '11:112': 5 },
      properties,
      additions,
    },
    { id: TIP, title: '打赏', price: '1.00', commission: '1.00', fractions: true },
    { id: BOOK, title: '电子书', price: '5.00', once: true, categoryId: 1 },
  ])
  // These 100,000 cents are the 1000 yuan from which the expected balances are reckoned, such as
  // 1000 - 60 = 940.
  changePurse(server.db, buyer.uid, { kind: 'recharge', cents: 100_000 })
})

type Made = { id: number; amountReal: number; amountLogistics: number; couponAmount: number }
/**
 * `line` may override the number of 1, and `more` is spread last, so a `goodsJsonStr` given there
 * replaces the single line with a whole basket.
 */
const create = (line: object, more = {}, token = buyer.token) =>
  server.call<Made>('/kestweb/order/create', {
    token,
    goodsJsonStr: JSON.stringify([{ number: 1, ...line }]),
    ...address,
    ...more,
  })
const pay = (orderId: number, token = buyer.token) =>
  server.call('/kestweb/order/pay', { token, orderId })
const order = (id: number) =>
  server.db.prepare('SELECT status FROM shopOrder WHERE id = ?').pluck().get(id)
/**
 * Gives yuan: a purse charged with 10,000 cents reads as 100 here.
 */
const balance = (uid = buyer.uid) => balances(server.db, uid).balance

test('variant, add-on, freight and coupon make the price; nobody pays another one', async () => {
  const green = { goodsId: NOTEBOOK, propertyChildIds: ',11:112' }
  expect((await create({ goodsId: NOTEBOOK })).msg).toBe('请选择规格')
  // The second pair names a property that the notebook doesn't have, which is refused rather than
  // ignored.
  expect((await create({ ...green, propertyChildIds: ',11:112,12:1' })).code).toBe(400)
  const card = printCard(server.db, { name: '新人券', money: 500, threshold: 3000 })
  // A printed card is one string: eight characters of number, then the password.
  const [number, pwd] = [card.slice(0, 8), card.slice(8)]
  const exchange = { token: buyer.token, number, pwd }
  expect((await server.call('/kestweb/discounts/exchange', { ...exchange, pwd: '1' })).code).toBe(
    20002,
  )
  expect((await server.call('/kestweb/discounts/exchange', exchange)).code).toBe(0)
  // The answer may have got lost: once more changes nothing.
  expect((await server.call('/kestweb/discounts/exchange', exchange)).code).toBe(0)

  const engraved = { ...green, goodsAdditionList: [{ pid: 21, id: 211 }] }
  // 29.90 + 0.10 for green + 0.20 for the engraving = 30.20, which reaches the coupon's threshold
  // of 30. With 8 freight and 5 off, 33.20 is left to pay.
  const { data } = await create(engraved, { couponPriority: true })
  expect(data).toMatchObject({ amountReal: 33.2, amountLogistics: 8, couponAmount: 5 })
  // Two green ones come to 60.00 and carry no freight. The coupon isn't offered, because the order
  // above took it when it was made, although nobody has paid yet.
  const two = await create({ ...green, number: 2 }, { calculate: true })
  expect(two.data).toMatchObject({ amountReal: 60, amountLogistics: 0 })
  // The coupon is free again once the order is closed.
  expect(two.data).not.toHaveProperty('couponUserList')
  // `closeOrder` hands the coupon back in the same transaction that closes the order, so the same
  // question now lists it.
  await server.call('/kestweb/order/close', { token: buyer.token, orderId: data.id })
  const again = await create({ ...green, number: 2 }, { calculate: true })
  expect(again.data).toMatchObject({ couponUserList: [{ money: 5, moneyHreshold: 30 }] })
})

test('thousands of full baskets in a list keep nobody waiting', async () => {
  const { token } = buyer
  loadGoods(server.db, [{ id: 9, title: '明信片', price: '1', categoryId: 1 }])
  const goodsJsonStr = JSON.stringify(
    Array.from({ length: 100 }, () => ({ goodsId: 9, number: 1 })),
  )
  // No `pageKey` is sent, so each of the 55 calls makes an order of its own with 100 lines.
  for (let count = 0; count < 55; count += 1) {
    await server.call('/kestweb/order/create', { token, goodsJsonStr })
  }
  const list = await server.call<{ orderList: object[]; goodsMap: object }>('/kestweb/order/list', {
    token,
  })
  // The list stops at 51 of the 55 orders, and the map of goods covers the same number of orders.
  expect(list.data.orderList).toHaveLength(51)
  expect(Object.keys(list.data.goodsMap)).toHaveLength(51)
})

test('two people want the last piece: one gets it, the other keeps the money', async () => {
  const other = server.person()
  changePurse(server.db, other.uid, { kind: 'recharge', cents: 10_000 })
  const blue = { goodsId: NOTEBOOK, propertyChildIds: ',11:111' }
  // Both orders succeed although one blue notebook is left: making an order only checks the stock,
  // and paying takes from it.
  const mine = await create(blue)
  const theirs = await create(blue, {}, other.token)
  // Each payment is one synchronous transaction, so the second sees the stock already at 0.
  // `needPayable` refuses it before the purse is touched, which is why the other person still has
  // the full 100.
  const paid = await Promise.all([pay(mine.data.id), pay(theirs.data.id, other.token)])
  expect(paid.map(({ msg }) => msg)).toEqual(['success', '库存不足'])
  expect(balance(other.uid)).toBe(100)
  expect((await create(blue)).msg).toBe('手账库存不足')
})

test('who asks for no page of goods gets the whole shelf', async () => {
  const shelf = Array.from({ length: 30 }, (_, at) => ({
    id: 100 + at,
    title: `丛书 ${at}`,
    price: '1',
  }))
  loadGoods(
    server.db,
    shelf.map((book) => ({ ...book, categoryId: 9 })),
  )
  // None of the goods from the setup has this word in its title, so the 30 books are the whole
  // expected result; no default page size may cut it.
  const { data } = await server.call<{ result: unknown[] }>('/kestweb/shop/goods/list/v2', {
    nameLike: '丛书',
  })
  expect(data.result).toHaveLength(30)
})

test('one opened order page makes one order, however often it asks', async () => {
  const green = { goodsId: NOTEBOOK, propertyChildIds: ',11:112' }
  const ask = (more = {}) => create({ ...green, ...more }, { pageKey: 'page-1' })
  // The lookup by `pageKey` and the insert share one transaction, so even two simultaneous
  // requests end with the same order.
  const [first, second] = await Promise.all([ask(), ask()])
  expect(second.data).toEqual(first.data)
  // Another number gives another wish hash. The former order is still unpaid, so `madeBefore`
  // closes it and frees the key for a new one.
  const changed = await ask({ number: 2 })
  expect(changed.data.id).not.toBe(first.data.id)
  expect((await pay(first.data.id)).msg).toBe('订单已关闭')
  await pay(changed.data.id)
  // The wish differs again, but this order is paid, and a paid order is returned whatever is
  // wanted now. Otherwise a late repeat from the page would order twice. Only the 60 yuan for two
  // pieces have left the balance.
  expect((await ask()).data.id).toBe(changed.data.id)
  expect(balance()).toBe(940)
})

test('a shared link earns its sharer a reward, one’s own link nothing; a tip may be 2.35 yuan', async () => {
  const sharer = server.person('分享者')
  const green = { goodsId: NOTEBOOK, propertyChildIds: ',11:112', number: 3 }
  // Three pieces at 2.00 commission each make a reward of 6 yuan, kept on the order line until the
  // order ends.
  const shared = await create({ ...green, inviter_id: String(sharer.uid) })
  await pay(shared.data.id)
  await pay((await create({ ...green, number: 1, inviter_id: String(buyer.uid) })).data.id)
  // Not before the goods can't be returned any more.
  server.db.exec(`UPDATE shopOrder SET status = 3, dateReceive = '2027-01-01 09:00:00'`)
  // One minute short of seven days after receipt: the order stays at 3 and nothing is due. Two
  // minutes later it moves to 4 and the 6 yuan are paid out. The offset in the date matters, since
  // `dateReceive` is stored as local time without one.
  endOrders(server.db, Date.parse('2027-01-08T08:59:00+08:00'))
  expect([balance(sharer.uid), order(shared.data.id)]).toEqual([0, 3])
  endOrders(server.db, Date.parse('2027-01-08T09:01:00+08:00'))
  expect([balance(sharer.uid), order(shared.data.id)]).toEqual([6, 4])
  // A tip isn't delivered, so payment ends its order at once and the reward is due immediately: 6
  // + 2.35 = 8.35.
  const tip = await create({ goodsId: TIP, number: 2.35, inviter_id: sharer.uid })
  await pay(tip.data.id)
  expect(balance(sharer.uid)).toBe(8.35)
  for (const number of [-50, 0, 0.001, 'x']) {
    // The value is passed as the message, so a failure tells which of the four numbers got
    // through.
    expect((await create({ goodsId: TIP, number })).code, String(number)).toBe(400)
  }
  // The reward is spent when the goods come back: the sharer owes it.
  const spent = await create({ goodsId: BOOK }, {}, sharer.token)
  await pay(spent.data.id, sharer.token)
  // `refundOrder` asks only that the order is paid and not yet refunded, so it also works on one
  // that has ended, for which a buyer could no longer apply.
  refundOrder(server.db, shared.data.id)
  // 8.35 - 5.00 for the book - 6.00 taken back = -2.65. Taking back a reward may push the purse
  // below zero.
  expect(balance(sharer.uid)).toBe(-2.65)
  expect(() => refundOrder(server.db, shared.data.id)).toThrow('订单已退款')
  const { data: logs } = await server.call<{ result: { amount: number; behavior: 0 | 1 }[] }>(
    '/kestweb/user/cashLog/v2',
    { token: sharer.token, types: '6,7,120,2,4,5,110' },
  )
  // The log gives amounts without a sign, and `behavior` 1 marks money going out. Adding yuan as
  // floating-point numbers is inexact, hence the comparison by closeness.
  const sum = logs.result.reduce(
    (all, { amount, behavior }) => all + (behavior ? -amount : amount),
    0,
  )
  expect(sum).toBeCloseTo(-2.65)
})

test('of three pieces one comes back, and then the rest; no cent too much', async () => {
  loadGoods(server.db, [
    { id: 5, title: '灯', price: '33.33', delivered: true, vop: 9, stores: 9, commission: '1.00' },
  ])
  const card = printCard(server.db, { name: '券', money: 1000, threshold: 0 })
  const exchange = { token: buyer.token, number: card.slice(0, 8), pwd: card.slice(8) }
  await server.call('/kestweb/discounts/exchange', exchange)
  const sharer = server.person()
  const line = { goodsId: 5, number: 3, inviter_id: sharer.uid }
  // Three at 33.33 are 99.99, less the coupon of 10, so 89.99 is paid. The price doesn't divide
  // evenly by the coupon's share, which is what puts the rounding to the test.
  const { data } = await create(line, { couponPriority: true })
  await pay(data.id)
  const giveBack = async (skuNum: number) => {
    const form = {
      token: buyer.token,
      orderId: data.id,
      type: 10,
      reason: '质量问题',
      skuId: 5,
      skuNum,
    }
    expect((await server.call('/kestweb/order/refundApply/apply', form)).code).toBe(0)
    decideRefund(server.db, data.id, true)
    // This test has a single order, so no condition is needed. The local name hides the helper
    // `order` above.
    const order = server.db.prepare('SELECT status FROM shopOrder').pluck().get()
    return [balance(), piecesLeft(server.db, 5), balance(sharer.uid), order]
  }
  // One piece is 33.33 less a third of the coupon, 3.33, rounded to 30.00: 1000 - 89.99 + 30.00 =
  // 940.01. Stock goes from 6 to 7, and the order stays at 1 because two pieces are still out.
  expect(await giveBack(1)).toEqual([940.01, 7, 0, 1])
  // Five are asked for but two are left, so `take` caps the count and the return completes the
  // order. The last part is what remains of the payment, 89.99 - 30.00 = 59.99, not a newly
  // rounded share, so the balance comes back to exactly 1000.
  expect(await giveBack(5)).toEqual([1000, 9, 0, 4])
})

test('who has spent the points of an order can’t give it back, and both sides are told', async () => {
  const pack = { id: 6, title: '100积分', price: '3.00', categoryId: 1, givesScore: 100 }
  loadGoods(server.db, [pack])
  const notebook = { goodsId: NOTEBOOK, number: 1, propertyChildIds: '11:112' }
  const goodsJsonStr = JSON.stringify([notebook, { goodsId: 6, number: 1 }])
  const { data } = await create({}, { goodsJsonStr })
  await pay(data.id)
  // The order gave 100 points and 99 are left, so the refund, which has to take 100, is refused by
  // the purse.
  changePurse(server.db, buyer.uid, { kind: 'order', score: -1 })
  const asked = { token: buyer.token, orderId: data.id }
  const apply = () =>
    server.call('/kestweb/order/refundApply/apply', { ...asked, type: 0, reason: '空包裹' })
  await apply()
  const before = balance()
  // The error is thrown only after the transaction has committed. Thrown inside, it would roll
  // back the case's new state too, and the buyer would never see the reason checked below.
  expect(() => decideRefund(server.db, data.id, true)).toThrow('积分已经用掉')
  const state = async () =>
    (await server.call<object[]>('/kestweb/order/refundApply/info', asked)).data[0]
  expect(await state()).toMatchObject({ baseInfo: { statusStr: '其中的积分已经用掉，不能退款' } })
  expect(balance()).toBe(before)
  // They may buy the missing ones and ask again.
  changePurse(server.db, buyer.uid, { kind: 'grant', score: 1 })
  // The earlier case is no longer open, so the same application counts as a new one instead of a
  // repeat.
  expect((await apply()).code).toBe(0)
  decideRefund(server.db, data.id, true)
  expect(balance()).toBe(1000)
})

test('the shop is shown no picture of a buyer that lies elsewhere', async () => {
  const { data } = await create({ goodsId: NOTEBOOK, propertyChildIds: '11:112' })
  await pay(data.id)
  const asked = { token: buyer.token, orderId: data.id, type: 0, reason: '空包裹' }
  const apply = async (pic: string) =>
    (await server.call('/kestweb/order/refundApply/apply', { ...asked, pic })).code
  // One foreign address among good ones is enough to refuse the whole application. That the next
  // call succeeds also shows that this one left no open case behind.
  expect(await apply('/files/a.jpg,https://elsewhere.example/a.jpg')).toBe(400)
  expect(await apply('/files/a.jpg,/files/b.jpg')).toBe(0)
})

test('one returned piece is paid back once, though the same goods stand in two lines', async () => {
  loadGoods(server.db, [{ id: 5, title: '灯', price: '30.00', delivered: true, vop: 9 }])
  const two = JSON.stringify([
    { goodsId: 5, number: 1 },
    { goodsId: 5, number: 1 },
  ])
  server.db.exec('UPDATE goods SET categoryId = 1')
  const { data } = await create({}, { goodsJsonStr: two })
  await pay(data.id)
  const asked = { orderId: data.id, type: 10, reason: '质量问题', skuId: 5, skuNum: 1 }
  await server.call('/kestweb/order/refundApply/apply', { token: buyer.token, ...asked })
  // `take` counts down one shared `wanted`: the first line gives its piece and the second gives 0.
  // Matching by goods alone would return both and leave 1000 instead of 1000 - 60 + 30 = 970.
  decideRefund(server.db, data.id, true)
  expect(balance()).toBe(970)
})

test('a tip takes no coupon and no other goods along: neither makes money for its receiver', async () => {
  const card = printCard(server.db, { name: '券', money: 500, threshold: 0 })
  const exchange = { token: buyer.token, number: card.slice(0, 8), pwd: card.slice(8) }
  await server.call('/kestweb/discounts/exchange', exchange)
  const tip = { goodsId: TIP, number: 5, inviter_id: server.person().uid }
  // The coupon is worth 5 yuan and has no threshold, so it could have covered the whole tip while
  // the receiver still earned from it. The price stays at 5.
  expect((await create(tip, { couponPriority: true })).data).toMatchObject({ amountReal: 5 })
  const notebook = { goodsId: NOTEBOOK, number: 1, propertyChildIds: '11:112' }
  const both = await create({}, { goodsJsonStr: JSON.stringify([notebook, tip]) })
  expect(both.msg).toBe('这种商品请单独下单')
})

test('a reward is never more than what a coupon leaves to pay', async () => {
  loadGoods(server.db, [{ id: 5, title: '课', price: '6.00', categoryId: 1, commission: '4.00' }])
  const card = printCard(server.db, { name: '券', money: 500, threshold: 0 })
  const exchange = { token: buyer.token, number: card.slice(0, 8), pwd: card.slice(8) }
  await server.call('/kestweb/discounts/exchange', exchange)
  const sharer = server.person()
  await pay(
    (await create({ goodsId: 5, inviter_id: sharer.uid }, { couponPriority: true })).data.id,
  )
  // The course costs 6.00 and the coupon leaves 1.00 to pay, so the commission of 4.00 shrinks to
  // 1. It arrives at once because nothing has to be delivered.
  expect([balance(), balance(sharer.uid)]).toEqual([999, 1])
})

test('what was given back counts as not bought, and can be bought again', async () => {
  const { data } = await create({ goodsId: BOOK })
  await pay(data.id)
  const asked = async (statusBatch: string) =>
    (await server.call('/kestweb/order/list', { token: buyer.token, goodsId: BOOK, statusBatch }))
      .code
  expect([holds(server.db, buyer.uid, BOOK), await asked('1,2,3,4')]).toEqual([true, 0])
  refundOrder(server.db, data.id)
  // A refunded order has status 4 and so falls within the asked range, yet it no longer counts as
  // bought, and the list answers 700. The wider range that includes 0 still finds it.
  expect([holds(server.db, buyer.uid, BOOK), await asked('1,2,3,4')]).toEqual([false, 700])
  expect(await asked('0,1,2,3,4')).toBe(0)
  // The book can be had only once, so this would be refused if `holds` still counted the refunded
  // order.
  expect((await create({ goodsId: BOOK })).code).toBe(0)
})

/** The same steps at each run. */
function randomOf(seed: number) {
  let state = seed
  return (below: number) => {
    // The state stays below the modulus, so dividing by it gives a fraction under 1 and the result
    // lies between 0 and `below` - 1. Seed 7 leads to 1,282,168,116, a fraction of about 0.597,
    // and with `below` 12 that gives 7.
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648
    return Math.floor((state / 2_147_483_648) * below)
  }
}

test('after 1000 random steps no cent, no point, no coupon and no piece is missing or too much', async () => {
  const { db, call, app } = server
  const random = randomOf(7)
  // An empty list gives `undefined` despite the type. That happens while no orders exist, so
  // `step` reads the order with `?.`.
  const pick = <T>(list: T[]) => list[random(list.length)]!
  loadGoods(db, [{ id: 4, title: '茶', price: '6.66', score: 3, stores: 40, delivered: true }])
  const people = [buyer, server.person('甲'), server.person('乙')]
  // The buyer has these 200 yuan on top of the 1000 from the setup; the totals at the end count
  // both.
  for (const { uid } of people) changePurse(db, uid, { kind: 'grant', cents: 20_000, score: 60 })
  for (const { token } of people) {
    const card = printCard(db, { name: '券', money: 300, threshold: 0 })
    await call('/kestweb/discounts/exchange', {
      token,
      number: card.slice(0, 8),
      pwd: card.slice(8),
    })
  }
  const boss = server.person('店主', true)
  const xtoken = (await call<{ token: string }>('/login/token', { token: boss.token })).data.token
  const codes: string[] = []
  // Order ids are drawn at random and say nothing about age, so the newest are found by
  // `orderLine.id`. Staying with the last twelve makes steps meet on the same orders.
  const newest = db.prepare(
    `SELECT shopOrder.* FROM shopOrder JOIN orderLine ON orderId = shopOrder.id
     ORDER BY orderLine.id DESC LIMIT 12`,
  )
  const goods = [
    { goodsId: NOTEBOOK, propertyChildIds: '11:112' },
    { goodsId: 4 },
    { goodsId: BOOK },
  ]

  const admin = (path: string, fields: Record<string, string>) =>
    app.request(`/user/apiExtOrder/${path}`, {
      method: 'POST',
      headers: { 'X-Token': xtoken },
      body: new URLSearchParams(fields),
    })
  async function step() {
    const me = pick(people)
    const order = pick(newest.all() as Order[])
    // The caller is either a random person or the order's owner, so both permitted and foreign
    // requests occur. Without any order yet, id 0 is sent.
    const own = {
      token: pick([me, people.find(({ uid }) => uid === order?.uid) ?? me]).token,
      orderId: order?.id ?? 0,
    }
    // Creating and paying have two numbers of the twelve each, so they come up twice as often as
    // any other step.
    switch (random(12)) {
      case 0:
      case 1: {
        const line = { ...pick(goods), number: 1 + random(3), inviter_id: pick(people).uid }
        // With 60 keys, pages repeat themselves, which exercises finding, closing and replacing a
        // former order. Keys are looked up per person, so two people may use the same one.
        return create(line, { couponPriority: random(2) > 0, pageKey: `p${random(60)}` }, me.token)
      }
      case 2:
      case 3:
        return call('/kestweb/order/pay', own)
      case 4:
        return call('/kestweb/order/close', own)
      case 5:
        return admin('fahuo', {
          id: String(own.orderId),
          expressCompanyId: '57',
          number: 'SF',
          maskMobile: '8001',
        })
      case 6:
        return call('/kestweb/order/delivery', own)
      case 7:
        return call('/kestweb/order/refundApply/apply', {
          ...own,
          type: random(3),
          reason: '质量问题',
        })
      case 8:
        return call('/kestweb/order/refundApply/cancel', own)
      case 9:
        // Two in three decisions agree, so refunds and exchanges outnumber refusals.
        return admin('refundDecide', { id: String(own.orderId), agree: String(random(3) > 0) })
      case 10: {
        const nextAction = JSON.stringify({ type: 0, id: own.orderId })
        // The amount needn't match the order's price: arrived money goes to the balance first, and
        // the order is then paid from there if it still can be.
        const form = { ...own, money: '9.90', nextAction }
        const { data } = await call<{ codeUrl: string } | null>('/kestweb/pay/wx/qrcode', form)
        return data && codes.push(data.codeUrl)
      }
      default:
        // Reports of payments come late, twice and in any order.
        return codes.length && app.request(pick(codes), { method: 'POST' })
    }
  }
  // Two steps run at a time, 500 rounds in all. Most may be refused by the order's state; what
  // counts is that a refusal leaves nothing half done.
  for (let done = 0; done < 1000; done += 2) await Promise.all([step(), step()])

  const one = (text: string, ...values: unknown[]) =>
    db
      .prepare(text)
      .pluck()
      .get(...values) as number
  for (const { uid } of people) {
    const { cents, score } = db
      .prepare('SELECT cents, score FROM purse WHERE uid = ?')
      .get(uid) as {
      cents: number
      score: number
    }
    // Purse and log are stored separately, so a change that reached only one of them shows up
    // here, person by person.
    expect(one('SELECT sum(cents) FROM purseLog WHERE uid = ?', uid)).toBe(cents)
    expect(one('SELECT sum(score) FROM purseLog WHERE uid = ?', uid)).toBe(score)
  }
  // Paid and not refunded. No application in this run names pieces, so each refund is of a whole
  // order and `refundedCents` needn't be considered.
  const kept = 'status > 0 AND dateRefund IS NULL'
  const came = one("SELECT sum(cents) FROM purseLog WHERE kind IN ('recharge', 'grant')")
  const arrived = one('SELECT coalesce(sum(cents), 0) FROM payment WHERE status = 1')
  expect(came).toBe(100_000 + 3 * 20_000 + arrived)
  const spent = one(`SELECT sum(cents) FROM shopOrder WHERE ${kept}`)
  // Refunded orders also end with status 4, so `kept` is needed besides the status to leave out
  // rewards that were taken back.
  const rewards = one(
    `SELECT sum(reward) FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE status = 4 AND ${kept}`,
  )
  // Rewards are added because the shop pays them: the buyer's order has already been subtracted in
  // full.
  expect(one('SELECT sum(cents) FROM purse')).toBe(came - spent + rewards)
  // Points are taken when an order is made, so unpaid orders count here, unlike with money. Closed
  // orders, at -1, and refunded ones have given theirs back.
  const points = one(`SELECT sum(score) FROM shopOrder WHERE status >= 0 AND dateRefund IS NULL`)
  expect(one('SELECT sum(score) FROM purse')).toBe(3 * 60 - points)
  // The notebook starts with 1 blue and 5 green pieces, hence 6. Stock moves at payment and refund
  // but not at an exchange, so pieces in kept orders are all that may be gone.
  for (const [goodsId, first] of [
    [NOTEBOOK, 6],
    [4, 40],
  ] as const) {
    const sold = one(
      `SELECT coalesce(sum(number), 0) FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
       WHERE goodsId = ? AND ${kept}`,
      goodsId,
    )
    expect(piecesLeft(db, goodsId)).toBe(first - sold)
  }
  // Each person exchanged one card. All three coupons must still exist, and none may remain tied
  // to an order that was closed or refunded.
  expect(one('SELECT count(*) FROM coupon')).toBe(3)
  expect(
    one(`SELECT count(*) FROM coupon JOIN shopOrder ON shopOrder.id = orderId
         WHERE status < 0 OR dateRefund IS NOT NULL`),
  ).toBe(0)
  // The steps really came to something.
  expect(one('SELECT count(*) FROM shopOrder WHERE dateRefund IS NOT NULL')).toBeGreaterThan(1)
  expect(one('SELECT count(*) FROM payment WHERE status = 1')).toBeGreaterThan(1)
})

test('who may do what, in each state', () => {
  // The names come out in the order of the keys in `orderSteps`, and `toEqual` minds the order, so
  // rearranging that table means rearranging the lists below.
  const may = (status: number, refundStatus = 0) =>
    (Object.keys(orderSteps) as OrderStep[]).filter((name) =>
      allows({ status, refundStatus, isEnd: status === 4 }, name),
    )
  expect(may(-1)).toEqual(['delete'])
  expect(may(0)).toEqual(['pay', 'close'])
  expect(may(1)).toEqual(['apply', 'ship'])
  expect(may(2)).toEqual(['confirm', 'apply'])
  // An open case replaces `apply` with withdrawing and the three decisions, but the buyer can
  // still confirm receipt.
  expect(may(2, 1)).toEqual(['confirm', 'withdraw', 'refund', 'exchange', 'refuse'])
  expect(may(4)).toEqual([])
})

test('an exchange sends the goods once more; a refused case leaves the order as it was', async () => {
  const { data } = await create({ goodsId: NOTEBOOK, propertyChildIds: '11:112' })
  await pay(data.id)
  const apply = { token: buyer.token, orderId: data.id, type: 2, reason: '质量问题' }
  const order = () => server.db.prepare('SELECT * FROM shopOrder').get() as Order
  await server.call('/kestweb/order/refundApply/apply', apply)
  decideRefund(server.db, data.id, false)
  expect(factsOf(server.db, order())).toMatchObject({ status: 1, refundStatus: 0 })
  // Starting from 3 makes the effect of the exchange visible, as it leads back to 1, where the
  // goods wait to be sent.
  server.db.exec('UPDATE shopOrder SET status = 3')
  await server.call('/kestweb/order/refundApply/apply', apply)
  decideRefund(server.db, data.id, true)
  expect(order()).toMatchObject({ status: 1, dateRefund: null })
  // With no open case left, the type falls back to 0, which isn't an exchange. The call therefore
  // reaches the check for `refund`, whose refusal is the message expected here.
  expect(() => decideRefund(server.db, data.id, true)).toThrow('没有处理中的售后申请')
})
