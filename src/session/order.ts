import { answered, isSignedOut, isUndecided } from '@/backend/answers'
import { orderCreate, type OrderForm } from '@/backend/operations'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { unsentKey, uuid } from '@/text/ids'
import { store } from './store'

type Wanted = Omit<OrderForm, 'token' | 'calculate'>

/** Orders under way: another one like it is a second order, not another try. */
const underWay = new Set<string>()

function keep(place: string, keys: string[]) {
  try {
    if (keys.length) setStorage(place, keys)
    else removeStorage(place)
  } catch (error) {
    console.warn('the name of an order was not kept', error) // the phone is full: it is ordered all the same
  }
}

/**
 * The one way to order anything. Until somebody has answered, the order's name stays on the phone, and
 * whoever orders the same for the same purpose again means that order. A page that may be loaded again
 * after the answer brings a `pageKey` of its own.
 */
export async function order(purpose: string, form: Wanted) {
  const place = unsentKey(store.uid, 'order', purpose, JSON.stringify(form))
  const kept = () => getStorage<string[]>(place) || []
  const pageKey = form.pageKey || (kept().find((key) => !underWay.has(key)) ?? uuid(16))
  const others = () => kept().filter((key) => key !== pageKey)
  underWay.add(pageKey)
  if (!form.pageKey) keep(place, [...others(), pageKey])
  const answer = await answered(orderCreate({ ...form, token: store.token, pageKey }))
  underWay.delete(pageKey)
  // Who was signed out meanwhile may have ordered with an earlier try.
  if (!form.pageKey && !isUndecided(answer) && !isSignedOut(answer)) keep(place, others())
  return answer
}

/** What such an order would cost. */
export const priceOf = (form: Wanted) =>
  orderCreate({ ...form, token: store.token, calculate: true })
