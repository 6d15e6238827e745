import { isOk, type ApiResponse } from '@/backend/answers'
import { unchanged, updateUserExt } from '@/backend/userData'
import { localTime } from '@/text/dates'

// What is stored: the protected password, "|||" and when it was set.

export const passwordText = (protectedPassword: string, now: Date) =>
  `${protectedPassword}|||${localTime(now).replace(' ', '-')}`

/**
 * Puts a new text in the place of the one that the old password was checked against, or removes it.
 * Undefined when the password was changed elsewhere meanwhile: then it stays as it is.
 */
export async function replacePassword(
  checked: unknown,
  text: string | undefined,
): Promise<ApiResponse | undefined> {
  let isCurrent = true
  const answer = await updateUserExt((ext) => {
    isCurrent = ext.mypassword === checked
    if (!isCurrent) return unchanged
    if (text) ext.mypassword = text
    else delete ext.mypassword
  })
  return isCurrent || !isOk(answer) ? answer : undefined
}
