import { randomInt } from 'node:crypto'
import { localTime, sql, type Db } from './db.ts'
import { readGoods, type Goods } from './goods.ts'
import { changePurse } from './money.ts'
import { Refusal } from './operation.ts'

/** The goods item that pays for one answer of the AI. */
export const AI_ANSWER = 1402864

const CLOSED = -1
export const UNPAID = 0
const TO_SHIP = 1
const DONE = 4

export interface Order {
  id: number
  uid: number
  status: number
  cents: number
  score: number
  autoDeliver: number
  remark: string
  receiver: string
  dateAdd: string
  datePay: string | null
  dateUsed: string | null
}

export interface OrderLine {
  id: number
  orderId: number
  goodsId: number
  name: string
  pic: string
  number: number
  cents: number
  score: number
  givesScore: number
}

interface WantedLine {
  goods: Goods
  number: number
}

const MOST_PIECES = 100_000

/** The goods lines that a call sends, at the prices of the shop. */
export function readWanted(db: Db, sent: unknown): WantedLine[] {
  if (!Array.isArray(sent) || !sent.length) throw new Refusal(400, '请选择商品')
  return sent.slice(0, 100).map((line: { goodsId?: unknown; number?: unknown } | null) => {
    const goods = readGoods(db, Number(line?.goodsId))
    const number = Number(line?.number)
    if (!goods) throw new Refusal(700, '商品不存在')
    if (!Number.isInteger(number) || number < 1 || number > MOST_PIECES) {
      throw new Refusal(400, '商品数量不正确')
    }
    return { goods, number }
  })
}

export function priceOf(lines: WantedLine[]) {
  const sum = (field: 'cents' | 'score') =>
    lines.reduce((total, { goods, number }) => total + goods[field] * number, 0)
  return { cents: sum('cents'), score: sum('score') }
}

/** Refuses what the user already has and can have only once. */
export function needNotBought(db: Db, uid: number, lines: WantedLine[]): void {
  const bought = sql(
    db,
    `SELECT 1 FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE uid = ? AND status > 0 AND goodsId = ?`,
  )
  if (lines.some(({ goods }) => goods.once && bought.get(uid, goods.id))) {
    throw new Refusal(92002, '您已购买过该商品')
  }
}

interface OrderOptions {
  /** Delivered with the payment; an order without a price in money is then paid at once. */
  autoDeliver: boolean
  remark?: string
  receiver?: Record<string, unknown>
}

/** Makes an order. Its price in points is taken now, its price in money when it is paid. */
export function createOrder(db: Db, uid: number, lines: WantedLine[], options: OrderOptions) {
  return db.transaction(() => {
    needNotBought(db, uid, lines)
    const price = priceOf(lines)
    const id = 100_000_000_000_000 + randomInt(200_000_000_000_000)
    const { autoDeliver, remark = '', receiver = {} } = options
    sql(
      db,
      `INSERT INTO shopOrder (id, uid, cents, score, autoDeliver, remark, receiver, dateAdd)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      id,
      uid,
      price.cents,
      price.score,
      autoDeliver ? 1 : 0,
      remark,
      JSON.stringify(receiver),
      localTime(),
    )
    const addLine = sql(
      db,
      `INSERT INTO orderLine (orderId, goodsId, name, pic, number, cents, score, givesScore)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    for (const { goods, number } of lines) {
      const { cents, score, givesScore } = goods
      addLine.run(id, goods.id, goods.name, goods.pic, number, cents, score, givesScore)
    }
    if (price.score) {
      const names = lines.map(({ goods }) => goods.name).join('、')
      changePurse(db, uid, { kind: 'order', score: -price.score, remark: names })
    }
    if (autoDeliver && price.cents === 0) payOrder(db, uid, id)
    return { id, ...price }
  })()
}

export function readOrder(db: Db, uid: number, id: number): Order {
  const order = sql<Order>(db, 'SELECT * FROM shopOrder WHERE id = ? AND uid = ?').get(id, uid)
  if (!order) throw new Refusal(700, '订单不存在')
  return order
}

export function linesOf(db: Db, orderId: number): OrderLine[] {
  return sql<OrderLine>(db, 'SELECT * FROM orderLine WHERE orderId = ? ORDER BY id').all(orderId)
}

/** Pays an order from the balance, once, and credits the points that it sells. */
export function payOrder(db: Db, uid: number, id: number): void {
  db.transaction(() => {
    const order = readOrder(db, uid, id)
    if (order.status === CLOSED) throw new Refusal(20010, '订单已关闭')
    if (order.status !== UNPAID) throw new Refusal(20011, '订单已支付')
    const lines = linesOf(db, id)
    const remark = lines.map(({ name }) => name).join('、')
    if (order.cents) changePurse(db, uid, { kind: 'order', cents: -order.cents, remark })
    const credit = lines.reduce((sum, line) => sum + line.givesScore * line.number, 0)
    if (credit) changePurse(db, uid, { kind: 'purchase', score: credit, remark })
    sql(db, 'UPDATE shopOrder SET status = ?, datePay = ? WHERE id = ?').run(
      order.autoDeliver ? DONE : TO_SHIP,
      localTime(),
      id,
    )
  })()
}

/** Cancels an unpaid order and gives back the points that it took. */
export function closeOrder(db: Db, uid: number, id: number): void {
  db.transaction(() => {
    const order = readOrder(db, uid, id)
    if (order.status !== UNPAID) throw new Refusal(20012, '只能取消待付款的订单')
    sql(db, 'UPDATE shopOrder SET status = ? WHERE id = ?').run(CLOSED, id)
    if (order.score)
      changePurse(db, uid, { kind: 'refund', score: order.score, remark: '取消订单' })
  })()
}

const unusedAnswer = `id = ? AND uid = ? AND status > 0 AND dateUsed IS NULL AND EXISTS
  (SELECT 1 FROM orderLine WHERE orderId = shopOrder.id AND goodsId = ${AI_ANSWER})`

const noAnswer = () => new Refusal(20013, '订单无效或已使用，请重新发起')

/** Refuses a foreign, unpaid or used order of an AI answer. */
export function needAnswer(db: Db, uid: number, orderId: number): void {
  if (!sql(db, `SELECT 1 FROM shopOrder WHERE ${unusedAnswer}`).get(orderId, uid)) throw noAnswer()
}

/** Takes the AI answer that this order paid for; it can be had once. */
export function useAnswer(db: Db, uid: number, orderId: number): void {
  const use = sql(db, `UPDATE shopOrder SET dateUsed = ? WHERE ${unusedAnswer}`)
  if (!use.run(localTime(), orderId, uid).changes) throw noAnswer()
}
