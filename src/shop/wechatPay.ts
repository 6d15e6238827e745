/*
 * Finishes a payment inside WeChat's browser once its authorisation has led back to the app.
 * `returnFromWechat` reads the action, the money and the order from the intent and either pays or
 * binds. An unbound account goes from paying to binding and back to paying, leaving the page for
 * each step, so the intent and the stored `PaidFor` carry the state between them.
 */
import { answered, isOk, NO_ANSWER, showRefusal } from '@/backend/answers'
import { wxBindOpenid, wxpayJsapi } from '@/backend/operations'
import { confirmed, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { currentPath, relaunch } from '@/platform/pages'
import { store } from '@/session/store'
import { askWechat, inWechat, takeWechatCode } from '@/session/wechat'
import { forgetPaidFor, readPaidFor, tellPaid } from './paidFor'

interface Bridge {
  invoke(
    name: 'getBrandWCPayRequest',
    order: Record<string, string>,
    done: (result: { err_msg: string }) => void,
  ): void
}

const UNBOUND = 50000

/** WeChat's browser pays by itself. What is paid shows on the page where it began, opened anew. */
async function payInWechat(code: string, money: string, orderId: string) {
  // Read before `forgetPaidFor` removes it, because `tellPaid` still needs it at the end.
  const what = readPaidFor(orderId)
  const { payName, remark = payName, end } = what
  const nextAction = JSON.stringify({ type: 0, id: Number(orderId) })
  const form = { code, token: store.token, money, payName, remark, nextAction }
  const answer = await answered(wxpayJsapi(form))
  if (answer.code === UNBOUND) {
    showLoading('自动绑定...')
    // An authorisation code works once, so binding asks for a new one.
    return askWechat(currentPath(), ['bind_process', money, orderId])
  }
  hideLoading()
  if (answer.code === NO_ANSWER) return toast('支付请求出错')
  if (!isOk(answer)) return showRefusal(answer)
  const bridge = (window as { WeixinJSBridge?: Bridge }).WeixinJSBridge
  if (!bridge) return toast('微信支付控件未加载')
  const { appid, timeStamp, nonceStr, prepayId, sign } = answer.data
  const order = {
    appId: appid,
    timeStamp,
    nonceStr,
    package: `prepay_id=${prepayId}`,
    signType: 'MD5',
    paySign: sign,
  }
  // The bridge answers through a callback, for a cancelled payment as well, so the outcome is read
  // from `err_msg`.
  const result = await new Promise<{ err_msg: string }>((done) =>
    bridge.invoke('getBrandWCPayRequest', order, done),
  )
  // Dropped whether or not the payment succeeded; the earlier returns leave it stored.
  forgetPaidFor(orderId)
  const isPaid = result.err_msg === 'get_brand_wcpay_request:ok'
  // An unpaid order without `end` stays on the current page.
  if (isPaid || end) relaunch(end ?? currentPath())
  toast(isPaid ? '支付成功' : '支付未完成')
  if (isPaid) await tellPaid(what)
}

async function bind(code: string, money: string, orderId: string) {
  const answer = await answered(wxBindOpenid({ code, token: store.token }))
  if (isOk(answer)) {
    showLoading('刷新授权...')
    return askWechat(currentPath(), ['pay', money, orderId])
  }
  hideLoading()
  if (answer.code === NO_ANSWER) toast('绑定请求失败')
  else await confirmed({ title: '绑定失败', content: answer.msg, showCancel: false })
}

/** Goes on with a payment for which this phone had left for WeChat's authorisation, whatever the page. */
export async function returnFromWechat() {
  const wechat = takeWechatCode('payment')
  if (!wechat) return
  const [action, money = '', orderId = ''] = wechat.intent
  if (!inWechat()) return toast('请在微信中操作')
  if (action === 'bind_process') {
    showLoading('自动绑定中...')
    await bind(wechat.code, money, orderId)
  } else if (action === 'pay') {
    showLoading('准备支付...')
    await payInWechat(wechat.code, money, orderId)
  }
}
