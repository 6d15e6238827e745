import { expect, test, vi } from 'vitest'
import { cmsArticleDetail } from '@/backend/operations'
import { setStoreValue } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { testTown } from '../../server/testing'
import { newRecord, type Readers } from './newRecord'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

const town = testTown()
let isOffline = false
vi.stubGlobal('fetch', (url: string, init: RequestInit) =>
  isOffline ? Promise.reject(new TypeError('offline')) : town.app.request(url, init),
)

function signIn(organizeId: number) {
  setStoreValue('token', town.author.token)
  setStoreValue('groupId', organizeId)
  setStoreValue('groupKey', organizeId ? 'key' : '')
  globalData.homechat = organizeId
}

test.each<[Readers, boolean, boolean]>([
  ['author', false, false],
  ['organisation', true, false],
  ['everybody', true, true],
])('a record for "%s" opens for them and nobody else', async (readers, member, stranger) => {
  signIn(town.organizeId)
  const { data } = await newRecord(readers, { title: '题', categoryId: 102500 })
  const opens = async ({ token }: { token: string }) =>
    (await cmsArticleDetail(data.id, token)).code === 0
  expect([await opens(town.member), await opens(town.stranger)]).toEqual([member, stranger])
})

test('what is meant for an organisation is not made while none is known', async () => {
  signIn(0)
  isOffline = true
  const answer = await newRecord('organisation', { title: '题', categoryId: 102500 })
  isOffline = false
  expect(answer.code).toBe(-1)
})

test('who is removed while the app is open goes on with the next tap', async () => {
  const { token, uid } = town.person()
  signIn(town.organisation(town.author.uid, uid))
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  const make = () => newRecord('organisation', { title: '题', categoryId: 102500 })
  expect((await make()).code).toBe(0)
  town.db.prepare('DELETE FROM member WHERE uid = ?').run(uid)
  expect((await make()).code).toBe(50000)
  expect((await make()).code).toBe(0)
})
