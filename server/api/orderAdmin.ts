import { needSiteAdmin } from '../access.ts'
import { sql } from '../db.ts'
import type { Goods } from '../goods.ts'
import { nothing, ok, Refusal, type Operations } from '../operation.ts'
import type { Order } from '../orders.ts'
import { listRows } from '../paging.ts'
import { orderLines, orderRecord } from './orders.ts'
import { refundsOf } from './refunds.ts'

/** Express companies by the ids under which the app offers them. */
const shippers: Record<number, string> = {
  16: 'EMS',
  57: '顺丰速运',
  61: '申通快递',
  75: '韵达速递',
  81: '圆通速递',
  89: '中通快递',
  379: '京东快递',
  386: '极兔速递',
}

interface ManagedOrder extends Order {
  remarkAdmin: string
  shipperName: string
  trackingNumber: string
}

/** The shop's staff see all orders and ship the paid ones. */
export const orderAdminOperations: Operations = {
  '/user/apiExtShopGoods/list'(call) {
    needSiteAdmin(call)
    const category = call.form.number('categoryIdSel')
    return listRows<Goods & { numberOrders: number }>(
      call,
      {
        columns: `*, (SELECT COUNT(DISTINCT orderId) FROM orderLine WHERE goodsId = goods.id)
          AS numberOrders`,
        from: 'goods WHERE (categoryId = ? OR ? = 0)',
        values: [category, category],
        order: 'id',
      },
      ({ id, name, pic, numberOrders }) => ({ id, name, pic, numberOrders }),
    )
  },

  '/user/apiExtOrder/list'(call) {
    needSiteAdmin(call)
    const { db, form } = call
    const conditions: [string, string | number][] = [['status > ?', -2]]
    const given = (field: string) => form.text(field) !== ''
    if (given('status')) conditions.push(['status = ?', form.number('status')])
    if (given('isPay')) conditions.push(['(status > 0) = ?', form.flag('isPay') ? 1 : 0])
    if (given('refundStatus')) {
      const pending = 'id IN (SELECT orderId FROM refundCase WHERE isPending = 1)'
      conditions.push([`(${pending}) = (? > 0)`, form.number('refundStatus')])
    }
    if (given('dateAddBegin')) conditions.push(['dateAdd >= ?', form.text('dateAddBegin')])
    if (given('dateAddEnd')) conditions.push(['dateAdd < ?', `${form.text('dateAddEnd')}~`])
    if (given('goodsId')) {
      const ofGoods = 'id IN (SELECT orderId FROM orderLine WHERE goodsId = ?)'
      conditions.push([ofGoods, form.number('goodsId')])
    }
    return listRows<ManagedOrder>(
      call,
      {
        from: `shopOrder WHERE ${conditions.map(([text]) => text).join(' AND ')}`,
        values: conditions.map(([, value]) => value),
        order: 'dateAdd DESC',
      },
      (order) => ({
        ...orderRecord(db, order),
        remarkAdmin: order.remarkAdmin,
        goodsList: orderLines(db, order.id),
      }),
    )
  },

  '/user/apiExtOrder/detail'(call) {
    needSiteAdmin(call)
    const { db, form } = call
    const order = sql<ManagedOrder>(db, 'SELECT * FROM shopOrder WHERE id = ?').get(
      form.number('id'),
    )
    if (!order) return nothing('订单不存在')
    const { shipperName, trackingNumber, remarkAdmin } = order
    const receiver = JSON.parse(order.receiver) as Record<string, string>
    return ok({
      order: { ...orderRecord(db, order), remarkAdmin },
      goodsList: orderLines(db, order.id),
      apiExtOrderLogistics: { ...receiver, shipperName, trackingNumber },
      refundApplies: refundsOf(db, order.id),
      logisticsTraces: [],
    })
  },

  '/user/apiExtOrder/remarkAdmin'(call) {
    needSiteAdmin(call)
    const { db, form } = call
    const { changes } = sql(db, 'UPDATE shopOrder SET remarkAdmin = ? WHERE id = ?').run(
      form.text('remarkAdmin'),
      form.number('id'),
    )
    return changes ? ok() : nothing('订单不存在')
  },

  '/user/apiExtOrder/fahuo'(call) {
    needSiteAdmin(call)
    const { db, form } = call
    const shipperName = shippers[form.number('expressCompanyId')]
    if (!shipperName) throw new Refusal(400, '请选择快递公司')
    if (!form.text('number').trim()) throw new Refusal(400, '请填写快递单号')
    const { changes } = sql(
      db,
      `UPDATE shopOrder SET status = 2, shipperName = ?, trackingNumber = ?
       WHERE id = ? AND status = 1`,
    ).run(shipperName, form.text('number'), form.number('id'))
    if (!changes) throw new Refusal(20016, '该订单不在待发货状态')
    return ok()
  },
}
