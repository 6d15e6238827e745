import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { sendNotice, type Tag } from '@/social/notices'

/** What a payment is for. It waits on the phone while WeChat's authorisation has the screen. */
export interface PaidFor {
  /** What the payer reads on the bill. */
  payName: string
  remark?: string
  /** Who hears of it once it is paid, and with which words of the payer. */
  notice?: { to: string | number; tag: Tag; text: string; said?: string }
  /** The page on which it ends in WeChat's own browser, if not on the one where it began. */
  end?: string
}

const place = (orderId: string | number) => `paidFor${orderId}`

export const keepPaidFor = (orderId: string | number, what: PaidFor) =>
  setStorage(place(orderId), what)
export const readPaidFor = (orderId: string | number) =>
  getStorage<PaidFor>(place(orderId)) || { payName: '购买商品' }
export const forgetPaidFor = (orderId: string | number) => removeStorage(place(orderId))

/** Never rejects. */
export async function tellPaid({ notice }: PaidFor) {
  if (!notice) return
  const { to, tag, text, said } = notice
  const isSent = said && (await sendNotice(to, tag, `${text}并留言：${said}`))
  // Words that were refused don't keep anybody from hearing of the payment.
  if (!isSent) await sendNotice(to, tag, text)
}
