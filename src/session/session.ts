import { answered, isOk } from '@/backend/answers'
import { sendKept } from '@/backend/keptCall'
import { checkToken, joinGroup, loginout, userDetail, type Login } from '@/backend/operations'
import { onEndedLogin } from '@/backend/request'
import { clearTempStorage } from '@/platform/cache'
import { confirmed } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { currentPath, openPage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage, storageKeys, windowStore } from '@/platform/storage'
import { homeGroup } from '@/settings/deployment'
import { globalData } from '@/settings/globalData'
import { defaultAvatar, defaultNick } from '@/settings/settings'
import { isUnsent } from '@/text/ids'
import { checkAccessToken } from './accessToken'
import { setOrganisation, settleOrganisation } from './organisation'
import { clearAccessToken, islogin, saveMygroup, saveusername, setStoreValue, store } from './store'

let isReady = false
let markReady: () => void
/** Resolves when it is known whether the stored login still holds, or that nobody can say. */
export const ready = new Promise<void>((resolve) => {
  markReady = () => {
    isReady = true
    resolve()
  }
})

/**
 * Kept when another person signs in on this phone. The rest of the storage was the former user's and
 * goes, but for texts that wait to be sent: they bear their author's id and are read for nobody else.
 */
const phoneKeys = new Set([
  'lifeData',
  'token',
  'uid',
  'lastUser',
  'pageUrl',
  'deviceId',
  'app_api_route',
  'speechrate',
  'leftPanelWidth',
  'hasSeenPromo_v1',
])

const outlivesUser = (key: string) => phoneKeys.has(key) || isUnsent(key)

/** Traces that would show the former user's name, text or menu at once, and what was copied in sheets. */
const personalKeys = ['myInfo', 'dataCache', 'myApp_selectedPath', 'copyData', 'searchHistory']

function forgetFormerUser(uid: string) {
  const former = getStorage<string>('lastUser')
  if (former && former !== uid) {
    for (const key of storageKeys()) if (!outlivesUser(key)) removeStorage(key)
  }
  setStorage('lastUser', uid)
}

function clearUser() {
  islogin(true)
  for (const name of ['token', 'uid', 'mobile', 'msgArticleId'] as const) setStoreValue(name, '')
  setStoreValue('favChange', false)
  setStoreValue('agreeYxtk', false)
  clearAccessToken()
  saveusername()
  saveMygroup()
  setOrganisation('')
  globalData.messages = 0
}

/**
 * Ends the login: for a logout and a deleted account. Nothing of the user stays in the store, and no copy
 * of a document on the phone. Text that wasn't sent yet waits there for the same user.
 */
export function endSession() {
  const { token } = store
  clearUser()
  clearTempStorage()
  for (const key of personalKeys) removeStorage(key)
  if (token) loginout(token).catch(() => {})
}

/**
 * The login ended elsewhere, by a new password for instance. Nothing on the phone goes, and what is still
 * typed on an open page keeps its author.
 */
function loseLogin() {
  setStoreValue('token', '')
  clearAccessToken()
  islogin(true)
}

onEndedLogin(async (token) => {
  if (token !== store.token) return
  if (!isReady) return loseLogin() // each page asks by itself for the login that it needs
  // Signed out in another window: this one is about to start over, and must not write over that.
  await new Promise((done) => setTimeout(done, 500))
  if (token !== store.token || token !== getStorage('token')) return
  loseLogin()
  await handRests()
  // Whoever has sent something meanwhile may have been led there.
  const isThere = currentPath().startsWith('/pages/login/')
  if (!store.token && !isThere) await requireLogin(currentPath(), '登录已失效，请重新登录')
})

/** Reads who the token belongs to, as another phone may have changed it, and puts the user into the store. */
export async function readUser(): Promise<boolean> {
  const { token } = store
  const user = await answered(userDetail(token))
  if (!isOk(user) || store.token !== token) return false
  const { base, ext } = user.data
  saveusername({
    base: {
      ...base,
      avatarUrl: base.avatarUrl || defaultAvatar,
      nick: base.nick || defaultNick,
      grade: base.grade || 1,
    },
    ext: ext ?? {},
  })
  return true
}

/** Settles all that goes with a login. */
async function loadUser(): Promise<boolean> {
  const { token } = store
  if (!(await readUser())) return false
  islogin(false)
  checkAccessToken().catch(() => {})
  void sendKept()
  await settleOrganisation()
  joinGroup({ joinKey: homeGroup.joinKey, token }).catch(() => {})
  return true
}

/**
 * Signs in with what a login answered, and settles the user's organisation. False when the user's
 * data couldn't be read.
 */
export function signIn({ token, uid }: Login): Promise<boolean> {
  clearUser()
  forgetFormerUser(String(uid))
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  return loadUser()
}

/** True when the stored token is still good, or nobody can say. */
export async function checkHasLoginedH5(): Promise<boolean> {
  const { token } = store
  if (!token) return false
  await answered(checkToken(token))
  return store.token === token
}

/** Pages that need a login wait so long for word of it. */
const PATIENCE = 3000

/**
 * Signs in with the stored token at start. Without a network the user stays signed in; false asks for
 * another try.
 */
export async function autoLogin(): Promise<boolean> {
  setTimeout(markReady, PATIENCE)
  const isIn = await checkHasLoginedH5()
  markReady()
  return !isIn || loadUser()
}

/**
 * Whether somebody is signed in; asks a guest to do so. `returnTo` is the page to show after the
 * login: the one that asked, unless said otherwise.
 */
export async function requireLogin(
  returnTo = currentPath(),
  content = '请先登录',
): Promise<boolean> {
  if (store.token) await ready
  if (store.token) return true
  if (await confirmed({ title: '', content, confirmText: '去登录' })) goToLogin(returnTo)
  return false
}

/** Opens the login, which leads back. */
export function goToLogin(returnTo = currentPath()) {
  setStorage('pageUrl', returnTo)
  openPage('/pages/login/login')
}

const ASKED = 'askedToSignIn'

/**
 * Windows of one browser share a login. Once another one has signed in or out, this one starts over:
 * it would go on writing as the former user.
 */
export function followOtherWindows() {
  addEventListener('storage', ({ key }) => {
    // A change of users writes the token twice.
    if (key !== 'token') return
    setTimeout(() => {
      if (getStorage('token') === store.token) return
      if (currentPath().startsWith('/pages/login/login')) windowStore.setItem(ASKED, '1')
      location.reload()
    }, 300)
  })
}

/** Whether another window has signed in while this one asked for the login; told once. */
export function isSignedInElsewhere(): boolean {
  const wasAsked = !!windowStore.getItem(ASKED)
  windowStore.removeItem(ASKED)
  return wasAsked && !!store.token
}
