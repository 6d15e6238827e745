/*
 * Runs the app's calls against the back end inside the test process: `fetch` is replaced by a
 * function that hands the request to the server's own app, so paths, forms and answers are checked
 * together. Each test starts with a new server, one person and that person's token. The last test
 * swaps `fetch` for fixed replies, to see how failures below the back end come out.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setStorage } from '@/platform/storage'
import { testServer } from '../../../server/testing'
import * as api from '.'
import { updateJsonRecord, updateUserExt } from '../userData'

// The app's calls, answered by the local back end itself.
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

let server: ReturnType<typeof testServer>
let token: string
let uid: number

beforeEach(() => {
  server = testServer()
  ;({ token, uid } = server.person('小明'))
  // `tempDataSetV2` and `tempDataGetV2` take no token argument and read it from storage.
  setStorage('token', token)
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.app.request(url, init))
})

test('what is kept on the account', async () => {
  await updateUserExt((ext) => {
    ext.wentags = [{ originName: '全部' }]
  })
  const { data } = await api.userDetail(token)
  expect(data).toMatchObject({ base: { id: uid }, ext: { wentags: [{ originName: '全部' }] } })

  // Nothing is stored yet: the answer is 700, not an empty list.
  expect((await api.jsonListV2({ token, type: 'myTools' })).code).toBe(700)
  await updateJsonRecord('myTools', () => ({ data: [1] }))
  // This write is given what the first one stored, so [1] becomes [1,2]. The list holds one record
  // afterwards: it was rewritten, not added beside the old one.
  await updateJsonRecord<{ data: number[] }>('myTools', (tools) => ({ data: [...tools!.data, 2] }))
  const { result } = (await api.jsonListV2({ token, type: 'myTools' })).data
  expect(result.map(({ content, jsonData }) => [content, jsonData])).toEqual([
    ['{"data":[1,2]}', { data: [1, 2] }],
  ])
})

test('a document with its cells', async () => {
  // Spaces, &, <, > and % must survive the encoding on the way there and back.
  const title = '一 & <二> 100%'
  const made = await api.cmsArticleCreateV2({
    token,
    title,
    content: 'a',
    isDraft: true,
    categoryId: 102500,
  })
  const { id } = made.data
  // Sends only the changed field; the title and content from the first call must stay.
  await api.cmsArticleCreateV2({ token, id, descript: '更新' })
  expect((await api.cmsArticleDetail(id, token)).data.info).toMatchObject({
    id,
    title,
    content: 'a',
    descript: '更新',
  })
  // Without a token the draft is refused.
  expect((await api.cmsArticleDetail(id)).code).not.toBe(0)
  const list = await api.cmsArticlesV3({ token, uid, categoryId: 102500, page: 1, pageSize: 10 })
  expect(list.data.result.map((article) => article.id)).toEqual([id])

  const cell = { token, organizeId: 0, newsId: id, k: '1_0', content: '{"data":"x"}' }
  expect((await api.newsExtFieldSet({ ...cell, version: 0 })).data.version).toBe(1)
  // Claims to grow from version 0 although the cell is at 1, so the stored version and content
  // come back and '{}' is not written.
  const stale = await api.newsExtFieldSet({ ...cell, content: '{}', version: 0 })
  expect([stale.code, stale.data.version, stale.data.content]).toEqual([30000, 1, cell.content])
  const { extFields } = (await api.newsExtFieldList(token, 0, id)).data
  expect(extFields.map(({ k, content }) => [k, content])).toEqual([['1_0', cell.content]])

  await api.tempDataSetV2(id, 'backup')
  expect((await api.tempDataGetV2(id)).data).toBe('backup')
})

test('organisations', async () => {
  const form = { token, page: 1, pageSize: 10 }
  const { id } = (await api.createGroup({ name: uid, priceId: 361, token })).data
  const [group] = (await api.getmyGroup({ ...form, type: 0 })).data.result
  // The name went out as a number and comes back as text.
  expect(group).toMatchObject({ id, name: String(uid) })
  const key = (await api.getgroupKey(id, 480, true, token)).data
  const friend = server.person()
  expect((await api.joinGroup({ joinKey: key, token: friend.token })).code).toBe(0)
  const members = (await api.getgroupMember({ ...form, organizeId: id })).data.result
  expect(members.map((member) => [member.uid, member.isAdmin])).toEqual([
    [uid, true],
    [friend.uid, false],
  ])
})

test('what a proxy says while the back end is away is no answer', async () => {
  vi.stubGlobal('fetch', async () => new Response('<h1>502 Bad Gateway</h1>', { status: 502 }))
  await expect(api.userAmount(token)).rejects.toMatchObject({ answer: { code: -1 } })
  // Unlike the 502, which rejects with -1, a 413 resolves with the HTTP status as its code.
  vi.stubGlobal('fetch', async () => new Response('Payload Too Large', { status: 413 }))
  expect((await api.userAmount(token)).code).toBe(413)
})
