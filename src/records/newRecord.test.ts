/*
 * Runs the making of records against the test server in `town`: the stubbed `fetch` hands requests
 * straight to its app, or fails in one of two ways set by flags. The tests share that server, its
 * database and the session store, so each signs in first and lowers the flags that it raised. They
 * cover who may read a record, and what a repeated attempt finds after a refusal or a lost answer.
 */
import { expect, test, vi } from 'vitest'
import { cmsArticleDetail } from '@/backend/operations'
import { setStoreValue } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { testTown } from '../../server/testing'
import { newDocument } from './newDocument'
import { newOnce, newRecord, type Readers } from './newRecord'
import { rewrite } from './rewrite'

// Only `toast` exists here, so `addDocument`, which also calls `hideLoading`, can't run under this
// mock.
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

const town = testTown()
let isOffline = false
vi.stubGlobal('fetch', (url: string, init: RequestInit) =>
  isOffline ? Promise.reject(new TypeError('offline')) : answerOf(url, init),
)
/**
 * Unlike `isOffline`, this lets the server do the work and loses only the answer.
 */
let isLost = false
async function answerOf(url: string, init: RequestInit) {
  const answer = await town.app.request(url, init)
  if (!isLost) return answer
  await town.app.request(url, init) // browsers try once more by themselves
  throw new TypeError('cut')
}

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
  // `signIn` stores the author's token, so the person's own has to be set after it.
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  const make = () => newRecord('organisation', { title: '题', categoryId: 102500 })
  expect((await make()).code).toBe(0)
  town.db.prepare('DELETE FROM member WHERE uid = ?').run(uid)
  // The refusal itself comes back, since readers given as a word are never turned into a private
  // record. On the way `sendNew` resettles the current organisation, which is why the next call
  // succeeds.
  expect((await make()).code).toBe(50000)
  expect((await make()).code).toBe(0)
})

test('who begins a document again because nobody answered has one, and a second one once that is written in', async () => {
  signIn(0)
  const begin = async () =>
    (await newDocument('author', { title: '一天', categoryId: 102500 })).data?.id
  const lose = async () => {
    isLost = true
    await begin()
    isLost = false
  }
  const count = () =>
    town.db.prepare("SELECT count(*) FROM article WHERE title = '一天'").pluck().get()
  await lose()
  const first = await begin()
  // The second attempt sends the same `once` again with revision `FIRST`, so the server answers
  // with the article it already has.
  expect(count()).toBe(1)
  // An answer that arrived clears `unheard`; the same form now gets a new `once`, and so a new
  // document.
  expect(await begin()).not.toBe(first)
  await lose()
  const found = town.db.prepare('SELECT max(id) FROM article').pluck().get() as number
  // Writing moves the article past `FIRST`. The repeated attempt is then stale, and `sendOrFind`
  // sends the form once more without `once`.
  await rewrite(found, { content: '写了' })
  expect(await begin()).not.toBe(found)
})

test('who has renamed what an unanswered tap made gets another one of the first name', async () => {
  signIn(0)
  const make = async () => (await newOnce('author', { title: '专辑', categoryId: 102500 })).data?.id
  isLost = true
  await make()
  isLost = false
  const found = town.db.prepare('SELECT max(id) FROM article').pluck().get() as number
  await rewrite(found, { title: '旧专辑' })
  // The stale answer carries the stored article, whose title no longer equals the one asked for,
  // so `newOnce` makes another.
  expect(await make()).toBeGreaterThan(found)
})
