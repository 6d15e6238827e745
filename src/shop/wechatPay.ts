import { answered, isOk, NO_ANSWER, showRefusal } from '@/backend/answers'
import { wxBindOpenid, wxpayJsapi } from '@/backend/operations'
import { confirmed, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { getStorage } from '@/platform/storage'
import { store } from '@/session/store'
import { askWechat, inWechat } from '@/session/wechat'
import { tellPurchase } from './tellShop'

interface Bridge {
  invoke(
    name: 'getBrandWCPayRequest',
    order: Record<string, string>,
    done: (result: { err_msg: string }) => void,
  ): void
}

const UNBOUND = 50000

/** WeChat's browser pays by itself. True when it came to an end, whichever. */
async function payInWechat(code: string, money: string, orderId: string, address: string) {
  const goodsName = getStorage<string>('goodsName')
  const nextAction = JSON.stringify({ type: 0, id: Number(orderId) })
  const form = {
    code,
    token: store.token,
    money,
    payName: goodsName,
    remark: goodsName,
    nextAction,
  }
  const answer = await answered(wxpayJsapi(form))
  if (answer.code === UNBOUND) {
    showLoading('自动绑定...')
    askWechat(address, ['bind_process', money, orderId])
    return false
  }
  hideLoading()
  if (!isOk(answer)) {
    if (answer.code === NO_ANSWER) toast('支付请求出错')
    else showRefusal(answer)
    return false
  }
  const bridge = (window as { WeixinJSBridge?: Bridge }).WeixinJSBridge
  if (!bridge) {
    toast('微信支付控件未加载')
    return false
  }
  const { appid, timeStamp, nonceStr, prepayId, sign } = answer.data
  const order = {
    appId: appid,
    timeStamp,
    nonceStr,
    package: `prepay_id=${prepayId}`,
    signType: 'MD5',
    paySign: sign,
  }
  const result = await new Promise<{ err_msg: string }>((done) =>
    bridge.invoke('getBrandWCPayRequest', order, done),
  )
  const isPaid = result.err_msg === 'get_brand_wcpay_request:ok'
  toast(isPaid ? '支付成功' : '支付未完成')
  if (isPaid) void tellPurchase(goodsName)
  return true
}

async function bind(code: string, money: string, orderId: string, address: string) {
  const answer = await answered(wxBindOpenid({ code, token: store.token }))
  if (isOk(answer)) {
    showLoading('刷新授权...')
    askWechat(address, ['pay', money, orderId])
    return
  }
  hideLoading()
  if (answer.code === NO_ANSWER) toast('绑定请求失败')
  else await confirmed({ title: '绑定失败', content: answer.msg, showCancel: false })
}

/** Goes on with what the phone left for WeChat's authorisation. True when the payment came to an end. */
export async function returnFromWechat(
  { code, intent }: { code: string; intent: string[] },
  address: string,
): Promise<boolean> {
  const [action, money = '', orderId = ''] = intent
  if (!inWechat()) {
    toast('请在微信中操作')
    return false
  }
  if (action === 'bind_process') {
    showLoading('自动绑定中...')
    await bind(code, money, orderId, address)
  } else if (action === 'pay') {
    showLoading('准备支付...')
    return payInWechat(code, money, orderId, address)
  }
  return false
}
