/*
 * Runs the record actions, the creation of documents and the favourites against a test server,
 * then looks at what is stored or answered. Before each test a new server, person and record are
 * made; their token and id lie in shared variables that `read` and the tests use, and a test may
 * point `id` at another record so that `read` follows it. Dialogs do nothing and `openTarget` only
 * notes its calls. Setting `offline` makes fetch reject from the next call on. Tests of titles,
 * forms and former places call plain functions with fixed values.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/backend/operations'
import { openTarget } from '@/platform/pages'
import { newRecord } from './newRecord'
import { setStoreValue } from '@/session/store'
import { modeIds } from '@/settings/catalogue'
import { testServer } from '../../server/testing'
import { addNewFlow } from './addNewFlow'
import { documentForm, newTitle } from './createDocument'
import {
  addMyFavorite,
  getMyFavorite,
  openMyFavorite,
  renameFavorite,
  type Favourite,
} from './favourites'
import {
  deleteAllForever,
  formerPlace,
  newTitleOf,
  pinByMarker,
  recycleRecord,
  restoreRecord,
  starRecord,
} from './recordActions'
import { rewrite } from './rewrite'

// The app's own calls, answered by the local back end.
vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  $showModal: vi.fn(async () => {}),
  hideLoading: vi.fn(),
  showLoading: vi.fn(),
  // Runs the work at once and hands back its result, so that code waiting inside it needs no open
  // page.
  whileHere: <T>(work: () => T) => work(),
}))
// Only `openTarget` is replaced; the rest of the module stays real, so the addresses compared
// below are built by the app's own code.
vi.mock('@/platform/pages', async (original) => ({
  ...(await original<object>()),
  openTarget: vi.fn(() => true),
}))

let server: ReturnType<typeof testServer>
let token: string
let id: number
let offline = false

const read = async () => (await api.cmsArticleDetail(id, token)).data

beforeEach(async () => {
  server = testServer()
  offline = false
  // The flag is looked up at each call, so a test can lose and regain the network halfway. The
  // rejection is a TypeError, as fetch gives when the network fails.
  vi.stubGlobal('fetch', (url: string, init: RequestInit) =>
    offline ? Promise.reject(new TypeError('offline')) : server.app.request(url, init),
  )
  token = server.person('小明').token
  // The actions take their token from the store when none is passed, so it has to be there before
  // a test calls them.
  setStoreValue('token', token)
  // The keywords already contain the `|||` that the recycle bin puts before the category, and the
  // content has an ampersand escaped twice: a round trip that cuts at the wrong place or decodes
  // once too often would show.
  const made = await api.cmsArticleCreateV2({
    token,
    title: '搬家',
    content: '<p>a &amp;amp; b</p>',
    categoryId: 102500,
    keywords: 'x|||y',
    descript: '二级',
    isDraft: true,
    postJsonString: '{"modeData":"m"}',
  })
  id = made.data.id
})

test('a record goes through all lists without losing a letter', async () => {
  const { info: before } = await read()
  await starRecord(id, true)
  await rewrite(id, pinByMarker().fields(true))
  expect((await read()).info).toMatchObject({ descript: '置顶', numberExt2: 1 })
  await rewrite(id, { descript: '二级', paixu: 0, numberExt2: 0 })
  await recycleRecord(id)
  // This call finds the record in the bin and changes nothing. Otherwise the keywords would grow
  // to `x|||y|||102500|||123172`, and restoring would lead back into the bin.
  await recycleRecord(id) // a second tap
  expect((await read()).info).toMatchObject({ categoryId: 123172, signType: 1 })
  await restoreRecord(id)
  // The writes in between may move these three, so both sides get the same values and all other
  // fields must match exactly.
  const counted = { dateUpdate: '', views: 0, revision: 0 }
  expect({ ...(await read()).info, ...counted }).toEqual({ ...before, ...counted })
})

test('a recycled record without a former category goes where documents lie', () => {
  const place = { descript: '更新', categoryId: 102500 }
  expect(formerPlace({ descript: '更新回收-站', keywords: 'a' })).toEqual({
    ...place,
    keywords: 'a',
  })
  // What follows the last `|||` counts as a category only when it is all digits. Here it is `b`,
  // so the keywords stay whole and the default category is used.
  expect(formerPlace({ descript: '更新回收-站', keywords: 'a|||b' })).toEqual({
    ...place,
    keywords: 'a|||b',
  })
})

// Each change builds on the `extJson` handed to it, and changes of one article wait for each
// other. Spreading a copy read beforehand would leave only the last key.
test('changes made at the same time all survive', async () => {
  const set = (key: string) =>
    rewrite(id, ({ extJson }) => ({ postJsonString: JSON.stringify({ ...extJson, [key]: key }) }))
  await Promise.all(['a', 'b', 'c'].map(set))
  expect((await read()).extJson).toEqual({ modeData: 'm', a: 'a', b: 'b', c: 'c' })
})

test('no answer is a refusal', async () => {
  offline = true
  // A negative code ends the loop, so after the first id fails the 5 isn't tried.
  expect(await deleteAllForever([id, 5])).toMatchObject({ deleted: [], refusal: { code: -1 } })
  offline = false
  const others = server.person('小红').token
  const form = { token: others, title: '别人的', content: '', categoryId: 102500 }
  const strange = (await api.cmsArticleCreateV2(form)).data.id
  // One that was deleted before is gone all the same.
  const outcome = await deleteAllForever([strange, 5, id])
  // The stranger's record is refused, yet the two behind it are still deleted; the refusal
  // returned is the first one met.
  expect(outcome).toMatchObject({ deleted: [5, id], refusal: { code: 50000 } })
  expect((await recycleRecord(id)).code).toBe(0)
})

/**
 * Months count from zero, so this is 5 March 2025.
 */
const day = new Date(2025, 2, 5)

// The first three modes put the date into the title, each in its own place; 1 has no such rule and
// gets 新的 before the name.
test.each([
  [107006, '25-03-05 日程安排'],
  [199052, '我的一天 25-03-05'],
  [198672, '未来我的一天 25-03-05'],
  [1, '新的流水说'],
])('an unnamed document of mode %i is named "%s"', (mode, title) => {
  expect(newTitle(mode, '流水说', day)).toBe(title)
})

/**
 * The third part of `remark` is what the new document gets as keywords. The data has single
 * quotes, which plain JSON.parse would reject.
 */
const mode = (type: string, data = "{'switch':[]}") => ({
  info: { id: 5, pid: 6, name: '说', type, remark: '0,3277fa,思考圈:说' },
  extJson: { data },
})

// Both topologies have the type `tuopu`; only `collabtype` in the data makes the second one
// private to its author.
test.each([
  ['project', mode('project'), 'organisation', {}],
  ['combination', mode('zuhe'), 'author', { status2: 0 }],
  ['topology', mode('tuopu'), 'organisation', { postJsonString: expect.any(String) }],
  ['collecting topology', mode('tuopu', "{'collabtype':1}"), 'author', { status2: 0 }],
])('a new %s is seen by whom its kind says', (_, thinking, who, fields) => {
  const { readers, record } = documentForm({ mode: thinking, parentId: 6, title: '题' }, day)
  expect(readers).toBe(who)
  expect(record).toMatchObject({ title: '题', keywords: '思考圈:说', ...fields })
})

// The linked title carries the 4th while `day` is the 5th, so the expected title proves that the
// date is replaced and not copied.
test('a linked private document keeps its kind; its plan of the day gets the date of today', async () => {
  const flow = { token, modeId: 163015, name: '说', type: 'liushui', categoryId: 102500 }
  const thinkTitle = '我的一天 25-03-04'
  const made = await addNewFlow(
    { ...flow, thinkTitle, readers: 'author', openPageFlag: false },
    day,
  )
  expect((await api.cmsArticleDetail(made!, token)).data.info).toMatchObject({
    title: '我的一天 25-03-05',
    audio: 'liushui,163015,0,0',
    isDraft: true,
    organizeId: 0,
  })
})

// The company belongs to another person, and the caller was never added to it. Both ways of
// creating must therefore end in a draft with `organizeId` 0.
test('a document of a company that one has left leads on to one for oneself', async () => {
  const boss = server.person('小红').token
  const company = await api.organizeCreateV2({ token: boss, name: '面包房', remark: 'organize' })
  const from = { token, modeId: 5, name: '说', thinkTitle: '后来', categoryId: 102500 }
  const readers = { isDraft: false, organizeId: company.data.id }
  id = (await addNewFlow({ ...from, type: 'project', readers, openPageFlag: false }))!
  expect((await read()).info).toMatchObject({ title: '后来', isDraft: true, organizeId: 0 })
  const turn = await newRecord(readers, { title: '第二局' })
  id = turn.data.id
  expect((await read()).info).toMatchObject({ title: '第二局', isDraft: true, organizeId: 0 })
})

// The date is put back only for the category of day pages and only when the typed title doesn't
// start with it; the mark is appended unless it was typed somewhere.
test('a renamed record keeps what it is found by', () => {
  const day = { categoryId: modeIds.people.day, title: '2027-01-01我的一天' }
  expect(newTitleOf(day, '跨年那天')).toBe('2027-01-01跨年那天')
  expect(newTitleOf(day, '2027-01-01跨年')).toBe('2027-01-01跨年')
  expect(newTitleOf({ ...day, categoryId: 1 }, '跨年')).toBe('跨年')
  const joined = { categoryId: 1, title: '早睡【参与】' }
  expect(newTitleOf(joined, '我的早睡')).toBe('我的早睡【参与】')
  expect(newTitleOf(joined, '【参与】我的早睡')).toBe('【参与】我的早睡')
})

test('a favourite takes over the new title of its document, and nothing else becomes one', async () => {
  const own = { type: 'Think', groupID: 0, cateId: 1, itemType: 'zuhe', pid: 0 } as const
  const entries: Favourite[] = [
    { ...own, id, title: '搬家' },
    { ...own, id: id + 1, title: '换工作' },
  ]
  for (const entry of entries) await addMyFavorite(token, entry)
  await renameFavorite(id, '搬到三楼')
  // No favourite has this id, so the list must keep its two entries.
  await renameFavorite(id + 2, '晚饭')
  expect(await getMyFavorite(token)).toEqual([{ ...entries[0], title: '搬到三楼' }, entries[1]])
})

test("a favourite opens what its record leads to: a friend's document, not the copy of it", async () => {
  // The target stands behind `||` with its equals signs encoded and a full-width ampersand; the
  // expected address has both turned back into plain ones.
  const stored = '/pages/think/project?id%3D77＆cateId%3D0'
  await rewrite(id, { audio: `project,300111,102500,0||${stored}` })
  const place = { cateId: 300111, itemType: 'project', pid: 102500 }
  const entry: Favourite = { id, type: 'Think', groupID: 0, title: '早睡【参与】', ...place }
  await openMyFavorite(entry)
  // Now the record can't be read, so the address is made from the favourite's own id, `itemType`,
  // `cateId` and `pid`.
  offline = true
  await openMyFavorite(entry)
  expect(vi.mocked(openTarget).mock.calls.flat()).toEqual([
    '/pages/think/project?id=77&cateId=0',
    `/pages/think/project?id=${id}&cateId=300111&pid=102500`,
  ])
})
