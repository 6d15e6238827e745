/*
 * Checks which purchases open a reading item and what closes it again. bookshop() prepares goods,
 * items, one reader and shortcuts for reading, taking and ordering; the tests then pay, refund or
 * backdate orders and read again. Codes tell the outcome: 0 is open, 20030 needs a purchase.
 */
import { expect, test } from 'vitest'
import { localTime, type Db } from '../db.ts'
import { readWanted } from '../shop/basket.ts'
import { loadGoods } from '../shop/goods.ts'
import { changePurse } from '../shop/money.ts'
import { createOrder, payOrder } from '../shop/orders.ts'
import { refundOrder } from '../shop/refundOrder.ts'
import { testServer } from '../testing.ts'

/**
 * Milliseconds in 366 days, so that it is never shorter than a calendar year.
 */
const YEAR = 366 * 24 * 3600_000

/**
 * 3000 cents are exactly the 30.00 that a course or the series costs, enough for one purchase.
 */
const grantMoney = (db: Db, uid: number) => changePurse(db, uid, { kind: 'recharge', cents: 3000 })

/**
 * Goods 1 costs nothing and is sold by the year; goods 2 is a course within the series, goods 3.
 */
function bookshop() {
  const server = testServer()
  const { db, call } = server
  loadGoods(db, [
    { id: 1, title: '全年阅读', price: '0.00', unit: '年', categoryId: 1 },
    { id: 2, title: '一门课', price: '30.00', once: true, categoryId: 1, partOf: 3 },
    { id: 3, title: '全部的课', price: '30.00', once: true, categoryId: 1 },
  ])
  // Values go in by position: id, goods, name, kind, free or not, content. Only item 11 is free.
  const add = db.prepare('INSERT INTO readingItem VALUES (?, ?, ?, ?, ?, ?)')
  add.run(11, 1, '第一章', 'chapter', 1, '<p>免费</p>')
  add.run(12, 1, '第二章', 'chapter', 0, '<p>正文</p>')
  add.run(21, 2, '第一课', 'lesson', 0, '<p>课文</p>')
  const reader = server.person()
  const read = (id: number) => call('/kestweb/virtualTrader/info', { token: reader.token, id })
  const take = (id: number) => call('/kestweb/virtualTrader/buy', { token: reader.token, id })
  const order = (goodsId: number) => {
    const lines = readWanted(db, [{ goodsId, number: 1 }])
    return createOrder(db, reader.uid, lines, { autoDeliver: true }).id
  }
  return { ...server, reader, read, take, order }
}

test('a free chapter is taken first, a paid one opens for a year', async () => {
  const { db, read, take, order } = bookshop()
  // The price is 0, yet even a free chapter stays shut until it is taken.
  expect(await read(11)).toMatchObject({ code: 20030, data: 0 })
  expect((await take(11)).code).toBe(0)
  expect(await read(11)).toMatchObject({ code: 0, data: { content: '<p>免费</p>' } })
  expect((await take(12)).code).toBe(50000)
  // No payOrder follows: an order of 0.00 opens the chapter by itself.
  const id = order(1)
  expect((await read(12)).code).toBe(0)
  const longAgo = localTime(new Date(Date.now() - 2 * YEAR))
  // Moves the payment two years back. The paid chapter closes, while the one that was taken stays
  // open.
  db.prepare('UPDATE shopOrder SET datePay = ? WHERE id = ?').run(longAgo, id)
  expect((await read(12)).code).toBe(20030)
  expect((await read(11)).code).toBe(0)
})

test('a lesson opens once its course is paid, and closes when the money went back', async () => {
  const { db, reader, read, order } = bookshop()
  const id = order(2)
  // An unpaid order opens nothing; the refusal carries the price in yuan.
  expect(await read(21)).toMatchObject({ code: 20030, data: 30 })
  grantMoney(db, reader.uid)
  payOrder(db, reader.uid, id)
  expect(await read(21)).toMatchObject({ code: 0, data: { props: { beike: '<p>课文</p>' } } })
  // Writes the refund date directly, so the test depends on that column and not on the refund
  // procedure.
  db.prepare('UPDATE shopOrder SET dateRefund = datePay WHERE id = ?').run(id)
  expect((await read(21)).code).toBe(20030)
})

test('who has bought the whole series reads the lessons of each of its courses', async () => {
  const { db, reader, read, order } = bookshop()
  grantMoney(db, reader.uid)
  // Buys only goods 3, though item 21 belongs to goods 2; partOf links them.
  payOrder(db, reader.uid, order(3))
  expect((await read(21)).code).toBe(0)
})

test('a course that was returned out of a larger order closes too', async () => {
  const { db, reader, read } = bookshop()
  grantMoney(db, reader.uid)
  const wanted = [1, 2].map((goodsId) => ({ goodsId, number: 1 }))
  const { id } = createOrder(db, reader.uid, readWanted(db, wanted), { autoDeliver: true })
  payOrder(db, reader.uid, id)
  expect((await read(21)).code).toBe(0)
  refundOrder(db, id, '', { goodsId: 2, number: 1 })
  // Only the course was returned, so the year of reading from the same order stays open.
  expect([(await read(21)).code, (await read(12)).code]).toEqual([20030, 0])
})
