import { answered } from '@/backend/answers'
import { login_email, login_mobile, type Login } from '@/backend/operations'
import { hideLoading, toast } from '@/platform/dialogs'
import { relaunch } from '@/platform/pages'
import { getStorage, removeStorage } from '@/platform/storage'
import { deviceId } from '@/platform/system'
import { signIn } from '@/session/session'

/** The first settings object of a new user. */
export const initialUserExt = JSON.stringify({
  myzanstr: ',,',
  myqiangnum: 0,
  myzannum: 0,
  mydaynum: '',
  mydakanum: 0,
  other1str: '',
  other2str: '',
  other3str: '',
  other4str: '',
  other1num: 0,
  other2num: 0,
  other3num: 0,
  other4num: 0,
})

/** Signs in by mobile number or by mail address, as the tabs of the forms offer it. */
export const logIn = (tab: number, name: string, pwd: string, expireSeconds: number) =>
  answered(
    tab === 0
      ? login_mobile(name, pwd, deviceId(), 'h5', expireSeconds)
      : login_email({ email: name, pwd, deviceId: '1', deviceName: '1', expireSeconds }),
  )

/** Back to the page that asked for the login, or home. */
export function returnToApp() {
  const path = getStorage<string>('pageUrl')
  removeStorage('pageUrl')
  relaunch(path || '/pages/index/index')
}

/** Takes a fresh login into the app; stays on the page when the user's data can't be read. */
export async function enter(login: Login) {
  const isIn = await signIn(login).catch(() => false)
  hideLoading()
  if (isIn) returnToApp()
  else toast('用户信息读取失败，请稍后重试')
}
