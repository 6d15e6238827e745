import { getXtoken } from '@/backend/admin'
import { answered, isOk, isUndecided, noRight, Refusal } from '@/backend/answers'
import type { AdminRight } from '@/settings/deployment'
import { store } from './store'

export interface AdminSession {
  /** For the calls of `backend/admin`. It stays in the page that asked for it: never stored, never in a path. */
  xtoken: string
  uid: number
  rights: AdminRight[]
}

/**
 * Signs the user into the administration, for what needs this right. Throws what stands in the way: nobody
 * answered, or the right is missing.
 */
export async function adminSession(right?: AdminRight): Promise<AdminSession> {
  const { token } = store
  const answer = token ? await answered(getXtoken({ token })) : noRight
  if (isUndecided(answer)) throw new Refusal(answer)
  if (!isOk(answer) || (right && !answer.data.rights.includes(right))) throw new Refusal(noRight)
  const { token: xtoken, uid, rights } = answer.data
  return { xtoken, uid, rights }
}
