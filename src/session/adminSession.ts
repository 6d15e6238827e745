import { getXtoken } from '@/backend/admin'
import { answered, isOk, isUndecided, noRight, Refusal } from '@/backend/answers'
import type { AdminRight } from '@/settings/deployment'
import { store } from './store'

export interface AdminSession {
  /** For the calls of `backend/admin`. It stays in the page that asked for it: never stored, never in a path. */
  xtoken: string
  uid: number
  /** Whether the back end lets them do that; one that names no rights decides at each call. */
  may: (right: AdminRight) => boolean
}

/**
 * Signs the user into the administration, for what needs this right. Throws what stands in the way: nobody
 * answered, or the right is missing.
 */
export async function adminSession(right?: AdminRight): Promise<AdminSession> {
  const { token } = store
  const answer = token ? await answered(getXtoken({ token })) : noRight
  if (isUndecided(answer)) throw new Refusal(answer)
  if (!isOk(answer)) throw new Refusal(noRight)
  const { token: xtoken, uid = Number(store.uid), rights } = answer.data
  const may = (one: AdminRight) => rights?.includes(one) ?? true
  if (right && !may(right)) throw new Refusal(noRight)
  return { xtoken, uid, may }
}
