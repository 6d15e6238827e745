import { localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Operations } from '../operation.ts'
import { readOrder } from '../orders.ts'

const types = ['仅退款', '退款退货', '换货']

interface RefundCase {
  type: number
  reason: string
  remark: string
  pic: string
  isPending: number
  dateAdd: string
}

/** The after-sale applications of an order, newest first. */
export function refundsOf(db: Db, orderId: number) {
  const cases = sql<RefundCase>(db, 'SELECT * FROM refundCase WHERE orderId = ? ORDER BY id DESC')
  return cases.all(orderId).map(({ type, reason, remark, pic, isPending, dateAdd }) => ({
    baseInfo: {
      typeStr: types[type] ?? '',
      statusStr: isPending ? '待处理' : '已撤销',
      reason,
      remark,
      dateAdd,
    },
    pics: pic
      .split(',')
      .filter(Boolean)
      .map((address) => ({ pic: address })),
    isPending: isPending === 1,
  }))
}

/** After-sale applications; deciding them is done outside this back end. */
export const refundOperations: Operations = {
  '/order/refundApply/apply'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('orderId'))
    const type = form.number('type')
    if (order.status < 1) throw new Refusal(20017, '订单还没有付款')
    if (!types[type]) throw new Refusal(400, '请选择售后类型')
    if (!form.text('reason').trim()) throw new Refusal(400, '请选择售后原因')
    if (refundsOf(db, order.id).some(({ isPending }) => isPending)) {
      throw new Refusal(20018, '该订单已有处理中的售后申请')
    }
    const fields = [form.text('reason'), form.text('remark'), form.text('pic'), localTime()]
    sql(
      db,
      `INSERT INTO refundCase (orderId, type, reason, remark, pic, dateAdd)
       VALUES (?, ?, ?, ?, ?, ?)`,
    ).run(order.id, type, ...fields)
    return ok()
  },

  '/order/refundApply/info'({ db, form, needUser }) {
    const cases = refundsOf(db, readOrder(db, needUser().id, form.number('orderId')).id)
    return cases.length ? ok(cases) : nothing('没有售后申请')
  },

  '/order/refundApply/cancel'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('orderId'))
    const pending = 'UPDATE refundCase SET isPending = 0 WHERE orderId = ? AND isPending = 1'
    const { changes } = sql(db, pending).run(order.id)
    return changes ? ok() : nothing('没有处理中的售后申请')
  },
}
