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
  return token ? answered(getXtoken({ token })) : undefined
}

/** Signs the user into the administration for a page that needs this right; else says why not. */
export async function adminSession(right: AdminRight): Promise<AdminSession | undefined> {
  const answer = await signInAdmin()
  if (isOk(answer) && answer.data.rights.includes(right)) {
    const { token, uid, rights } = answer.data
    return { xtoken: token, uid, rights }
  }
  toast(answer?.code === NO_ANSWER ? answer.msg : '无权限')
  return undefined
}

/** What the user may do in the administration, for pages that offer ways into it; mostly nothing. */
export async function adminRights(): Promise<AdminRight[]> {
  const answer = await signInAdmin()
  return isOk(answer) ? answer.data.rights : []
}
