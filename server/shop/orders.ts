import { createHash, randomInt } from 'node:crypto'
import { allows, orderStatus, orderSteps, type OrderStep } from '../../src/shop/core/orderStates.ts'
import { insertRow, localTime, sql, updateRow, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { readUser } from '../people/access.ts'
import {
  needInStock,
  needSeparate,
  orderTypeOf,
  priceOf,
  rewardOf,
  type CouponChoice,
  type WantedLine,
} from './basket.ts'
import { giveCouponBack, takeCoupon } from './coupons.ts'
import { needPieces, readGoods, takePieces, type Goods } from './goods.ts'
import { changePurse } from './money.ts'

/** The goods item that pays for one answer of the AI. */
export const AI_ANSWER = 1402864

export interface Order {
  id: number
  uid: number
  status: number
  /** What is paid: goods and freight, less the coupon. */
  cents: number
  goodsCents: number
  freightCents: number
  couponCents: number
  refundedCents: number
  score: number
  type: number
  isDelivered: number
  remark: string
  receiver: string
  dateAdd: string
  datePay: string | null
  dateShip: string | null
  dateReceive: string | null
  dateRefund: string | null
  dateUsed: string | null
  remarkAdmin: string
  shipperName: string
  trackingNumber: string
}

export interface OrderLine {
  id: number
  orderId: number
  goodsId: number
  name: string
  pic: string
  variant: string
  property: string
  number: number
  returned: number
  cents: number
  score: number
  givesScore: number
  inviter: number | null
  /** Cents for the inviter once the order has ended, and what of it they have. */
  reward: number
  rewarded: number
}

/** Whether this person has paid for the goods and not got the money back. */
export function holds(db: Db, uid: number, goodsId: number): boolean {
  return !!sql(
    db,
    `SELECT 1 FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE uid = ? AND status > 0 AND dateRefund IS NULL AND +goodsId = ? AND returned < number`,
  ).get(uid, goodsId)
}

/** Refuses what the user already has and can have only once. */
export function needNotBought(db: Db, uid: number, lines: { goods?: Goods }[]): void {
  if (lines.some(({ goods }) => goods?.once && holds(db, uid, goods.id))) {
    throw new Refusal(92002, '您已购买过该商品')
  }
}

interface OrderOptions extends CouponChoice {
  /** Delivered with the payment; an order without a price in money is then paid at once. */
  autoDeliver: boolean
  remark?: string
  receiver?: Record<string, unknown>
  /** What the asking page calls itself: it gets one order, however often it asks. */
  pageKey?: string
}

const priceOfOrder = ({ goodsCents, freightCents, couponCents, cents, score }: Order) => ({
  goodsCents,
  freightCents,
  couponCents,
  cents,
  score,
})

/** The order that this page has made already, unless it is over or something else is wanted by now. */
function madeBefore(db: Db, uid: number, pageKey: string, wish: string) {
  const order = sql<Order & { wish: string }>(
    db,
    'SELECT * FROM shopOrder WHERE uid = ? AND pageKey = ?',
  ).get(uid, pageKey)
  if (!order) return undefined
  const isOver = order.status === orderStatus.closed || order.dateRefund
  if (!isOver && (order.wish === wish || order.status > orderStatus.unpaid)) return order
  // Its answer never came, and the person has chosen anew.
  if (order.status === orderStatus.unpaid) closeOrder(db, uid, order.id)
  updateRow(db, 'shopOrder', order.id, { pageKey: null })
  return undefined
}

const wishOf = (lines: WantedLine[], rest: object) => {
  const wanted = lines.map(({ goods, variant, property, number }) => [
    goods.id,
    variant,
    property,
    number,
  ])
  return createHash('sha256')
    .update(JSON.stringify([wanted, rest]))
    .digest('hex')
}

/** Makes an order. Its price in points is taken now, its price in money when it is paid. */
export function createOrder(db: Db, uid: number, lines: WantedLine[], options: OrderOptions) {
  return db.transaction(() => {
    const { autoDeliver, remark = '', receiver = {}, pageKey = '' } = options
    const { couponId, couponPriority } = options
    const wish = pageKey && wishOf(lines, { receiver, remark, couponId, couponPriority })
    const former = pageKey && madeBefore(db, uid, pageKey, wish)
    if (former) return { id: former.id, ...priceOfOrder(former) }

    needNotBought(db, uid, lines)
    needSeparate(lines)
    needInStock(db, lines)
    const { coupon, coupons: _, isDelivered, ...price } = priceOf(db, uid, lines, options)
    if (isDelivered && !receiver.linkMan) throw new Refusal(400, '请选择收货地址')
    const id = 100_000_000_000_000 + randomInt(200_000_000_000_000)
    insertRow(db, 'shopOrder', {
      ...price,
      id,
      uid,
      type: orderTypeOf(lines),
      autoDeliver: autoDeliver ? 1 : 0,
      isDelivered: isDelivered ? 1 : 0,
      remark,
      receiver: JSON.stringify(receiver),
      pageKey: pageKey || null,
      wish,
      dateAdd: localTime(),
    })
    for (const line of lines) {
      const { goods, variant, property, number, cents, pic } = line
      const reward = rewardOf(db, uid, line, price)
      const { name, score, givesScore } = goods
      const shown = { orderId: id, goodsId: goods.id, name, pic, variant, property }
      insertRow(db, 'orderLine', { ...shown, number, cents, score, givesScore, ...reward })
    }
    if (coupon) takeCoupon(db, coupon.id, id)
    if (price.score) {
      const kind = lines.every(({ goods }) => goods.id === AI_ANSWER) ? 'answer' : 'order'
      const names = lines.map(({ goods }) => goods.name).join('、')
      changePurse(db, uid, { kind, score: -price.score, remark: names })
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

const openCase = "SELECT 1 FROM refundCase WHERE orderId = ? AND state = 'open'"

/** What decides about an order's next step. */
export const factsOf = (db: Db, { id, status }: Order) => ({
  status,
  isEnd: status === orderStatus.done,
  refundStatus: sql(db, openCase).get(id) ? 1 : 0,
})

const refusals: Record<OrderStep, [code: number, msg: string]> = {
  pay: [20011, '订单已支付'],
  close: [20012, '只能取消待付款的订单'],
  delete: [20014, '只能删除已关闭的订单'],
  confirm: [20015, '订单不在待收货状态'],
  apply: [20018, '该订单现在不能申请售后'],
  withdraw: [700, '没有处理中的售后申请'],
  ship: [20016, '该订单不在待发货状态，或有未处理的售后申请'],
  refund: [20019, '没有处理中的售后申请'],
  exchange: [20019, '没有处理中的售后申请'],
  refuse: [20019, '没有处理中的售后申请'],
}

/** Refuses a step that the order's state doesn't allow. */
export function needStep(db: Db, order: Order, step: OrderStep): void {
  if (!allows(factsOf(db, order), step)) throw new Refusal(...refusals[step])
}

/** Does a step and moves the order to where it leads. Call it in the transaction that has read the order. */
export function takeStep(
  db: Db,
  order: Order,
  step: OrderStep,
  values: Record<string, unknown> = {},
): void {
  needStep(db, order, step)
  const { to } = orderSteps[step]
  updateRow(db, 'shopOrder', order.id, to === undefined ? values : { status: to, ...values })
}

/**
 * Gives who brought the buyer what is due of the reward, or takes back what went back to the buyer. Before its
 * order has ended nothing is due: they would spend it, and the goods would be returned.
 */
export function settleReward(db: Db, line: OrderLine, isEnd: boolean): void {
  const { id, inviter, reward, rewarded, number, returned, name } = line
  // They may have left since.
  if (!inviter || !reward || !readUser(db, inviter)) return
  const kept = Math.round((reward * (number - returned)) / number)
  const due = isEnd ? kept : Math.min(kept, rewarded)
  if (due === rewarded) return
  const kind = due > rewarded ? 'invite' : 'inviteBack'
  changePurse(db, inviter, { kind, cents: due - rewarded, remark: name })
  updateRow(db, 'orderLine', id, { rewarded: due })
}

/** So long can be returned what came in a parcel. */
const RETURN_TIME = 7 * 24 * 3600_000

/** Ends the orders that can't be returned any more. */
export function endOrders(db: Db, now = Date.now()): void {
  const over = sql<Order>(
    db,
    `SELECT * FROM shopOrder WHERE status = ${orderStatus.received} AND dateReceive <= ?
       AND NOT EXISTS (SELECT 1 FROM refundCase WHERE orderId = shopOrder.id AND state = 'open')`,
  )
  for (const { id } of over.all(localTime(new Date(now - RETURN_TIME)))) {
    db.transaction(() => {
      updateRow(db, 'shopOrder', id, { status: orderStatus.done })
      for (const line of linesOf(db, id)) settleReward(db, line, true)
    })()
  }
}

/** Refuses an order that can't be paid, or for which nobody needs to pay any more. */
export function needPayable(db: Db, uid: number, id: number) {
  const order = readOrder(db, uid, id)
  if (order.status === orderStatus.closed) throw new Refusal(20010, '订单已关闭')
  needStep(db, order, 'pay')
  const lines = linesOf(db, id)
  // It may have been ordered twice, and the other order paid first.
  const wanted = lines.map(({ goodsId }) => ({ goods: readGoods(db, goodsId) }))
  needNotBought(db, uid, wanted)
  for (const { goodsId, variant, number } of lines) needPieces(db, goodsId, variant, number)
  return { order, lines }
}

/** Pays an order from the balance, once: takes the goods out of the stock and gives what it sells. */
export function payOrder(db: Db, uid: number, id: number): void {
  db.transaction(() => {
    const { order, lines } = needPayable(db, uid, id)
    const remark = lines.map(({ name }) => name).join('、')
    if (order.cents) changePurse(db, uid, { kind: 'order', cents: -order.cents, remark })
    for (const { goodsId, variant, number } of lines) takePieces(db, goodsId, variant, number)
    const credit = lines.reduce((sum, line) => sum + line.givesScore * line.number, 0)
    if (credit) changePurse(db, uid, { kind: 'purchase', score: credit, remark })
    for (const line of lines) settleReward(db, line, !order.isDelivered)
    const status = order.isDelivered ? orderStatus.toShip : orderStatus.done
    updateRow(db, 'shopOrder', id, { status, datePay: localTime() })
    sql(db, 'UPDATE orderLine SET isPaid = 1 WHERE orderId = ?').run(id)
  })()
}

/** Cancels an unpaid order and gives back the points and the coupon that it took. */
export function closeOrder(db: Db, uid: number, id: number): void {
  db.transaction(() => {
    const order = readOrder(db, uid, id)
    takeStep(db, order, 'close')
    giveCouponBack(db, id)
    if (order.score)
      changePurse(db, uid, { kind: 'refund', score: order.score, remark: '取消订单' })
  })()
}

const unusedAnswer = `id = ? AND uid = ? AND status > 0 AND dateUsed IS NULL
  AND dateRefund IS NULL AND EXISTS
  (SELECT 1 FROM orderLine WHERE orderId = shopOrder.id AND goodsId = ${AI_ANSWER})`

const noAnswer = () => new Refusal(20013, '订单无效或已使用，请重新发起')

/** Each question costs something, also one that nobody waits for. */
const MOST_QUESTIONS = 10

/** Lets an order ask; refuses a foreign, unpaid or used one, and one that has asked often without an answer. */
export function askAnswer(db: Db, uid: number, orderId: number): void {
  const ask = sql(
    db,
    `UPDATE shopOrder SET questions = questions + 1
     WHERE questions < ${MOST_QUESTIONS} AND ${unusedAnswer}`,
  )
  if (!ask.run(orderId, uid).changes) throw noAnswer()
}

/** Takes the AI answer that this order paid for; it can be had once. */
export function useAnswer(db: Db, uid: number, orderId: number): void {
  const use = sql(db, `UPDATE shopOrder SET dateUsed = ? WHERE ${unusedAnswer}`)
  if (!use.run(localTime(), orderId, uid).changes) throw noAnswer()
}
