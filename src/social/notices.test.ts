/*
 * Runs notices against a test server: fetch is led into the app of a fresh town, while pages and
 * dialogs are replaced by spies. Who is signed in lies in the shared store, so a test turns from
 * sender to reader by signing in again.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { testTown } from '../../server/testing'
import { setStoreValue } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { countUnread, openNotice, sendNotice } from './notices'

/**
 * Vitest lifts vi.mock above the imports, so the spies in its factories must be hoisted too.
 */
const open = vi.hoisted(() => vi.fn())
const ask = vi.hoisted(() => vi.fn(() => Promise.resolve()))
vi.mock('@/platform/pages', () => ({ openPage: open }))
vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  $showModal: ask,
  whileHere: <T>(work: () => T) => work(),
}))

let town: ReturnType<typeof testTown>
function signIn({ uid, token }: { uid: number; token: string }) {
  setStoreValue('uid', String(uid))
  setStoreValue('token', token)
}
beforeEach(() => {
  town = testTown()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => town.app.request(url, init))
  signIn(town.author)
  open.mockClear()
})

// An undefined last look falls back to a fixed beginning, so the one notice counts; a look five
// seconds ahead leaves it out.
it('counts what came since the last look, and tells nobody their own doings', async () => {
  const { author, member } = town
  expect(await sendNotice(author.uid, 'shop', '自己')).toBe(false)
  expect(await sendNotice(member.uid, 'shop', '你好|1')).toBe(true)
  signIn(member)
  expect(await countUnread(undefined)).toBe(1)
  expect(globalData.messages).toBe(1)
  expect(await countUnread(Date.now() + 5000)).toBe(0)
})

it('opens the page that a tag names', async () => {
  const work = await town.write({ title: '搬家', keywords: '我的作品｜风' })
  const post = await town.write({ title: '反馈', categoryId: globalData.feedBackCateId })
  const paper = await town.write({ title: '文档', keywords: '思考圈:流水说' })
  // Four tags come from a table. The others are searched for digits, and the article fetched by
  // that id decides the page.
  const cases: [text: string, path: string, query?: object][] = [
    ['apply|你的申请【甲】已通过', 'pages/apply/list'],
    ['userApply|', 'pages/apply/manage'],
    ['shang|小思 打赏了你', 'pages/my/fenxiao'],
    ['shop|小思 购买了商品', 'pages/fahuo/index'],
    [`ping,${work}|你的反馈有新回复`, 'pages/wenDetail/index', { id: work, bottom: 1 }],
    [`ping,${post}|你的反馈有新回复`, 'pages/post/detail', { id: post, bottom: 1 }],
    [`${paper}|有人回复了你的分享【文档】`, 'pages/ping/index', { id: paper }],
  ]
  for (const [text, path, query] of cases) {
    await openNotice(text)
    expect(open.mock.lastCall?.slice(0, 2)).toEqual(query ? [path, query] : [path])
  }
  // This tag has neither a page nor digits, so its body goes to a dialog and the number of opened
  // pages stays as it was.
  await openNotice('yuyue|你的教练基地申请 已通过。')
  expect(ask).toHaveBeenCalledWith({ content: '你的教练基地申请 已通过。', showCancel: false })
  expect(open).toHaveBeenCalledTimes(cases.length)
})
