import { computed, reactive, watch } from 'vue'
import { isOk } from '@/backend/answers'
import { userAmount } from '@/backend/operations'
import { globalData } from '@/settings/globalData'
import { priceOf } from './order'
import { store } from './store'

const unread = { score: 0, balance: 0, isRead: false }
/** Points and money (yuan) of the signed-in user, as last read. */
export const purse = reactive({ ...unread })
/** The same as people see it: what wasn't read yet isn't empty. */
export const shownPurse = computed(() => (purse.isRead ? purse : { score: '--', balance: '--' }))

watch(
  () => store.uid,
  () => Object.assign(purse, unread),
)

/** Reads the purse again. A refusal leaves what was read last. */
export async function readPurse() {
  const answer = await userAmount(store.token)
  if (isOk(answer)) Object.assign(purse, answer.data, { isRead: true })
  return answer
}

/** What one answer of the AI costs is a goods item like any other. */
export const answerGoods = () => JSON.stringify([{ goodsId: globalData.aiGoodsid, number: 1 }])

/** Points that one answer costs; 0 until it was read. */
export const answerPrice = reactive({ score: 0 })

export async function readAnswerPrice(): Promise<number> {
  if (!answerPrice.score && store.token) {
    const answer = await priceOf({ goodsJsonStr: answerGoods() })
    if (isOk(answer)) answerPrice.score = answer.data.score
  }
  return answerPrice.score
}

/** 1 buys points, 2 turns balance into points. */
export type ChargeType = 1 | 2

/** The points panel above all pages. */
export const charging = reactive({ showCharge: false, chargeType: 1 as ChargeType })

/** Opens the points panel, without a type on the tab it showed last. */
export function openCharge(chargeType: ChargeType = charging.chargeType) {
  Object.assign(charging, { showCharge: true, chargeType })
}
