/*
 * Gives staff the goods and orders of all buyers, and lets them add remarks, ship, and decide
 * refunds. Each handler first demands the 'orders' right, before it reads or changes a row. Orders
 * are shaped by the helpers of orders.ts, with the staff's remark added. Changes of status are
 * left to takeStep and refund decisions to decideRefund.
 */
import { shippers } from '../../src/shop/core/shippers.ts'
import { allOf, listRows, type Condition } from '../bounds/paging.ts'
import { localTime, sql } from '../db.ts'
import { nothing, ok, Refusal, type Operations } from '../operation.ts'
import { needRight } from '../people/roles.ts'
import { categoriesBelow, type Goods } from '../shop/goods.ts'
import { takeStep, type Order } from '../shop/orders.ts'
import { decideRefund, refundsOf } from '../shop/refunds.ts'
import { orderLines, orderRecord, parcelOf, tracesOf } from './orders.ts'

/** The shop's staff see all orders and ship the paid ones. */
export const orderAdminOperations: Operations = {
  '/user/apiExtShopGoods/list'(call) {
    needRight(call, 'orders')
    const category = call.form.number('categoryIdSel')
    const below = `${categoriesBelow} SELECT id FROM place`
    // Counts each order once, even if the goods fill two of its lines, and whether or not it was
    // paid. A category of 0 lists all goods; category 5 is wrapped as '[5]' because the subquery
    // expects a JSON array.
    return listRows<Goods & { numberOrders: number }>(
      call,
      {
        columns: `*, (SELECT COUNT(DISTINCT orderId) FROM orderLine WHERE goodsId = goods.id)
          AS numberOrders`,
        from: `goods WHERE (? = 0 OR categoryId IN (${below}))`,
        values: [category, `[${category}]`],
        order: 'id',
      },
      ({ id, name, pic, numberOrders }) => ({ id, name, pic, numberOrders }),
    )
  },

  '/user/apiExtOrder/list'(call) {
    needRight(call, 'orders')
    const { db, form } = call
    const conditions: Condition[] = []
    // Tests the text, not the number, so that a filter of '0' still counts as given: status 0 is a
    // real choice.
    const given = (field: string) => form.text(field) !== ''
    if (given('status')) conditions.push(['status = ?', form.number('status')])
    // SQLite yields 1 or 0 for a comparison, so the flag is bound as 1 or 0 to match it.
    if (given('isPay')) conditions.push(['(status > 0) = ?', form.flag('isPay') ? 1 : 0])
    if (given('refundStatus')) {
      const pending = "id IN (SELECT orderId FROM refundCase WHERE state = 'open')"
      // Both sides are 1 or 0: a number above 0 finds orders with an open case, 0 finds those
      // without.
      conditions.push([`(${pending}) = (? > 0)`, form.number('refundStatus')])
    }
    if (given('dateAddBegin')) conditions.push(['dateAdd >= ?', form.text('dateAddBegin')])
    // The start is included and the end is not, so adjoining spans never share an order.
    if (given('dateAddEnd')) conditions.push(['dateAdd < ?', form.text('dateAddEnd')])
    if (given('goodsId')) {
      const ids = form.text('goodsId').split(',').map(Number)
      const ofGoods = `id IN (SELECT orderId FROM orderLine
        WHERE goodsId IN (SELECT value FROM json_each(?)))`
      // '7,9' is bound as the single value '[7,9]', so the SQL needs one placeholder however many
      // ids come.
      conditions.push([ofGoods, JSON.stringify(ids)])
    }
    const { where, values } = allOf(conditions)
    return listRows<Order>(
      call,
      {
        from: `shopOrder WHERE ${where}`,
        values,
        order: 'dateAdd DESC',
        // The seller's list asks for no page: it ships them all.
        size: 10_000,
      },
      (order) => ({
        ...orderRecord(db, order),
        remarkAdmin: order.remarkAdmin,
        goodsList: orderLines(db, order.id),
      }),
    )
  },

  '/user/apiExtOrder/detail'(call) {
    needRight(call, 'orders')
    const { db, form } = call
    const order = sql<Order>(db, 'SELECT * FROM shopOrder WHERE id = ?').get(form.number('id'))
    if (!order) return nothing('订单不存在')
    // A paid order 12 shows the payment number 'P12'; without a payment date it stays blank.
    return ok({
      order: {
        ...orderRecord(db, order),
        remarkAdmin: order.remarkAdmin,
        payNumber: order.datePay ? `P${order.id}` : '',
      },
      goodsList: orderLines(db, order.id),
      apiExtOrderLogistics: parcelOf(order),
      refundApplies: refundsOf(db, order),
      logisticsTraces: tracesOf(order),
    })
  },

  '/user/apiExtOrder/remarkAdmin'(call) {
    needRight(call, 'orders')
    const { db, form } = call
    const { changes } = sql(db, 'UPDATE shopOrder SET remarkAdmin = ? WHERE id = ?').run(
      form.text('remarkAdmin'),
      form.number('id'),
    )
    // SQLite counts a matched row even if the remark is the same as before, so 0 changes means
    // there is no such order.
    return changes ? ok() : nothing('订单不存在')
  },

  '/user/apiExtOrder/fahuo'(call) {
    needRight(call, 'orders')
    const { db, form } = call
    const shipper = shippers.find(({ value }) => value === form.number('expressCompanyId'))
    if (!shipper) throw new Refusal(400, '请选择快递公司')
    const trackingNumber = form.text('number')
    // Only the test trims; the number is stored as it was typed.
    if (!trackingNumber.trim()) throw new Refusal(400, '请填写快递单号')
    // Reading the order and taking the step form one transaction, so the status that takeStep
    // judges is still the stored one. A refusal thrown inside rolls everything back.
    db.transaction(() => {
      const order = sql<Order>(db, 'SELECT * FROM shopOrder WHERE id = ?').get(form.number('id'))
      if (!order) throw new Refusal(700, '订单不存在')
      // Whoever ships has read whom the parcel is for.
      const { mobile = '' } = parcelOf(order)
      // For a mobile ending in 8001 the form must send '8001'.
      if (mobile.slice(-4) !== form.text('maskMobile')) {
        throw new Refusal(400, '收件人手机号后四位不正确')
      }
      const parcel = { shipperName: shipper.label, trackingNumber, dateShip: localTime() }
      // Refuses an order that is unpaid or already shipped, which keeps a second call from
      // replacing the parcel.
      takeStep(db, order, 'ship', parcel)
    })()
    return ok()
  },

  /** Decides an order's open after-sale case. */
  '/user/apiExtOrder/refundDecide'(call) {
    needRight(call, 'orders')
    // The id is the order's, not the case's; ok() is reached only if decideRefund didn't throw.
    decideRefund(call.db, call.form.number('id'), call.form.flag('agree'))
    return ok()
  },
}
