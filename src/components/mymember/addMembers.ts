import { addUser, modifyUser } from '@/backend/admin'
import { answered, isOk, type ApiResponse } from '@/backend/answers'
import { getgroupKey, joinGroup, login_mobile, type Id } from '@/backend/operations'
import { store } from '@/session/store'

export interface NewMember {
  name: string
  mobile: string
  pwd: string
  /** What the account is remembered by, such as a post. */
  duty: string
}

/**
 * Opens an account for a new colleague and lets it join the company: the app signs in as them for a
 * moment. Who has an account already joins with its password.
 */
export async function addMember(
  xtoken: string,
  { name, mobile, pwd, duty }: NewMember,
  joinKey: string,
): Promise<ApiResponse> {
  const account = { nick: name, mobile, xiaoqu: mobile, pwd, remark: duty }
  const made = await answered(addUser(xtoken, account))
  const login = await answered(login_mobile(mobile, pwd, '', 'h5', 60))
  // An account that stood before has a password of its own: then that is what went wrong.
  if (!isOk(login)) return isOk(made) ? login : made
  return answered(joinGroup({ joinKey, token: login.data.token }))
}

/** A key just long enough to let these people in. */
export const shortKey = (organizeId: Id, minutes = 10) =>
  answered(getgroupKey(organizeId, minutes, false, store.token))

/** Gives a member another name; what else is noted on the account stays. */
export const renameMember = (xtoken: string, id: Id, nick: string) =>
  answered(modifyUser(xtoken, { id, nick }))
