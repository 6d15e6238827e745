import { answered, isOk, showRefusal } from '@/backend/answers'
import { userDetail } from '@/backend/operations'
import { askText, Cancelled, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { store } from '@/session/store'
import { checkPassword, storedPassword } from '@/text/password'

/** Whether this person may see their private space now. Who has set no password isn't asked. */
export async function askPrivatePassword(): Promise<boolean> {
  const answer = await answered(userDetail(store.token))
  if (!isOk(answer)) {
    showRefusal(answer)
    return false
  }
  const password = storedPassword(answer.data.ext?.mypassword)
  if (!password) return true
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
    showLoading('') // checking takes the phone a moment on purpose
    const isRight = await checkPassword(typed, password, store.uid)
    hideLoading()
    if (isRight) return true
    toast('密码错误')
  }
}
