/*
 * Checks that changes survive when a second writer or a late answer comes between reading and
 * writing. The replaced fetch notes the last word of each address in `calls` and, before a write,
 * runs `meanwhile` once, which plays the other phone or merely delays the write. The tests set
 * `meanwhile`, start a change and then compare what the server has stored.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/backend/operations'
import { updateJsonRecord, updateUserExt } from '@/backend/userData'
import { setStorage } from '@/platform/storage'
import { setStoreValue } from '@/session/store'
import { testServer } from '../../server/testing'
import { changesSaved, readCurrent, rewrite } from './rewrite'

// One phone's calls reach the local back end; what the other phone writes comes right before them.
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

let token: string
/** What the other phone does before the next write arrives. */
let meanwhile: (() => Promise<unknown>) | undefined
let calls: string[]

beforeEach(() => {
  const server = testServer()
  meanwhile = undefined
  calls = []
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // Only addresses ending like this are writes; reads pass without using up `meanwhile`.
    const between = /put|modify|set$/.test(url) ? meanwhile : undefined
    if (between) {
      // Cleared before it runs, because the other phone writes through this same fetch and would
      // otherwise set itself off again without end.
      meanwhile = undefined
      await between()
    }
    calls.push(/\w+$/.exec(url.split('?')[0]!)![0])
    return server.app.request(url, init)
  })
  token = server.person().token
  setStoreValue('token', token)
  setStorage('token', token)
})

test('who reads next waits for the change behind the one that is under way, too', async () => {
  const { id } = (await api.cmsArticleCreateV2({ token, title: '一' })).data
  const answer = () => new Promise((done) => setTimeout(done, 20))
  // Holds the write back for 20 ms. The second change starts only when the first has finished, so
  // waiting just for the changes known at the beginning would still find 二.
  meanwhile = answer
  void rewrite(id, { title: '二' }).then(() => {
    meanwhile = answer
    void rewrite(id, { title: '三' })
  })
  await changesSaved()
  expect((await api.cmsArticleDetail(id, token)).data.info.title).toBe('三')
})

test('what was read just before a change arrived is read again', async () => {
  const { id } = (await api.cmsArticleCreateV2({ token, title: '旧名' })).data
  const answer = await readCurrent(async () => {
    const read = await api.cmsArticleDetail(id, token)
    // The first reading is out of date once this write has raised the revision, so `readCurrent`
    // asks again; the second reading finds the new title and writes nothing.
    if (read.data.info.title === '旧名') await rewrite(id, { title: '新名' })
    return read
  })
  expect(answer.data.info.title).toBe('新名')
})

test('two phones add to one record, and both additions stay', async () => {
  const form = { token, title: '名单', content: '[]', postJsonString: '{"list":[]}' }
  const { id } = (await api.cmsArticleCreateV2(form)).data
  const add = (name: string) =>
    rewrite(id, ({ extJson }) => ({
      postJsonString: JSON.stringify({ list: [...(extJson!.list as string[]), name] }),
    }))
  const list = async () => (await api.cmsArticleDetail(id, token)).data.extJson!.list

  // This write lands after `add` has read the empty list. The revision sent with `add` is then
  // behind, and the change must be worked out again from the newer list.
  meanwhile = () =>
    api.cmsArticleCreateV2({ token, id, title: '新名单', postJsonString: '{"list":["别的手机"]}' })
  expect(await add('这部手机')).toMatchObject({ code: 0 })
  expect(await list()).toEqual(['别的手机', '这部手机'])

  // What was just written is known: a page that closes needs one call.
  calls = []
  await add('再一个')
  // The last write left the article held with its new revision, so no read comes before the `put`.
  expect(calls).toEqual(['put'])
  expect(await list()).toEqual(['别的手机', '这部手机', '再一个'])

  // A change that sees nothing to do in what it knows looks again first.
  await api.cmsArticleCreateV2({ token, id, title: '旧的' })
  await rewrite(id, ({ info }) => (info.title === '旧的' ? { title: '改好' } : undefined))
  expect((await api.cmsArticleDetail(id, token)).data.info.title).toBe('改好')
})

test("two phones add to one list of the user's and to one setting, also to the first of all", async () => {
  const add = (name: string) =>
    updateJsonRecord<string[]>('folders', (list = []) => [...list, name])
  const label = (name: string) =>
    updateUserExt((ext) => void (ext.labels = [...((ext.labels as string[]) ?? []), name]))
  // In the first round neither the list nor the labels exist yet, so both phones try to create
  // them; the second round adds to what is there.
  for (const [theirs, mine] of [
    ['甲', '乙'],
    ['丙', '丁'],
  ] as const) {
    // The other phone doesn't wait for this one.
    meanwhile = async () => {
      const read = await api.jsonListV2<string[]>({ token, type: 'folders' })
      const record = read.code === 0 ? read.data.result[0] : undefined
      const content = JSON.stringify([...(record?.jsonData ?? []), theirs])
      await api.jsonSet({ token, type: 'folders', id: record?.id, content })
    }
    expect((await add(mine)).code).toBe(0)
    meanwhile = async () => {
      const { ext } = (await api.userDetail(token)).data
      const labels = [...((ext?.labels as string[]) ?? []), theirs]
      await api.modifyUserInfo({ token, extJsonStr: JSON.stringify({ ...ext, labels }) })
    }
    expect((await label(mine)).code).toBe(0)
  }
  const all = ['甲', '乙', '丙', '丁']
  const { result } = (await api.jsonListV2({ token, type: 'folders' })).data
  // One inner array means one stored record: two first writes must not leave two lists.
  expect(result.map(({ jsonData }) => jsonData)).toEqual([all])
  expect((await api.userDetail(token)).data.ext?.labels).toEqual(all)
})
