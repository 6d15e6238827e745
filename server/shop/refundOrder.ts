import { orderStatus } from '../../src/shop/core/orderStates.ts'
import { localTime, sql, updateRow, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { lineCents } from './basket.ts'
import { giveCouponBack } from './coupons.ts'
import { takePieces } from './goods.ts'
import { changePurse } from './money.ts'
import { linesOf, settleReward, type Order, type OrderLine } from './orders.ts'

/** Pieces of one line that are given back. */
export interface ReturnedPart {
  goodsId: number
  number: number
}

/** What was paid for these pieces: their price less their share of the coupon, without the freight. */
function paidFor(order: Order, back: { line: OrderLine; pieces: number }[]): number {
  const price = back.reduce(
    (sum, { line, pieces }) => sum + lineCents({ ...line, number: pieces }),
    0,
  )
  const coupon = order.goodsCents ? (order.couponCents * price) / order.goodsCents : 0
  return Math.min(Math.round(price - coupon), order.cents - order.refundedCents)
}

/**
 * Undoes a paid order: money, points, coupon, stock and the sharer's reward go back where they came from.
 * Of some pieces only their share goes back, and the order stays where it is. Nothing goes back twice.
 */
export function refundOrder(db: Db, id: number, remark = '', part?: ReturnedPart): void {
  db.transaction(() => {
    const order = sql<Order>(db, 'SELECT * FROM shopOrder WHERE id = ?').get(id)
    if (!order || order.status <= orderStatus.unpaid) throw new Refusal(20017, '订单还没有付款')
    if (order.dateRefund) throw new Refusal(20020, '订单已退款')
    const left = linesOf(db, id).map((line) => ({ line, pieces: line.number - line.returned }))
    // The same goods may stand in several lines.
    let wanted = part?.number ?? 0
    const take = ({ line, pieces }: (typeof left)[number]) => {
      const taken = Math.min(pieces, wanted)
      wanted -= taken
      return { line, pieces: taken }
    }
    const back = part ? left.filter(({ line }) => line.goodsId === part.goodsId).map(take) : left
    const count = (some: typeof left) => some.reduce((sum, { pieces }) => sum + pieces, 0)
    const isWhole = count(back) === count(left)
    const cents = isWhole ? order.cents - order.refundedCents : paidFor(order, back)
    const score = back.reduce(
      (sum, { line, pieces }) => sum + (line.score - line.givesScore) * pieces,
      0,
    )
    const names = back.map(({ line }) => line.name).join('、')
    changePurse(db, order.uid, { kind: 'refund', cents, score, remark: remark || names })
    for (const { line, pieces } of back) {
      const returned = line.returned + pieces
      takePieces(db, line.goodsId, line.variant, -pieces)
      updateRow(db, 'orderLine', line.id, { returned })
      settleReward(db, { ...line, returned }, false)
    }
    updateRow(db, 'shopOrder', id, { refundedCents: order.refundedCents + cents })
    if (!isWhole) return
    giveCouponBack(db, id)
    updateRow(db, 'shopOrder', id, { status: orderStatus.done, dateRefund: localTime() })
  })()
}
