/*
 * Runs useRecordList against a test server behind a stubbed fetch, and checks the label functions
 * by themselves. Before each test a person signs in and twelve records are made, whose numbers are
 * their titles. Many expected rows rest on this set: record 4 alone is pinned, and the labels
 * repeat every three records.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/backend/operations'
import { setStoreValue, store } from '@/session/store'
import { testServer } from '../../server/testing'
import { addLabel, labelActions, moveLabel, readLabels, renameLabel } from './labels'
import { tagLabels, useRecordList } from './useRecordList'

vi.mock('idb-keyval')
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

/** Answers to queries that hold this text come late. */
let slow = ''
let server: ReturnType<typeof testServer>

beforeEach(async () => {
  server = testServer()
  slow = ''
  // The form body is URL-encoded, so `slow` is encoded too before it is looked for. A match waits
  // 30 ms, long enough for a later query to overtake it.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const isSlow = slow && String(init.body as URLSearchParams).includes(encodeURIComponent(slow))
    if (isSlow) await new Promise((resolve) => setTimeout(resolve, 30))
    return server.app.request(url, init)
  })
  const { token, uid } = server.person('小明')
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  // Records 1, 4, 7 and 10 get 工作, records 2, 5, 8 and 11 get 工作计划, and multiples of 3 get no
  // label.
  for (let at = 1; at <= 12; at++) {
    const tags = ['', '工作', '工作计划'][at % 3]
    const form = { title: `${at}`, tags, descript: at === 4 ? '置顶' : '更新', isDraft: true }
    await api.cmsArticleCreateV2({ token, content: ' ', categoryId: 102500, ...form })
  }
})

const open = () =>
  useRecordList({
    pinned: { descript: '置顶' },
    normal: { descript: '更新', orderBy: 'newer' },
    labels: tagLabels('x'),
    pageSize: 4,
  })
const titles = ({ rows }: ReturnType<typeof open>) => rows.value.map(({ title }) => title).join(' ')

test('no record is left out when others on earlier pages were deleted', async () => {
  const list = open()
  await list.reload()
  expect(titles(list)).toBe('4 12 11 10 9')
  await list.deleteRows(list.rows.value.slice(1, 4).map(({ id }) => id))
  // One paged record is left, so page 1 is asked for again and brings 9 8 7 6, of which 9 is
  // already shown. deleteRows starts that reading without waiting, and loadMore returns early
  // while it runs, hence the loop; the full text has 17 characters.
  while (titles(list).length < 15) await list.loadMore()
  expect(titles(list)).toBe('4 9 8 7 6 5 3 2 1')
  await list.reload({ quiet: true })
  expect(titles(list)).toBe('4 9 8 7 6 5 3 2 1')
})

test('what stands above comes whole, however much it is', async () => {
  const columns = 'uid, categoryId, isDraft, dateAdd, dateUpdate, title, descript'
  server.db
    .prepare(
      `WITH RECURSIVE n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 1500)
      INSERT INTO article (${columns}) SELECT ?, 102500, 1, '2025-01-01', '2025-01-01', i, '置顶' FROM n`,
    )
    .run(store.uid)
  const list = open()
  await list.reload()
  // The 1500 inserted rows and record 4 exceed the 1000 of one answer, so a second page must be
  // asked for.
  expect(list.rows.value.filter(({ descript }) => descript === '置顶')).toHaveLength(1501)
})

test('without a network the phone shows the list it saw last, and says why', async () => {
  const query = { normal: { descript: '更新', orderBy: 'newer' as const }, copy: 'mine' }
  await useRecordList(query).reload()
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
  // A new list has no rows of its own, so what it shows can only come from the copy that the first
  // one saved.
  const list = useRecordList(query)
  await list.reload()
  expect(titles(list)).toBe('12 11 10 9 8 7 6 5 3 2 1')
  expect(list.state.value).toBe('failed')
})

test('whoever scrolls on while the list is read again still sees what is new', async () => {
  const list = open()
  await list.reload()
  const { token } = store
  await api.cmsArticleCreateV2({
    token,
    content: ' ',
    categoryId: 102500,
    title: '新',
    descript: '更新',
    isDraft: true,
  })
  // loadMore waits for the running reload. If it asked at once, its newer request number would
  // make the reload drop its answer, and 新 would be missing.
  await Promise.all([list.reload({ quiet: true }), list.loadMore()])
  expect(titles(list)).toBe('4 新 12 11 10 9 8 7 6')
})

test('the list shows the label chosen last, and only what carries it', async () => {
  const list = open()
  slow = '工作计划'
  const late = list.chooseLabel('工作计划')
  await list.chooseLabel('工作')
  // This answer comes last but its request number is outdated, so it changes nothing. Records
  // tagged 工作计划 also match the query for 工作 and are sifted out by their exact label.
  await late
  expect(titles(list)).toBe('4 10 7 1')
})

test('labels keep their records through renaming and moving', () => {
  const now = 1_700_000_000_123
  let labels = addLabel('工作')(readLabels(0))
  labels = addLabel('工作', now)(labels)
  expect(labels.map(({ originName }) => originName)).toEqual(['全部', '工作', '工作1700000000000'])
  labels = moveLabel('工作', 1)(renameLabel('工作', '公事')(labels))
  expect(labels.map(({ newName }) => newName)).toEqual(['全部', '工作', '公事'])
  // The label already stands right below 全部, so moving it up gives back the very same array.
  expect(moveLabel('工作1700000000000', -1)(labels)).toBe(labels)
  expect(renameLabel('工作', '')(labels)).toHaveLength(2)
  expect([0, 1, 2, 3].map((place) => labelActions(place, 4).length)).toEqual([0, 3, 4, 3])
})

test('a list that stays open past the end of a month goes on with the new one', async () => {
  // Only Date is faked; real timers keep running for whatever awaits them.
  vi.useFakeTimers({ now: new Date(2027, 0, 31, 23), toFake: ['Date'] })
  const list = useRecordList({ normal: { descript: '更新' }, months: 'past', pageSize: 4 })
  vi.setSystemTime(new Date(2027, 1, 1, 1))
  await list.reload({ quiet: true })
  expect([list.month.value, list.isPast.value]).toEqual([{ year: 2027, month: 2 }, false])
  await list.chooseMonth({ year: 2027, month: 1 })
  vi.setSystemTime(new Date(2027, 2, 1, 1))
  await list.reload({ quiet: true })
  // January was past when it was chosen, so the turn to March leaves it shown, unlike the current
  // month above.
  expect([list.month.value.month, list.isPast.value]).toEqual([1, true])
  vi.useRealTimers()
})

test('whoever deletes all that is shown hears how many remain', async () => {
  const list = useRecordList({ normal: { descript: '更新' }, pageSize: 4 })
  await list.reload()
  // Eleven records match and four are shown and deleted; the seven come from the server's total,
  // not from the rows.
  expect(await list.deleteRows(list.rows.value.map(({ id }) => id))).toMatchObject({ left: 7 })
})

test('a list that keeps few of the found records fills itself from the next pages', async () => {
  const list = useRecordList({
    normal: { orderBy: 'newer' },
    sift: (records) => records.filter(({ tags }) => tags === '工作计划'),
    pageSize: 3,
  })
  await list.reload()
  // Pages of three hold 12 11 10, 9 8 7 and 6 5 4, each giving one row. Three rows fill the
  // screen, so record 2 is not fetched yet.
  expect(titles(list)).toBe('11 8 5')
})

// The seven-digit numbers stay in front of the new label, while the eight-digit 20270101 is itself
// a label and gets replaced.
test.each([
  ['', '工作', '工作'],
  ['工作', '20270101', '20270101'],
  ['20270101', '', ''],
  ['4401800', '工作', '4401800,工作'],
  ['1000001,1000002,工作', '', '1000001,1000002'],
])('a new label leaves alone whom the tags name: "%s" with "%s"', (before, label, after) => {
  const { of, set } = tagLabels('x')
  const { tags = '' } = set(label, { tags: before } as api.Article)
  expect([tags, of({ tags } as api.Article)]).toEqual([after, label])
})
