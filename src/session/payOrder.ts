import { answered, isOk, isUndecided, NO_ANSWER, showRefusal } from '@/backend/answers'
import { orderPay, payQuery, wxpayQrcode } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { isInDoubt, notePayment } from './order'
import { purse, readPurse } from './purse'
import { store } from './store'

export interface PayOptions {
  /** What the payer reads on the bill. */
  payName: string
  remark?: string
  /**
   * Shows WeChat's payment address, as a QR code for another phone and as a link for this one, and the
   * yuan to pay there; the balance pays the rest.
   */
  showCode: (codeUrl: string, due: string) => void
  /** In WeChat's own browser: leaves to have these yuan paid there, in place of the code. */
  leaveToPay?: (due: string) => void
  /** Ends the waiting when the page goes. */
  signal?: AbortSignal
}

/** "unpaid" covers everything that leaves the order as it is: a refusal, a lost line, a page that went. */
export type Payment = 'paid' | 'timeout' | 'unpaid'

const PAUSE = 3000
const MOST_REPEATS = 21

/** Who pays on this phone has left the app: the pause lasts until they are back, and ends at once then. */
const pause = (signal?: AbortSignal) =>
  new Promise<void>((done) => {
    const over = new AbortController()
    const end = () => {
      over.abort()
      clearTimeout(timer)
      done()
    }
    const timer = setTimeout(() => document.hidden || end(), PAUSE)
    signal?.addEventListener('abort', end, { signal: over.signal })
    const back = () => document.hidden || end()
    document.addEventListener('visibilitychange', back, { signal: over.signal })
  })

/** The order was paid before: by another phone, or by a call whose answer got lost. */
const isPaid = (answer: { code: number }) => isOk(answer) || answer.code === 20011

/** A payment whose answer got lost is asked for again: nobody shall think that it failed. */
export async function payFromBalance(id: number) {
  const pay = () => answered(orderPay(store.token, id))
  let answer = await pay()
  if (answer.code === NO_ANSWER) answer = await pay()
  notePayment(id, isUndecided(answer))
  return isPaid(answer) ? { ...answer, code: 0 } : answer
}

/** Asks until the money has arrived. A query that gets no answer counts as "not yet". */
async function awaitPayment(outTradeId: string, signal?: AbortSignal): Promise<Payment> {
  for (let repeats = 0; repeats <= MOST_REPEATS; repeats += 1) {
    if (repeats) await pause(signal)
    const answer = await answered(payQuery(store.token, outTradeId))
    if (signal?.aborted) return 'unpaid'
    if (isUndecided(answer)) continue
    if (!isOk(answer)) {
      showRefusal(answer)
      return 'unpaid'
    }
    if (answer.data.status === 1) return 'paid'
  }
  toast('支付超时')
  return 'timeout'
}

/** Has these yuan paid through WeChat; `nextAction` says what the back end then does with them. */
async function payByCode(
  money: string,
  nextAction: string,
  { payName, remark = payName, showCode, signal }: PayOptions,
): Promise<Payment> {
  const form = { code: '', token: store.token, money, payName, remark, nextAction } as const
  const answer = await answered(wxpayQrcode(form))
  if (!isOk(answer)) {
    if (isPaid(answer)) return 'paid'
    showRefusal(answer)
    return 'unpaid'
  }
  showCode(answer.data.codeUrl, money)
  return awaitPayment(answer.data.outTradeId, signal)
}

/** Adds yuan to the balance, through WeChat. */
export const recharge = (money: string, options: Omit<PayOptions, 'leaveToPay'>) =>
  payByCode(money, '', options)

/** Pays a created order from the balance, and what the balance lacks through WeChat. */
export async function payOrder(
  order: { id: number; amountReal: number },
  options: PayOptions,
): Promise<Payment> {
  await readPurse().catch(() => {})
  const due = (order.amountReal - purse.balance).toFixed(2)
  if (Number(due) <= 0 || isInDoubt(order.id)) {
    const answer = await payFromBalance(order.id)
    if (isOk(answer)) return 'paid'
    // What a balance that pays for nothing more refuses is paid as any other order.
    if (Number(due) <= 0 || isUndecided(answer)) {
      showRefusal(answer)
      return 'unpaid'
    }
  }
  if (options.leaveToPay) {
    options.leaveToPay(due)
    return 'unpaid'
  }
  return payByCode(due, JSON.stringify({ type: 0, id: order.id }), options)
}
