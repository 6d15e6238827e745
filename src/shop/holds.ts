import { answered, isNone, isOk, Refusal } from '@/backend/answers'
import { orderList, type Id } from '@/backend/operations'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { store } from '@/session/store'

/**
 * Whether the person has bought the goods and not given them back; without an answer, as the phone knows.
 * Throws when nobody can tell.
 */
export async function holds(goodsId: Id): Promise<boolean> {
  if (!store.token) return false
  const key = `held-${goodsId}`
  const fields = { token: store.token, goodsId, statusBatch: '1,2,3,4' }
  const answer = await answered(orderList(fields))
  if (!isOk(answer) && !isNone(answer)) {
    const known = getTempStorageData<boolean>(key)
    if (known === null) throw new Refusal(answer)
    return known
  }
  saveTempStorageData(key, isOk(answer), { stays: true })
  return isOk(answer)
}
