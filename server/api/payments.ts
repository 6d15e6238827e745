import { randomBytes } from 'node:crypto'
import { ok, Refusal, type Call, type Operations } from '../operation.ts'
import { toCents } from '../shop/money.ts'
import { createPayment, isSettled, readPayment } from '../shop/payments.ts'
import { accountOf, takeOpenid } from './wechat.ts'

/** What happens after the payment: type 0 pays the order with that id. */
function orderAfter({ form }: Call): number | null {
  const next = form.json('nextAction') as { type?: unknown; id?: unknown } | null | undefined
  return next && Number(next.type) === 0 && Number(next.id) > 0 ? Number(next.id) : null
}

/** Starts a payment; `codeUrl` opens the page that stands in for WeChat. */
function startPayment(call: Call) {
  const { db, form, origin, needUser } = call
  const uid = needUser().id
  const cents = toCents(form.text('money'))
  if (!(cents > 0)) throw new Refusal(400, '支付金额不正确')
  const name = form.text('remark') || form.text('payName') || '账户充值'
  const id = createPayment(db, { uid, cents, name, orderId: orderAfter(call) })
  return { outTradeId: id, codeUrl: `${origin}/pay/${id}` }
}

/** What WeChat's own payment calls take. The simulated one needs `codeUrl` only. */
function orderInformation(call: Call) {
  const payment = startPayment(call)
  return {
    ...payment,
    appid: call.form.text('appid'),
    prepayId: payment.outTradeId,
    nonceStr: randomBytes(8).toString('hex'),
    timeStamp: String(Math.floor(Date.now() / 1000)),
    sign: 'simulated',
  }
}

/** Money from outside, through a simulated WeChat payment. */
export const paymentOperations: Operations = {
  '/pay/wx/qrcode': (call) => ok(startPayment(call)),
  '/pay/wx/app': (call) => ok(orderInformation(call)),
  '/pay/wx/jsapi'(call) {
    const { db, form, needUser } = call
    // WeChat's browser pays as the WeChat user behind the code, who must be this account's.
    if (accountOf(db, takeOpenid(db, form.text('code'))) !== needUser().id) {
      throw new Refusal(50000, '微信绑定已失效，请重新绑定')
    }
    return ok(orderInformation(call))
  },
  '/pay/query'({ db, form, needUser }) {
    const payment = readPayment(db, form.text('outTradeId'))
    if (payment?.uid !== needUser().id) throw new Refusal(700, '没有这笔支付')
    return ok({ status: isSettled(db, payment) ? 1 : 0 })
  },
}
