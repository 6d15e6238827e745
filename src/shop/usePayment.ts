import { onBeforeUnmount, shallowRef, watch } from 'vue'
import { hideLoading } from '@/platform/dialogs'
import { currentPath } from '@/platform/pages'
import { payOrder, type Payment } from '@/session/payOrder'
import { askWechat, inWechat } from '@/session/wechat'
import { keepPaidFor, tellPaid, type PaidFor } from './paidFor'

export interface PaymentCode {
  url: string
  due: string
  hasRest: boolean
}

/**
 * Pays created orders: the balance first, WeChat for the rest. Show `code` in a `<PayPanel>`. In WeChat's
 * own browser the page is left for the authorisation, and `wechatPay` goes on when it is opened again.
 */
export function usePayment() {
  const code = shallowRef<PaymentCode>()
  let waiting: AbortController | undefined
  const stop = () => waiting?.abort()
  onBeforeUnmount(stop)
  watch(code, (shown) => shown || stop())

  async function pay(order: { id: number; amountReal: number }, what: PaidFor): Promise<Payment> {
    stop()
    waiting = new AbortController()
    const leaveToPay = (due: string) => {
      keepPaidFor(order.id, what)
      askWechat(currentPath(), ['pay', due, order.id])
    }
    const payment = await payOrder(order, {
      payName: what.payName,
      remark: what.remark,
      signal: waiting.signal,
      leaveToPay: inWechat() ? leaveToPay : undefined,
      showCode(url, due) {
        hideLoading()
        code.value = { url, due, hasRest: Number(due) < order.amountReal }
      },
    })
    if (payment !== 'timeout') code.value = undefined
    if (payment === 'paid') void tellPaid(what)
    return payment
  }

  return { code, pay }
}
