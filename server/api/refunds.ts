/*
 * Lets buyers apply for a refund, look at it and withdraw it, and answers the app's questions
 * about orders of suppliers. Operations that ask about an order find it through `orderOf`, which
 * passes the user's own id along; applying and withdrawing hand that id to the shop's functions
 * instead.
 */
import { afterSaleReasons } from '../../src/shop/core/afterSale.ts'
import { needOurs } from '../articles/ownPictures.ts'
import { sql } from '../db.ts'
import { nothing, ok, type Call, type Operations } from '../operation.ts'
import { readGoods } from '../shop/goods.ts'
import { linesOf, readOrder, type Order } from '../shop/orders.ts'
import { applyForRefund, refundsOf, supplierTypes, withdrawRefund } from '../shop/refunds.ts'

/** What only orders of suppliers need; it is kept for whoever decides. */
const moreFields = [
  'logisticsStatus',
  'reasonId',
  'skuId',
  'skuNum',
  'goodsBackType',
  'packageDesc',
]

/**
 * Order numbers may come with a prefix: "AB12" gives 12. A text without digits becomes empty and
 * gives 0.
 */
const orderOf = ({ db, form, needUser }: Call, field = 'orderId'): Order =>
  readOrder(db, needUser().id, Number(form.text(field).replace(/^\D+/, '')))

/** After-sale applications of buyers, and what suppliers answer to them. */
export const refundOperations: Operations = {
  '/order/refundApply/apply'({ db, form, needUser }) {
    // `pic` holds several pictures, split by commas. They are checked before the application is
    // written, which keeps the text as it came.
    needOurs(form.text('pic').split(','), [])
    applyForRefund(db, needUser().id, form.number('orderId'), {
      type: form.number('type'),
      reason: form.text('reason'),
      remark: form.text('remark'),
      pic: form.text('pic'),
      more: form.texts(moreFields),
    })
    return ok()
  },

  '/order/refundApply/info'(call) {
    const cases = refundsOf(call.db, orderOf(call))
    return cases.length ? ok(cases) : nothing('没有售后申请')
  },

  '/order/refundApply/cancel'({ db, form, needUser }) {
    withdrawRefund(db, needUser().id, form.number('orderId'))
    return ok()
  },

  '/jdvop/refund/canRefundNumber'(call) {
    const order = orderOf(call, 'jdOrderId')
    const supplied = linesOf(call.db, order.id).filter(
      ({ goodsId }) => String(readGoods(call.db, goodsId)?.details.vop) === call.form.text('skuId'),
    )
    // Three bought and one returned leave 2; an order without this article gives 0.
    return ok(supplied.reduce((sum, { number, returned }) => sum + number - returned, 0))
  },
  '/jdvop/refund/refundType': (call) => ok(supplierTypes[orderOf(call, 'jdOrderId').type] ?? []),
  '/jdvop/refund/goodsBackType'(call) {
    // The answer is the same for each order; this only checks that the user may ask.
    orderOf(call, 'jdOrderId')
    return ok([
      { code: 4, name: '上门取件' },
      { code: 40, name: '自行寄回' },
    ])
  },

  '/joycityPoints/orders/searchAfsApplyReasonList'(call) {
    orderOf(call)
    // Positions 6 to 10 of the shared list, numbered anew from 1: position 6 gets id 1. Reordering
    // that list changes what an id means.
    return ok(
      afterSaleReasons.slice(6, 11).map((applyReasonName, at) => ({
        applyReasonId: at + 1,
        applyReasonName,
      })),
    )
  },
  '/joycityPoints/orders/searchAfsOrderDetail'({ db, form, needUser }) {
    // "AS12" gives 12. The query asks for the user as well, so somebody else's case gets the same
    // answer as one that doesn't exist.
    const id = Number(form.text('afterSaleId').replace(/^AS/, ''))
    const order = sql<Order>(
      db,
      `SELECT * FROM shopOrder WHERE uid = ?
         AND id = (SELECT orderId FROM refundCase WHERE id = ?)`,
    ).get(needUser().id, id)
    const found = order && refundsOf(db, order).find(({ baseInfo }) => baseInfo.id === id)
    if (!found) return nothing('没有售后申请')
    const { dateAdd, statusStr } = found.baseInfo
    const log = {
      operator: '供应商：',
      operationDesc: `已收到申请，${statusStr}`,
      createdTime: dateAdd,
    }
    return ok({ afsLogs: [log] })
  },
}
