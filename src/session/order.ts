import { answered, isOk } from '@/backend/answers'
import { orderCreate, type OrderForm } from '@/backend/operations'
import { unsentKey } from '@/text/ids'
import { sendAsOne } from './sendOnce'
import { store } from './store'

type Wanted = Omit<OrderForm, 'token' | 'calculate'>

type Made = Awaited<ReturnType<typeof orderCreate>>

/** What was ordered last, word for word, while the app is open. */
const latest = new Map<string, Made>()
/** Orders whose payment nobody answered: they may be paid. */
const inDoubt = new Set<number>()

export const isInDoubt = (id: number) => inDoubt.has(id)
export const notePayment = (id: number, isUnheard: boolean) =>
  void (isUnheard ? inDoubt.add(id) : inDoubt.delete(id))

/**
 * The one way to order anything. Until somebody has answered, to the order and to its payment, whoever orders
 * the same for the same purpose again means that order. A page that may be loaded again after the answer
 * brings a `pageKey` of its own.
 */
export async function order(purpose: string, form: Wanted): Promise<Made> {
  const send = (pageKey: string) => orderCreate({ ...form, token: store.token, pageKey })
  if (form.pageKey) return answered(send(form.pageKey))
  const place = unsentKey(store.uid, 'order', purpose, JSON.stringify(form))
  const last = latest.get(place)
  if (last && isInDoubt(last.data.id)) return last
  const answer = await sendAsOne(place, send)
  if (isOk(answer)) latest.set(place, answer)
  return answer
}

/** What such an order would cost. */
export const priceOf = (form: Wanted) =>
  orderCreate({ ...form, token: store.token, calculate: true })
