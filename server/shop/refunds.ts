import { afterSaleTypes, EXCHANGE, orderTypes } from '../../src/shop/core/afterSale.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { needStep, readOrder, takeStep, type Order } from './orders.ts'
import { refundOrder, type ReturnedPart } from './refundOrder.ts'

type CaseState = 'open' | 'withdrawn' | 'refunded' | 'exchanged' | 'refused' | 'spent'

const stateTexts: Record<CaseState, string> = {
  open: '待处理',
  withdrawn: '已撤销',
  refunded: '已退款',
  exchanged: '已同意换货',
  refused: '已拒绝',
  spent: '其中的积分已经用掉，不能退款',
}

interface RefundCase {
  id: number
  orderId: number
  type: number
  reason: string
  remark: string
  /** Addresses joined by commas. */
  pic: string
  state: CaseState
  more: string
  dateAdd: string
}

/** What a supplier calls the kinds of service it offers, by the order's channel. */
export const supplierTypes: Record<number, { code: number; name: string }[]> = {
  [orderTypes.vop]: [
    { code: 10, name: '退货' },
    { code: 20, name: '换货' },
  ],
  [orderTypes.joycity]: [
    { code: 10, name: '退货' },
    { code: 20, name: '换货' },
  ],
}

const typesOf = ({ type }: Order) =>
  supplierTypes[type] ?? afterSaleTypes.map((name, code) => ({ code, name }))

const isExchange = (order: Order, type: number) =>
  order.type === orderTypes.own ? type === EXCHANGE : type === 20

/** The after-sale applications of an order, newest first. */
export function refundsOf(db: Db, order: Order) {
  const cases = sql<RefundCase>(db, 'SELECT * FROM refundCase WHERE orderId = ? ORDER BY id DESC')
  return cases.all(order.id).map(({ id, type, reason, remark, pic, state, dateAdd }) => ({
    baseInfo: {
      id,
      typeStr: typesOf(order).find(({ code }) => code === type)?.name ?? '',
      statusStr: stateTexts[state],
      // A supplier has a number of its own for the case.
      outerOrderId: order.type === orderTypes.own ? '' : `AS${id}`,
      reason,
      remark,
      dateAdd,
    },
    pics: pic
      .split(',')
      .filter(Boolean)
      .map((address) => ({ pic: address })),
  }))
}

export interface Application {
  type: number
  reason: string
  remark: string
  pic: string
  more: Record<string, string>
}

/** Files an after-sale application; an order has one at a time. */
export function applyForRefund(db: Db, uid: number, orderId: number, application: Application) {
  db.transaction(() => {
    const order = readOrder(db, uid, orderId)
    if (order.status < 1) throw new Refusal(20017, '订单还没有付款')
    const { type, reason, more } = application
    const row = { orderId, ...application, more: JSON.stringify(more) }
    const open = "SELECT * FROM refundCase WHERE orderId = ? AND state = 'open'"
    const known = sql<Record<string, unknown>>(db, open).get(orderId)
    // Whoever never heard that it arrived sends it again.
    if (known && Object.entries(row).every(([name, value]) => known[name] === value)) return
    needStep(db, order, 'apply')
    if (!typesOf(order).some(({ code }) => code === type)) throw new Refusal(400, '请选择售后类型')
    if (!reason.trim()) throw new Refusal(400, '请选择售后原因')
    insertRow(db, 'refundCase', { ...row, dateAdd: localTime() })
  })()
}

const closeCase = (db: Db, orderId: number, state: CaseState) =>
  sql(db, "UPDATE refundCase SET state = ? WHERE orderId = ? AND state = 'open'").run(
    state,
    orderId,
  )

export function withdrawRefund(db: Db, uid: number, orderId: number): void {
  db.transaction(() => {
    needStep(db, readOrder(db, uid, orderId), 'withdraw')
    closeCase(db, orderId, 'withdrawn')
  })()
}

/** Suppliers are told which line comes back, and how many pieces of it. */
function partOf({ more }: RefundCase): ReturnedPart | undefined {
  const { skuId, skuNum } = JSON.parse(more) as Partial<Record<'skuId' | 'skuNum', string>>
  const part = { goodsId: Number(skuId), number: Math.trunc(Number(skuNum)) }
  return part.goodsId > 0 && part.number > 0 ? part : undefined
}

/**
 * The shop decides an open case: the money goes back, the goods are sent once more, or neither. Whoever agrees is
 * told when the buyer has spent what would have to come back, as the buyer is.
 */
export function decideRefund(db: Db, orderId: number, agrees: boolean): void {
  const problem = db.transaction(() => {
    const order = sql<Order>(db, 'SELECT * FROM shopOrder WHERE id = ?').get(orderId)
    if (!order) throw new Refusal(700, '订单不存在')
    const open = "SELECT * FROM refundCase WHERE orderId = ? AND state = 'open'"
    const asked = sql<RefundCase>(db, open).get(orderId)
    if (!agrees) {
      needStep(db, order, 'refuse')
      closeCase(db, orderId, 'refused')
    } else if (isExchange(order, asked?.type ?? 0)) {
      takeStep(db, order, 'exchange', {
        shipperName: '',
        trackingNumber: '',
        dateShip: null,
        dateReceive: null,
        remarkAdmin: '',
      })
      closeCase(db, orderId, 'exchanged')
    } else {
      needStep(db, order, 'refund')
      try {
        refundOrder(db, orderId, '', asked && partOf(asked))
        closeCase(db, orderId, 'refunded')
      } catch (error) {
        // The purse doesn't cover the points that the order gave.
        if (!(error instanceof Refusal)) throw error
        closeCase(db, orderId, 'spent')
        return new Refusal(error.code, stateTexts.spent)
      }
    }
    return undefined
  })()
  if (problem) throw problem
}
