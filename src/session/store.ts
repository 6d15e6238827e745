import { computed, reactive } from 'vue'
import type { Id, UserBase, UserDetail } from '@/backend/operations'
import { getStorage, setStorage } from '@/platform/storage'

/** State that many pages share and that outlives a restart. */
interface Persisted {
  /** True after a favourite or star changed: lists of them reload and set it false. */
  favChange: boolean
  /** Current organisation and its join key. */
  groupId: Id
  groupKey: string
  /** System settings of the back end. */
  sysconfigMap: Record<string, string>
  app_show_pic_version: string
  /** Who invited this user; sent with the registration. */
  referrer: string
  token: string
  /** Token of the second back end, when it was given and to whom. */
  accessToken: string
  accessTokenTimestamp: number
  accessTokenUid: string
  uid: string
  mobile: string
  cartNumber: number
  agreeYxtk: boolean
  kjJoinUid: string
}

export interface MyGroup {
  data: { title: string; icon: string; id: Id }[]
  selectIndex: number
}

const defaults = (): Persisted => ({
  favChange: false,
  groupId: '',
  groupKey: '',
  sysconfigMap: { mallName: '', shopMod: '0' },
  app_show_pic_version: '',
  referrer: '',
  token: '',
  accessToken: '',
  accessTokenTimestamp: 0,
  accessTokenUid: '',
  uid: '',
  mobile: '',
  cartNumber: 0,
  agreeYxtk: false,
  kjJoinUid: '',
})

const savedState = () => getStorage<Partial<Persisted>>('lifeData') || {}

/** What was saved, with defaults for everything empty. The cart is counted afresh at each start. */
function restore(): Persisted {
  const state = defaults()
  const saved = Object.entries(savedState()).filter(
    ([name, value]) => value && name in state && name !== 'cartNumber',
  )
  return Object.assign(state, Object.fromEntries(saved))
}

const noUser = (): UserDetail => ({ base: { id: 0, nick: '', avatarUrl: '', grade: 1 } })
const noGroup = (): MyGroup => ({ data: [{ title: '', icon: '', id: 0 }], selectIndex: 0 })

const persisted = restore()

/** Who used the phone last signs what they write before the back end has said who they are. */
const lastUser = (): UserDetail => {
  const { base } = noUser()
  return { base: persisted.token ? { ...base, ...getStorage<UserBase>('myInfo') } : base }
}

export const store = reactive({
  ...persisted,
  /** The user's inbox article; known only while the app runs. */
  msgArticleId: '' as Id,
  user: {
    /** Follows the token, so that a reload shows a signed-in user as such from the first moment. */
    needLogin: !persisted.token,
    showWhat: 'index' as 'index' | '' | 'find' | 'study' | 'task',
    username: lastUser(),
    /** The user's companies and which of them is current. */
    myGroup: noGroup(),
  },
})

export type Store = typeof store

/** Plain storage keys that other modules read without the store. */
const mirrored = new Set(['token', 'uid'])
for (const name of ['token', 'uid'] as const) setStorage(name, store[name])

/** The way to change anything at the top of the store; what persists is saved at once. */
export function setStoreValue<Name extends Exclude<keyof Store, 'user'>>(
  name: Name,
  value: Store[Name],
) {
  store[name] = value
  const saved = savedState()
  // Another window may have changed users: what this one still finishes was for the former one.
  const isSame = name === 'token' || (saved.token || '') === store.token
  if (name in persisted && isSame) setStorage('lifeData', { ...saved, [name]: value })
  if (mirrored.has(name)) setStorage(name, value)
}

/** Whoever sent the link that led here is named at the registration. */
export const keepReferrer = (uid?: string) => void (uid && setStoreValue('referrer', uid))

export const islogin = (needLogin: boolean) => void (store.user.needLogin = needLogin)
export function saveusername(user: UserDetail = noUser()) {
  store.user.username = user
  const { nick, avatarUrl, grade, isSeller } = user.base
  setStorage('myInfo', { nick, avatarUrl, grade, isSeller })
}
export const saveWhat = (view: Store['user']['showWhat']) => void (store.user.showWhat = view)
export const saveMygroup = (group: MyGroup = noGroup()) => void (store.user.myGroup = group)
export const nickName = computed(() => store.user.username.base.nick)

export function setAccessToken(token: string) {
  setStoreValue('accessToken', token)
  setStoreValue('accessTokenTimestamp', token ? Date.now() : 0)
  setStoreValue('accessTokenUid', token ? store.uid : '')
}
export const clearAccessToken = () => setAccessToken('')
