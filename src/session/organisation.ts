import { answered, isNone, isOk, isOutside, rowsOf } from '@/backend/answers'
import * as api from '@/backend/operations'
import type { Id, Organisation } from '@/backend/operations'
import { $showModal } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { globalData } from '@/settings/globalData'
import { saveMygroup, setStoreValue, store } from './store'

/** Join keys of the own organisations are good for a hundred years. */
const KEY_MINUTES = 52_560_000

/** Makes an organisation current everywhere; new documents, messages and notices are filed there. */
export function setOrganisation(id: Id, key = '') {
  setStoreValue('groupId', id)
  setStoreValue('groupKey', key)
  globalData.homechat = Number(id) || 0
  globalData.homechatkey = key
}

/** The organisation named after the user, made when it is certain that there is none. */
async function personalOrganisation(token: string, uid: string) {
  const list = await api.getmyGroup({ token, page: 1, pageSize: 1000, type: 0 })
  if (!isOk(list) && !isNone(list)) return undefined
  const own = (isOk(list) ? list.data.result : [])
    .filter(({ name }) => String(name) === uid)
    .map(({ id }) => id)
  if (own.length) return { id: Math.min(...own), isNew: false }
  const made = await api.createGroup({ name: uid, priceId: globalData.defaultOrgId, token })
  return isOk(made) ? { id: made.data.id, isNew: true } : undefined
}

/** All organisations that somebody belongs to, companies among them. */
export const readGroups = (token = store.token): Promise<Organisation[]> =>
  rowsOf(api.getmyGroup({ token, page: 1, pageSize: 1000 }))

/** Where somebody goes who isn't in the company any more in which they worked. */
async function firstCompany(token: string) {
  const company = (await readGroups(token)).find(isCompany)
  return company && { id: company.id, isNew: false, name: company.name }
}

/** Whoever comes into a company hears that colleagues read what is written from now on; false when they didn't. */
export const tellCompany = (title: string, company = '公司') =>
  $showModal({
    title,
    content: `您现在在【${company}】。以后新建的文档，同事有链接就能打开；只想写给自己时，在“我的公司”里切换到“我自己”。`,
    confirmText: '知道了',
    showCancel: false,
  }).then(
    () => true,
    () => false,
  )

/** Whoever has yet to hear that they are in another company begins nothing for its people so far. */
let movesToTell = 0

/** Who is in another company now. It is kept until they have read so, also when they close the app before. */
const MOVED = 'movedTo'
interface Move {
  uid: string
  id: Id
  company: string
}

async function tellMove(id: Id, company: string, isSame: () => boolean) {
  setStorage(MOVED, { uid: store.uid, id, company } satisfies Move)
  movesToTell += 1
  // A page that opens just then takes the message away unread.
  for (let tries = 0; tries < 5; tries++) {
    await handRests()
    if (!isSame()) break
    if (await tellCompany('您已不在原来的公司', company)) {
      removeStorage(MOVED)
      break
    }
  }
  movesToTell -= 1
}

async function settle(): Promise<boolean> {
  const { token, uid } = store
  if (!token || !uid) return false
  // Another user may sign in while an answer is on its way: then it counts for nothing.
  const isSame = () => store.token === token
  const wasIn = Number(store.groupId) > 0
  if (wasIn) {
    const id = store.groupId
    setOrganisation(id, store.groupKey)
    const key = await api.getgroupKey(id, KEY_MINUTES, false, token)
    if (!isSame() || store.groupId !== id) return false
    // Otherwise the user has left it, or it is gone.
    if (!isOutside(key) && !isNone(key)) {
      setOrganisation(id, isOk(key) ? key.data : store.groupKey)
      const moved = getStorage<Move>(MOVED)
      if (moved && moved.uid === uid && Number(moved.id) === Number(id) && !movesToTell)
        void tellMove(id, moved.company, isSame)
      return true
    }
  }
  const next = wasIn ? await firstCompany(token) : undefined
  const own = next ?? (await personalOrganisation(token, uid))
  if (!own || !isSame()) return false
  setOrganisation(own.id)
  if (next) void tellMove(next.id, next.name, isSame)
  const key = await api.getgroupKey(own.id, KEY_MINUTES, own.isNew, token)
  if (isOk(key) && isSame() && store.groupId === own.id) setOrganisation(own.id, key.data)
  return isSame()
}

let running: { token: string; run: Promise<boolean> } | undefined

/**
 * Sees to it that the user has a current organisation; whoever files something new waits for this.
 * True when there is one. Calls at the same time share one run.
 */
export function settleOrganisation(): Promise<boolean> {
  const { token, groupId, groupKey } = store
  const isSettled = token && groupKey && Number(groupId) > 0
  if (isSettled && Number(groupId) === globalData.homechat) return Promise.resolve(true)
  if (running?.token !== token) {
    const run = settle()
      .catch(() => false)
      .finally(() => {
        if (running?.run === run) running = undefined
      })
    running = { token, run }
  }
  return running.run
}

/** Where something new belongs: the current organisation, which this waits for. Undefined when nobody answered. */
export async function placeOfNew(): Promise<number | undefined> {
  if (!(await settleOrganisation())) return undefined
  if (!movesToTell) return globalData.homechat
  return (await personalOrganisation(store.token, store.uid).catch(() => undefined))?.id
}

/** For who was refused in the current organisation: asks again whether it is still theirs. */
export function resettleOrganisation(): Promise<boolean> {
  setStoreValue('groupKey', '')
  return settleOrganisation()
}

/** Works for oneself again: the personal organisation becomes current. */
export async function switchToSelf() {
  saveMygroup({ ...store.user.myGroup, selectIndex: -1 })
  setOrganisation('')
  await settleOrganisation()
}

/** For who belongs to no company. */
export function clearMygroupStore() {
  saveMygroup()
  return switchToSelf()
}

/** A company that people founded together; the personal organisation and the home group are none. */
export const isCompany = ({ remark }: Organisation) => remark === 'organize'

/**
 * Reads the user's companies again and settles the current one: the one asked for, else the one that
 * was current, else the first. Whoever works for themselves stays there unless one is asked for.
 * Gives the companies; undefined when somebody else signed in meanwhile.
 */
export async function updateGroupList(wanted: Id = 0): Promise<Organisation[] | undefined> {
  const { token } = store
  // A phone that just started may not know yet where its user works.
  if (!Number(wanted)) await settleOrganisation()
  const groups = await readGroups(token)
  if (token !== store.token) return undefined
  const companies = groups.filter(isCompany)
  const data = companies.map(({ name, pic, id }) => ({ title: name, icon: pic ?? '', id }))
  const remembered = Number(wanted) > 0 ? wanted : store.groupId
  const isRemembered = ({ id }: { id: Id }) => Number(id) === Number(remembered)
  const place = data.findIndex(isRemembered)
  if (place < 0 && groups.some(isRemembered)) {
    saveMygroup({ data, selectIndex: -1 })
    return companies
  }
  if (!companies.length) {
    await clearMygroupStore()
    return companies
  }
  const selectIndex = Math.max(0, place)
  const current = data[selectIndex]!
  saveMygroup({ data, selectIndex })
  if (Number(current.id) === Number(store.groupId) && store.groupKey) {
    globalData.homechat = current.id
  } else {
    if (place < 0 && remembered && !Number(wanted))
      void tellMove(current.id, current.title, () => store.token === token)
    await switchCompany(current.id)
  }
  return companies
}

/** Makes one of the user's organisations current, with its join key. */
export async function switchCompany(id: Id) {
  const { token } = store
  setOrganisation(id)
  const selectIndex = store.user.myGroup.data.findIndex((group) => Number(group.id) === Number(id))
  saveMygroup({ ...store.user.myGroup, selectIndex })
  const key = await api.getgroupKey(id, KEY_MINUTES, false, token)
  if (isOk(key) && store.token === token && store.groupId === id) setOrganisation(id, key.data)
}

/** What opens a document to whoever gets its link. */
export const linkKeyOf = ({ id, organizeId }: { id: Id; organizeId: Id }) =>
  answered(api.getNewsKey(id, Number(organizeId) || store.groupId, KEY_MINUTES, store.token))
