import { answered } from '@/backend/answers'
import { orderCreate, type OrderForm } from '@/backend/operations'
import { unsentKey } from '@/text/ids'
import { sendAsOne } from './sendOnce'
import { store } from './store'

type Wanted = Omit<OrderForm, 'token' | 'calculate'>

/**
 * The one way to order anything. Until somebody has answered, the order's name stays on the phone, and
 * whoever orders the same for the same purpose again means that order. A page that may be loaded again
 * after the answer brings a `pageKey` of its own.
 */
export function order(purpose: string, form: Wanted) {
  const send = (pageKey: string) => orderCreate({ ...form, token: store.token, pageKey })
  return form.pageKey
    ? answered(send(form.pageKey))
    : sendAsOne(unsentKey(store.uid, 'order', purpose, JSON.stringify(form)), send)
}

/** What such an order would cost. */
export const priceOf = (form: Wanted) =>
  orderCreate({ ...form, token: store.token, calculate: true })
