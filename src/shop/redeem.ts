import { answered, isOk, showRefusal } from '@/backend/answers'
import { exchangeCoupons } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { readCard } from './couponCard'

/** Turns a printed card into a coupon; whoever typed it is told why it is none. */
export async function redeem(cardNo: string): Promise<boolean> {
  // Printed cards have a blank in their middle.
  const card = readCard(cardNo.replace(' ', ''))
  if (!card) {
    toast('券号错误')
    return false
  }
  const answer = await answered(exchangeCoupons(store.token, card.number, card.pwd))
  return isOk(answer) || showRefusal(answer)
}
