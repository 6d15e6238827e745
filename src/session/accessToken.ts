import { isOk } from '@/backend/answers'
import { userDetail } from '@/backend/operations'
import { loginUser, registerUser } from '@/backend/second'
import { globalData } from '@/settings/globalData'
import { secret } from '@/text/ids'
import { setAccessToken, store } from './store'

const WEEK = 7 * 24 * 3600 * 1000

/** Signs in to the second back end, with a new account there at the first time. */
export async function getAccessToken() {
  const { token, uid } = store
  const user = await userDetail(token)
  if (!isOk(user)) return
  const { id, mobile = '', nick, avatarUrl } = user.data.base
  let login = await loginUser({ uid: id, token })
  if (!isOk(login)) {
    const registered = await registerUser({
      uid: id,
      account_id: id,
      status: 1,
      type: 0,
      phone: mobile,
      account: mobile,
      // The app always signs in with the main login, so nobody ever needs this one.
      password: secret(),
      nickname: nick,
      ...(avatarUrl && { avatar_url: avatarUrl }),
      sub_main: globalData.subDomain,
    })
    if (!isOk(registered)) return
    login = await loginUser({ uid: id, token })
  }
  if (isOk(login) && login.data && store.uid === uid) setAccessToken(login.data.token)
}

let renewing: Promise<void> | undefined

/** Renews the second back end's token when it is missing, a week away on the phone's clock, or another user's. */
export async function checkAccessToken(now = Date.now()) {
  const { accessToken, accessTokenTimestamp, accessTokenUid, uid } = store
  const isGood =
    accessToken &&
    accessTokenTimestamp &&
    Math.abs(now - accessTokenTimestamp) <= WEEK &&
    accessTokenUid === uid
  if (!isGood) await (renewing ??= getAccessToken().finally(() => (renewing = undefined)))
}
