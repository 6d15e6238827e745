/*
 * Runs the store against a test server, with the global fetch led into that server instead of the
 * network. One test takes a document from its creation through typing, an added row and a moved
 * column to a second store that reads the result back. The other drives the retry loop alone with
 * a prepared list of answer codes.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { testServer } from '../../../server/testing'
import * as api from '@/backend/operations'
import { sheetLayout } from '../core/documentLayout'
import { initSheet } from '../core/initSheet.fixture'
import type { GridSheet } from '../core/model'
import { addRows, moveColumn } from '../core/ops'
import { fakeKeeper } from './fakeFields.fixture'
import { articleFields, retryExecuteFun } from './fieldBackend'
import { createFieldStore } from './fieldStore'

// The store on the local back end itself.
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

let server: ReturnType<typeof testServer>

beforeEach(() => {
  server = testServer()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.app.request(url, init))
})

/**
 * Waits are cut to a hundredth, so that 1000 ms last 10 real ms. The returned function cancels the
 * run.
 */
const after = (milliseconds: number, run: () => void) => {
  const timer = setTimeout(run, milliseconds / 100)
  return () => clearTimeout(timer)
}
const clock = { now: () => Date.now(), after, retry: after }

test('a document is made, written, changed and read again', async () => {
  const { token, uid } = server.person('小明')
  const form = { token, title: '题', content: ' ', isDraft: true, categoryId: 179246 }
  const { id } = (await api.cmsArticleCreateV2(form)).data
  const backend = articleFields({ token, organizeId: 0, newsId: id })
  const open = () =>
    createFieldStore({
      backend,
      uid: String(uid),
      document: String(id),
      layout: sheetLayout(1),
      stale: () => 'mine',
      mayGo: () => Promise.resolve(true),
      clock,
      keeper: fakeKeeper(),
      random: Math.random,
    })
  const store = open()
  expect((await store.load()).code).toBe(700)
  const template = { row: ['角', 'A', 'B'], col: ['1', '总结'], color: '#eee' }
  expect((await backend.create(initSheet(0, template, 'quanjing', 100000, '题')![1])).code).toBe(0)
  expect((await store.load()).code).toBe(0)

  const sheet = () => store.groups[0]![0] as GridSheet
  const texts = (one: GridSheet) => one.layers[0]!.rows.map((row) => row.map((cell) => cell.html))
  const [header = [], first = []] = sheet().layers[0]!.rows
  store.edit(first[1]!.key, { html: '<p>"早睡" & 1 &lt; 2 + 3</p>' })
  const title = sheet().title.key
  expect(await store.change(title, addRows(first[0]!.key, 1, '#eee'))).toEqual({
    ok: true,
    msg: '',
  })
  expect((await store.change(title, moveColumn(header[1]!.key, 1))).ok).toBe(true)
  // Sends what still waits, so that the store opened next can read it from the server.
  await store.flush()

  const again = open()
  await again.load()
  // Moving A by one place swaps it with B, and the text typed under A goes along to the third
  // place. The added row follows row 1.
  const expected = [
    ['角', 'B', 'A'],
    ['1', '', '<p>"早睡" & 1 &lt; 2 + 3</p>'],
    ['', '', ''],
    ['总结', '', ''],
  ]
  expect(texts(again.groups[0]![0] as GridSheet)).toEqual(expected)
  expect(texts(sheet())).toEqual(expected)
  expect(store.unsaved).toBe(false)
})

test('a busy back end is asked once more', async () => {
  // The first call takes 1300 and then 0. The second takes 1300 twice and gives up after its two
  // attempts with 1300. The third gets 5, which is no retry code, and returns at once. That makes
  // two rests of the default 1500 ms.
  const answers = [1300, 0, 1300, 1300, 5]
  const rests: number[] = []
  const call = () =>
    retryExecuteFun(
      async () => ({ code: answers.shift()! }),
      { retryCodes: [1300] },
      async (delay) => void rests.push(delay),
    )
  expect([await call(), await call(), await call()].map(({ code }) => code)).toEqual([0, 1300, 5])
  expect(rests).toEqual([1500, 1500])
})
