/*
 * Runs sign-in, logout and the choice of organisation against a fake back end, and checks what is
 * left in the store and on the phone. `server` holds the groups and the codes to answer with, and
 * the mocked `http` reads and changes it. Signing in leaves some calls unawaited, so tests that
 * depend on them wait with `settled` before they look. Store and storage live on from test to
 * test, which is why each one starts with the end of a session.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { cmsArticleDetail, cmsArticlesV3 } from '@/backend/operations'
import { $showModal, confirmed } from '@/platform/dialogs'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { getStorage, setStorage } from '@/platform/storage'
import { globalData } from '@/settings/globalData'
import { unsentKey } from '@/text/ids'
import { placeOfNew, settleOrganisation, updateGroupList } from './organisation'
import { autoLogin, endSession, signIn } from './session'
import { setStoreValue, store } from './store'

interface Group {
  id: number
  name: string
  remark: string
}

/**
 * `strangerCode` is the one setting that `beforeEach` leaves alone; a test that needs another
 * value sets it.
 */
const server = vi.hoisted(() => ({
  groups: [] as Group[],
  listCode: 0,
  strangerCode: 50000,
  created: 0,
  calls: [] as string[],
  ended: '',
}))

vi.mock('@/platform/http', () => ({
  async http(
    url: string,
    { form, json }: { form?: Record<string, string>; json?: { uid: string } },
  ) {
    await Promise.resolve()
    const path = url.replace(/^https?:\/\/[^/]+/, '').replace(/^\/kestweb/, '')
    server.calls.push(path)
    const ok = (data: unknown) => ({ data: { code: 0, msg: '', data } })
    // Only calls that carry the ended token in their form are turned away; a new login gets
    // through at once.
    if (server.ended && form?.token === server.ended) return { data: { code: 2000, msg: '' } }
    switch (path) {
      case '/user/detail':
        // The user's id is read from the token: "t7" belongs to user 7.
        return ok({ base: { id: Number(form!.token!.slice(1)), nick: '', avatarUrl: '' } })
      case '/organizeInfo/myOrganizeInfo': {
        // An empty list is answered with 700, unless `listCode` asks for another failure.
        const code = server.listCode || (server.groups.length ? 0 : 700)
        return { data: { code, msg: '', data: code ? null : { result: server.groups } } }
      }
      case '/organizeInfo/create':
        server.created++
        // The first one created gets 901, the number that the tests expect for a newcomer.
        server.groups.push({ id: 900 + server.created, name: String(form!.name), remark: '' })
        return ok({ id: 900 + server.created })
      case '/organizeInfo/joinKey': {
        const isMember = server.groups.some(({ id }) => id === Number(form!.organizeId))
        return isMember
          ? ok(`key${form!.organizeId}`)
          : { data: { code: server.strangerCode, msg: '' } }
      }
      case '/quickApi/quickLoginUser':
        return { data: { code: 0, result: { code: 0, data: { token: `second${json!.uid}` } } } }
      default:
        return ok(null)
    }
  },
}))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn(), confirmed: vi.fn() }))
vi.mock('@/platform/dialogs/handRests', () => ({ handRests: async () => {} }))
vi.mock('@/platform/pages', () => ({ openPage: vi.fn(), currentPath: () => '/here' }))

const settled = () => new Promise((resolve) => setTimeout(resolve, 5))
/**
 * The remark sets a company apart from a personal organisation, which has an empty one here and
 * the user's id as its name.
 */
const company = (id: number) => ({ id, name: `公司${id}`, remark: 'organize' })

beforeEach(async () => {
  endSession()
  // The logout isn't awaited by `endSession`; without this wait its call could be recorded in the
  // next test.
  await settled()
  Object.assign(server, { groups: [], listCode: 0, created: 0, calls: [], ended: '' })
})

test('a newcomer gets one organisation, however many ask for it at once', async () => {
  setStoreValue('token', 't7')
  setStoreValue('uid', '7')
  await Promise.all([settleOrganisation(), settleOrganisation(), signIn({ token: 't7', uid: 7 })])
  await settleOrganisation()
  expect(server.created).toBe(1)
  expect([store.groupId, store.groupKey, globalData.homechat]).toEqual([901, 'key901', 901])
})

test('a login begun by the former user settles nothing for the next one', async () => {
  // Not awaited: the second sign-in replaces the token before the first user's data is there, and
  // `readUser` then drops that answer.
  const former = signIn({ token: 't7', uid: 7 })
  await Promise.all([former, signIn({ token: 't8', uid: 8 })])
  const current = server.groups.find(({ id }) => id === store.groupId)
  expect([store.uid, current?.name, store.user.username.base.id]).toEqual(['8', '8', 8])
})

// 500 is a failure, unlike 700, which says that there is no organisation yet; of 12 and 11 the
// lower id counts as the older.
test.each([
  ['a list that cannot be read creates nothing', [], 500, '', 0],
  ['of several own organisations the oldest counts', [12, 11], 0, 11, 0],
])('%s', async (_, ids, listCode, groupId, created) => {
  Object.assign(server, { groups: ids.map((id) => ({ id, name: '7', remark: '' })), listCode })
  await signIn({ token: 't7', uid: 7 })
  expect([store.groupId, server.created]).toEqual([groupId, created])
})

test('the next user of the phone finds nothing of the former one', async () => {
  server.groups = [{ id: 11, name: '7', remark: '' }]
  await signIn({ token: 't7', uid: 7 })
  // `signIn` doesn't wait for the second token, so it may arrive only now.
  await settled()
  expect(store.accessToken).toBe('second7')
  setStorage('myInfo', { nick: '甲' })
  setStorage('searchHistory', { 我的思考: ['离婚'] })
  setStorage('flowclip', '甲的文字')
  setStorage('speechrate', 2)
  saveTempStorageData('document-900', '甲的文档')
  setStorage(unsentKey(7, 900, '3_1'), { text: '还没有发出去' })
  endSession()
  expect(getTempStorageData('document-900')).toBeNull()
  expect([store.token, store.groupId, store.accessToken, store.user.needLogin]).toEqual([
    '',
    '',
    '',
    true,
  ])
  // The logout removes the personal traces only. The clipboard goes later, when user 8 turns out
  // not to be the last user.
  const left = ['token', 'myInfo', 'searchHistory', 'flowclip'].map((key) => getStorage(key))
  expect(left).toEqual(['', '', '', '甲的文字'])

  server.groups = []
  await signIn({ token: 't8', uid: 8 })
  await settled()
  expect([store.groupId, store.accessToken, getStorage('flowclip')]).toEqual([901, 'second8', ''])
  // The back end sends an empty nick, so the default shows; the speech rate belongs to the phone
  // and stays.
  expect([store.user.username.base.nick, getStorage('speechrate')]).toEqual(['思考者', 2])
  // Typed text is never lost: it waits for its author.
  expect(getStorage(unsentKey(7, 900, '3_1'))).toEqual({ text: '还没有发出去' })
})

test('a login that ended elsewhere takes nothing from the phone and leads back', async () => {
  server.groups = [{ id: 11, name: '7', remark: '' }]
  await signIn({ token: 't7', uid: 7 })
  await settled()
  // Marks the start as done. Before that, an ended login is dropped without asking anybody to sign
  // in.
  await autoLogin()
  saveTempStorageData('document-900', '文档')
  server.ended = 't7'
  // A public link shows as it does to guests, without a question.
  expect((await cmsArticleDetail(1, 't7')).code).toBe(0)
  expect(vi.mocked(confirmed)).not.toHaveBeenCalled()

  vi.mocked(confirmed).mockResolvedValueOnce(true)
  expect((await cmsArticlesV3({ token: 't7', uid: 7 })).code).toBe(2000)
  // The handler waits half a second for word from other windows before it asks, hence the polling.
  await vi.waitFor(() => expect(getStorage('pageUrl')).toBe('/here'), 5000)
  // What is still typed keeps its author.
  expect([store.token, store.uid, store.user.needLogin]).toEqual(['', '7', true])
  expect(getTempStorageData('document-900')).toBe('文档')

  // The token is new but the user is the last one, so nothing is removed from storage.
  await signIn({ token: 't70', uid: 7 })
  expect(getTempStorageData('document-900')).toBe('文档')
})

test('companies: the one asked for, then the remembered one, then the personal organisation', async () => {
  server.groups = [{ id: 11, name: '7', remark: '' }, company(21), company(22)]
  await signIn({ token: 't7', uid: 7 })
  // Whoever writes for themselves isn't moved to where colleagues read along.
  await updateGroupList()
  // -1 stands for the personal organisation, which isn't counted among the companies.
  expect([store.groupId, store.user.myGroup.selectIndex]).toEqual([11, -1])
  await updateGroupList('22')
  // 22 is the second company, so its index is 1; the id may come as a string.
  expect([store.groupId, store.groupKey, store.user.myGroup.selectIndex]).toEqual([22, 'key22', 1])
  await updateGroupList()
  expect(store.groupId).toBe(22)
  server.listCode = 500
  // A list that can't be read must not move anybody: the organisation stays 22.
  await expect(updateGroupList()).rejects.toThrow()
  expect(store.groupId).toBe(22)
  // Only the personal organisation is left, so the remembered 22 no longer counts.
  Object.assign(server, { listCode: 0, groups: server.groups.slice(0, 1) })
  await updateGroupList()
  expect([store.groupId, globalData.homechat, store.user.myGroup.data[0]!.id]).toEqual([11, 11, 0])
})

test.each([
  ['was removed from a company', 50000, 0, settleOrganisation],
  ['belonged to a company that is dissolved', 700, 0, settleOrganisation],
  ['is removed while the app runs', 50000, 22, () => updateGroupList()],
])('who %s hears into which one their next documents go', async (_, strangerCode, place, look) => {
  server.strangerCode = strangerCode
  server.groups = [{ id: 11, name: '7', remark: '' }, company(21), company(22)]
  await signIn({ token: 't7', uid: 7 })
  await updateGroupList(22)
  // Takes away company 22, the current one; 11 and 21 remain.
  server.groups.pop()
  let hear = () => {}
  // The dialog stays open until `hear` is called, so the time before and after can be told apart.
  const heard = new Promise<void>((done) => (hear = done))
  const modal = vi.mocked($showModal).mockReset()
  // The first time, a page that opens takes it away.
  modal.mockRejectedValueOnce(new Error('closed')).mockReturnValue(heard as never)
  globalData.homechat = place // 0 after a start
  await look()
  await settled()
  expect(await placeOfNew()).toBe(11) // what is begun until they have heard it is for themselves
  const left = getStorage('movedTo') // by an app that is closed now
  hear()
  await settled()
  expect(await placeOfNew()).toBe(21)
  expect(store.groupId).toBe(21)
  expect(vi.mocked($showModal).mock.lastCall?.[0].content).toContain('【公司21】')

  // The next starts tell it once more, and then no more.
  setStorage('movedTo', left)
  // Clears the count of calls but keeps the answer, which has resolved by now: the dialog closes
  // at once.
  modal.mockClear()
  for (let starts = 0; starts < 2; starts++) {
    globalData.homechat = 0
    await settleOrganisation()
    await settled()
  }
  expect(modal).toHaveBeenCalledOnce()
})
