import { answered, isOk } from '@/backend/answers'
import { orderList, type Id } from '@/backend/operations'
import { store } from '@/session/store'

/** Whether the person has bought the goods and not given them back. */
export async function holds(goodsId: Id): Promise<boolean> {
  if (!store.token) return false
  return isOk(await answered(orderList({ token: store.token, goodsId, statusBatch: '1,2,3,4' })))
}
