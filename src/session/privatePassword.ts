import { isOk, type ApiResponse } from '@/backend/answers'
import { unchanged, updateUserExt } from '@/backend/userData'
import { localTime } from '@/text/dates'
import { protectPassword } from '@/text/password'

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

/** An old password could be read back from what is stored; one that was just entered is stored anew. */
export const renewPassword = async (checked: unknown, password: string) =>
  replacePassword(checked, passwordText(await protectPassword(password), new Date()))
