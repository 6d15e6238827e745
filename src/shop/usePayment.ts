import { onBeforeUnmount, shallowRef, watch } from 'vue'
import { hideLoading } from '@/platform/dialogs'
import { currentPath, onPageLoad, redirectPage } from '@/platform/pages'
import { payOrder, type Payment } from '@/session/payOrder'
import { askWechat, inWechat, takeWechatCode } from '@/session/wechat'
import { returnFromWechat } from './wechatPay'

export interface PaymentCode {
  url: string
  due: string
  hasRest: boolean
}

/**
 * Pays created orders: the balance first, WeChat for the rest. Show `code` in a `<PayPanel>`. In WeChat's
 * own browser the page is left for the authorisation; `back`, a page that uses this too, ends the payment
 * when it is opened again.
 */
export function usePayment(back = currentPath) {
  const code = shallowRef<PaymentCode>()
  let waiting: AbortController | undefined
  const stop = () => waiting?.abort()
  onBeforeUnmount(stop)
  watch(code, (shown) => shown || stop())

  async function pay(
    order: { id: number; amountReal: number },
    payName: string,
    remark = payName,
  ): Promise<Payment> {
    stop()
    waiting = new AbortController()
    const payment = await payOrder(order, {
      payName,
      remark,
      signal: waiting.signal,
      leaveToPay: inWechat() ? (due) => askWechat(back(), ['pay', due, order.id]) : undefined,
      showCode(url, due) {
        hideLoading()
        code.value = { url, due, hasRest: Number(due) < order.amountReal }
      },
    })
    if (payment !== 'timeout') code.value = undefined
    return payment
  }

  onPageLoad((query) => {
    const wechat = takeWechatCode(query)
    if (!wechat) return
    void returnFromWechat(wechat, currentPath()).then((isOver) => {
      if (isOver) redirectPage('pages/order/index')
    })
  })

  return { code, pay }
}
