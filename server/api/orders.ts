import { sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Form, type Operations } from '../operation.ts'
import {
  closeOrder,
  createOrder,
  linesOf,
  needNotBought,
  payOrder,
  priceOf,
  readOrder,
  readWanted,
  UNPAID,
  type Order,
} from '../orders.ts'
import { regionNames } from '../regions.ts'
import { refundsOf } from './refunds.ts'

const statusTexts: Record<number, string> = {
  [-1]: '已关闭',
  0: '待付款',
  1: '待发货',
  2: '待收货',
  3: '已收货',
  4: '已完成',
}

export function orderLines(db: Db, orderId: number) {
  return linesOf(db, orderId).map(({ id, goodsId, name, pic, number, cents, score }) => ({
    id,
    goodsId,
    goodsName: name,
    pic,
    property: '',
    amountSingle: cents / 100,
    score,
    number,
  }))
}

export function orderRecord(db: Db, order: Order) {
  const refunds = refundsOf(db, order.id)
  const goodsNumber = linesOf(db, order.id).reduce((sum, { number }) => sum + number, 0)
  return {
    id: order.id,
    orderNumber: String(order.id),
    status: order.status,
    statusStr: statusTexts[order.status],
    isEnd: order.status === 4,
    refundStatus: refunds.some(({ isPending }) => isPending) ? 1 : 0,
    hasRefund: refunds.length > 0,
    type: 0,
    goodsNumber,
    amount: order.cents / 100,
    amountLogistics: 0,
    amountReal: order.cents / 100,
    score: order.score,
    remark: order.remark,
    dateAdd: order.dateAdd,
    datePay: order.datePay,
  }
}

function receiverOf(form: Form) {
  if (!form.text('linkMan')) return {}
  const ids = ['provinceId', 'cityId', 'districtId'].map((name) => form.number(name))
  const [provinceStr, cityStr, areaStr] = regionNames(ids)
  const text = (name: string) => form.text(name)
  return {
    linkMan: text('linkMan'),
    mobile: text('mobile'),
    address: text('address'),
    provinceStr,
    cityStr,
    areaStr,
  }
}

/** Orders: what was bought, and its way from "to be paid" to "done". */
export const orderOperations: Operations = {
  '/order/create'({ db, form, needUser }) {
    const uid = needUser().id
    const lines = readWanted(db, form.json('goodsJsonStr'))
    const answer = (price: { cents: number; score: number }) => ({
      amountTotle: price.cents / 100,
      amountReal: price.cents / 100,
      amountLogistics: 0,
      couponAmount: 0,
      freightScore: 0,
      score: price.score,
    })
    if (form.flag('calculate')) {
      needNotBought(db, uid, lines)
      return ok(answer(priceOf(lines)))
    }
    const autoDeliver = form.flag('autoDeliver')
    const options = { autoDeliver, remark: form.text('remark'), receiver: receiverOf(form) }
    const order = createOrder(db, uid, lines, options)
    return ok({ id: order.id, ...answer(order) })
  },

  '/order/pay'({ db, form, needUser }) {
    payOrder(db, needUser().id, form.number('orderId'))
    return ok()
  },

  '/order/close'({ db, form, needUser }) {
    closeOrder(db, needUser().id, form.number('orderId'))
    return ok()
  },

  '/order/delete'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('orderId'))
    if (order.status >= UNPAID) throw new Refusal(20014, '只能删除已关闭的订单')
    sql(db, 'DELETE FROM shopOrder WHERE id = ?').run(order.id)
    return ok()
  },

  '/order/delivery'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('orderId'))
    if (order.status !== 2) throw new Refusal(20015, '订单还没有发货')
    sql(db, 'UPDATE shopOrder SET status = 3 WHERE id = ?').run(order.id)
    return ok()
  },

  '/order/list'({ db, form, needUser }) {
    const states = form.text('statusBatch', form.text('status')).split(',').filter(Boolean)
    const orders = sql<Order>(
      db,
      `SELECT * FROM shopOrder WHERE uid = @uid
         AND (@states = '[]' OR status IN (SELECT value FROM json_each(@states)))
         AND (@goodsId = 0 OR id IN (SELECT orderId FROM orderLine WHERE goodsId = @goodsId))
         ORDER BY dateAdd DESC LIMIT 1000`,
    ).all({
      uid: needUser().id,
      states: JSON.stringify(states.map(Number)),
      goodsId: form.number('goodsId'),
    })
    if (!orders.length) return nothing('暂无订单')
    return ok({
      orderList: orders.map((order) => orderRecord(db, order)),
      goodsMap: Object.fromEntries(orders.map(({ id }) => [id, orderLines(db, id)])),
    })
  },

  '/order/detail'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('id'))
    const receiver = JSON.parse(order.receiver) as Record<string, string>
    return ok({
      orderInfo: orderRecord(db, order),
      goods: orderLines(db, order.id),
      logistics: receiver.linkMan ? receiver : undefined,
    })
  },

  /** Where returned goods are sent, if the shop has said so. */
  '/order/set'({ db }) {
    const setting = sql<string>(db, "SELECT value FROM config WHERE key = 'afterSaleAddress'")
    return ok({ afterSaleAddress: setting.pluck().get() ?? '' })
  },

  '/order/statistics'({ db, needUser }) {
    const count = sql<number>(
      db,
      'SELECT count(*) FROM shopOrder WHERE uid = ? AND status = ?',
    ).pluck()
    const { id } = needUser()
    return ok({
      count_id_no_pay: count.get(id, 0),
      count_id_no_transfer: count.get(id, 1),
      count_id_no_confirm: count.get(id, 2),
    })
  },
}
