import { getXtoken } from '@/backend/admin'
import { answered, isOk, NO_ANSWER } from '@/backend/answers'
import { toast } from '@/platform/dialogs'
import type { AdminRight } from '@/settings/deployment'
import { store } from './store'

export interface AdminSession {
  /** For the calls of `backend/admin`. It stays in the page that asked for it: never stored, never in a path. */
  xtoken: string
  uid: number
  rights: AdminRight[]
}

async function signInAdmin() {
  const { token } = store
  const answer = token ? await answered(getXtoken({ token })) : undefined
  if (!isOk(answer)) return { refused: answer }
  const { token: xtoken, uid, rights } = answer.data
  return { session: { xtoken, uid, rights } }
}

/** Signs the user into the administration for a page that needs this right; else says why not. */
export async function adminSession(right: AdminRight): Promise<AdminSession | undefined> {
  const { session, refused } = await signInAdmin()
  if (session?.rights.includes(right)) return session
  toast(refused?.code === NO_ANSWER ? refused.msg : '无权限')
  return undefined
}

/**
 * The same without a word, for pages that offer more to who has a right, or any: most people have none.
 */
export async function adminLogin(right?: AdminRight): Promise<AdminSession | undefined> {
  const { session } = await signInAdmin()
  return !right || session?.rights.includes(right) ? session : undefined
}
