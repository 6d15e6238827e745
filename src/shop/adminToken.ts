import { answered, isOk } from '@/backend/answers'
import { getXtoken } from '@/backend/admin'
import { store } from '@/session/store'

/** The right to administrate, fetched anew for each page; "" for everybody without it. */
export async function adminToken(): Promise<string> {
  const answer = await answered(getXtoken({ token: store.token }))
  return isOk(answer) ? answer.data.token : ''
}
