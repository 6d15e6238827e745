/*
 * Runs `order` and `payOrder` against the server's own code and database, and reads the purse to
 * see what was really charged. Lost answers are played by a `fetch` that lets the server finish
 * its work and then throws. So a repeated order or payment meets a server that has already handled
 * the first.
 */
import { expect, test, vi } from 'vitest'
import { sql } from '../../server/db'
import { loadGoods } from '../../server/shop/goods'
import { changePurse } from '../../server/shop/money'
import { AI_ANSWER, closeOrder } from '../../server/shop/orders'
import { refundOrder } from '../../server/shop/refundOrder'
import { order } from './order'
import { payOrder } from './payOrder'
import { answerGoods } from './purse'
import { signedIn } from './signedIn.fixture'

function shop() {
  const server = signedIn()
  loadGoods(server.db, [{ id: AI_ANSWER, title: 'AI回答', price: '0', score: 1 }])
  changePurse(server.db, server.uid, { kind: 'grant', score: 50 })
  return server
}

test('however often an answer is lost, the same order is paid once', async () => {
  const { db, app, uid } = shop()
  // Amounts are compared with the balance at the start, so they don't depend on what else the
  // purse held.
  const left = () => sql<number>(db, 'SELECT score FROM purse WHERE uid = ?').pluck().get(uid)!
  const start = left()
  let lost = 0
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await app.request(url, init)
    // The count is lowered at each request and loses nothing once it is at zero or below.
    if (lost-- > 0) throw new TypeError('Failed to fetch')
    return answer
  })
  const form = { goodsJsonStr: answerGoods(), autoDeliver: true }
  const ask = async (purpose = 'answer') => (await order(purpose, form)).data?.id

  lost = 2
  expect([await ask(), await ask()]).toEqual([undefined, undefined])
  // Both requests reached the server, yet only one point is gone: they meant the same order.
  expect(start - left()).toBe(1)
  // One of two at once is the lost order, the other a new one.
  const both = await Promise.all([ask(), ask(), ask('picture')])
  expect(new Set(both).size).toBe(3)
  // One point for the lost order and one for each of the two new ones make three; asking once
  // more, with nothing lost, makes four.
  expect(start - left()).toBe(3)
  expect(both).not.toContain(await ask())
  expect(start - left()).toBe(4)
})

test('an order that is closed or was paid back isn’t given for its name again', async () => {
  const { db, uid } = shop()
  // With a `pageKey` the order is sent directly under that name, so the name stays the same
  // although `autoDeliver` changes.
  const ask = async (autoDeliver: boolean) =>
    (await order('goods', { goodsJsonStr: answerGoods(), autoDeliver, pageKey: 'page' })).data.id
  const unpaid = await ask(false)
  expect(await ask(false)).toBe(unpaid)
  closeOrder(db, uid, unpaid)
  const paid = await ask(true)
  expect(paid).not.toBe(unpaid)
  refundOrder(db, paid)
  expect(await ask(true)).not.toBe(paid)
})

test('who buys again because nobody answered the payment pays once', async () => {
  const { db, app, uid } = shop()
  loadGoods(db, [{ id: 5, title: '100积分', price: '3' }])
  changePurse(db, uid, { kind: 'recharge', cents: 500 })
  let isCut = true
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await app.request(url, init)
    // Only the answers to payments are cut, so the order itself is known to the app and can be
    // given again.
    if (isCut && url.includes('/order/pay')) throw new TypeError('Failed to fetch')
    return answer
  })
  const buy = async () => {
    const made = await order('points', { goodsJsonStr: '[{"goodsId":5,"number":1}]' })
    return payOrder(made.data, { payName: '积分', showCode: () => {} })
  }
  expect(await buy()).toBe('unpaid')
  isCut = false
  expect(await buy()).toBe('paid')
  const cents = sql<number>(db, 'SELECT cents FROM purse WHERE uid = ?').pluck()
  // Of 500 cents one payment of 300 leaves 200, although `buy` ran twice.
  expect(cents.get(uid)).toBe(200)
})
