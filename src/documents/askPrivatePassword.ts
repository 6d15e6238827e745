/*
 * Reads the stored password from the user's record, then asks in a dialog and checks what was
 * typed, repeating after a wrong one until it is right or the dialog is left.
 */
import { answered, isOk, showRefusal } from '@/backend/answers'
import { userDetail } from '@/backend/operations'
import { askText, Cancelled, toast, whileLoading } from '@/platform/dialogs'
import { openPage, rememberPlace } from '@/platform/pages'
import { renewPassword } from '@/session/privatePassword'
import { store } from '@/session/store'
import { checkPassword, isProtected, storedPassword } from '@/text/password'

/** Whether this person may see their private space now. Who has set no password isn't asked. */
export async function askPrivatePassword(): Promise<boolean> {
  const isHere = rememberPlace()
  const answer = await answered(userDetail(store.token))
  if (!isOk(answer)) return isHere() && showRefusal(answer)
  const stored = answer.data.ext?.mypassword
  const password = storedPassword(stored)
  // Decided before the page is checked: without a password the answer is true even when the person
  // has moved on.
  if (!password) return true
  if (!isHere()) return false
  for (;;) {
    const typed = await askText({
      title: '输入密码',
      placeholder: '请输入密码',
      isSecret: true,
      cancelText: '忘记密码',
    }).catch((reason: unknown) => reason as Cancelled)
    if (typeof typed !== 'string') {
      if (typed.how === 'button') openPage('/pages/login/lostpass')
      return false
    }
    // Checking takes the phone a moment on purpose.
    const isRight = await whileLoading(checkPassword(typed, password, store.uid))
    // Renewal needs the typed words, so it can happen only after they proved right; entry doesn't
    // wait for it.
    if (isRight && !isProtected(password)) void renewPassword(stored, typed)
    if (isRight) return true
    toast('密码错误')
  }
}
