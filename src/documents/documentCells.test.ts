/*
 * Runs the cells of a document against the test server while the connection is slow, cut or loses
 * answers, and checks that no typed text gets lost. Each call of `documentCells` stands for
 * another visit: it builds a new store, while the server and the mocked phone storage keep what
 * they have. The fetch stub of each test decides what gets through. `emptyDocument` has to run
 * before `documentCells`, which reads the session's token and uid when it is called.
 */
import { expect, it, vi } from 'vitest'
import { shallowRef, type Ref } from 'vue'
import { testServer } from '../../server/testing'
import * as api from '@/backend/operations'
import { sheetLayout } from '@/sheets/core/documentLayout'
import { initSheet } from '@/sheets/core/initSheet.fixture'
import { getStorage, storageKeys } from '@/platform/storage'
import { network } from '@/platform/system'
import type { GridSheet } from '@/sheets/core/model'
import { documentCells } from './documentCells'
import type { OpenedDocument } from './openDocument'

/**
 * Mock factories run before the imports of this file, so what they share with the tests has to be
 * hoisted along with them.
 */
const session = vi.hoisted(() => ({ token: '', uid: '' }))
/** Whether the phone's big store takes anything. */
const phone = vi.hoisted(() => {
  // A placeholder until the promise's callback, which runs at once, puts the real resolver here.
  // The object returned below therefore holds the one that ends the waiting in `storageSettled`.
  let isWritten = () => {}
  const written = new Promise<void>((done) => (isWritten = done))
  return { hasRoom: true, written, isWritten }
})
vi.mock('@/session/store', () => ({ store: session }))
vi.mock('@/platform/system', () => ({ network: shallowRef(true) }))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))
vi.mock('@/platform/storage', () => {
  const values = new Map<string, unknown>()
  return {
    getStorage: (key: string) => values.get(key) ?? '',
    setStorage: (key: string, value: unknown) => void values.set(key, value),
    removeStorage: (key: string) => void values.delete(key),
    storageKeys: () => [...values.keys()],
    storageSize: () => 0,
    storageSettled: () => phone.written.then(() => phone.hasRoom),
  }
})

/** One that its author has just made, and is signed in to write in. */
async function emptyDocument(server: ReturnType<typeof testServer>) {
  const { token, uid } = server.person('小明')
  Object.assign(session, { token, uid: String(uid) })
  const form = { token, title: '题', content: ' ', isDraft: true, categoryId: 179246 }
  const { id } = (await api.cmsArticleCreateV2(form)).data
  return { article: { id }, organizeId: 0 } as unknown as OpenedDocument
}

it('makes the cells of a new document once, whoever opens it first', async () => {
  const server = testServer()
  let isSlow = true
  let isHeld = false
  let arrive = () => {}
  const held = new Promise<void>((done) => (arrive = done))
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (isSlow && url.includes('initFields')) {
      isHeld = true
      await held
    }
    return server.app.request(url, init)
  })
  const document = await emptyDocument(server)
  const first = () => initSheet(0, { biaoti: '起因,经过' }, 'liushui', 100000, '题')![1]

  const slow = documentCells(document, { layout: sheetLayout(1) })
  const opening = slow.open(first)
  // The first visit must be stuck in its request before `isSlow` is turned off; otherwise it would
  // pass unhindered and the two would not overlap.
  await vi.waitFor(() => expect(isHeld).toBe(true))
  isSlow = false
  const quick = documentCells(document, { layout: sheetLayout(1) })
  await quick.open(first)
  quick.store.edit('100000_0_td1_1', { html: '<p>早睡</p>' })
  await quick.store.flush()
  // Only now does the late request reach the server, where the cells exist and one is filled.
  // `open` accepts a stale answer like a success and loads again, so the first visit shows 早睡
  // instead of its own empty cells.
  arrive()
  expect((await opening).code).toBe(0)
  const sheet = slow.store.groups[0]?.[0]
  expect(sheet?.kind === 'liushui' && sheet.columns[0]?.flow.html).toBe('<p>早睡</p>')
})

it.each([true, false])(
  'a text that arrived just before the line broke is there after a reload (room for a copy: %s)',
  async (hasRoom) => {
    const server = testServer()
    phone.hasRoom = hasRoom
    let [isOpen, isHeard] = [true, true]
    // Two ways to fail: without `isOpen` the request never reaches the server; without `isHeard`
    // the server has done the work, but the caller sees the same error.
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const answer = isOpen && (await server.app.request(url, init))
      if (answer && isHeard) return answer
      throw new Error('no line')
    })
    const document = await emptyDocument(server)
    const first = () => initSheet(0, { row: ['角', 'A'], col: ['1'] }, 'quanjing', 100000, '题')![1]
    const open = async () => {
      const cells = documentCells(document, { layout: sheetLayout(1) })
      expect((await cells.open(first)).code).toBe(0)
      const [sheet] = cells.store.groups[0] as GridSheet[]
      return { ...cells, cell: sheet!.layers[0]!.rows[1]![1]! }
    }
    const kept = () =>
      storageKeys()
        .filter((key) => !key.startsWith('data-') && !key.endsWith('~'))
        .map((key) => [key, getStorage(key)])

    const before = await open()
    const { key } = before.cell
    before.store.edit(key, { html: '早' })
    await before.store.flush()
    // Not awaited: the copy waits for `phone.written`, so that the next edit falls between its
    // start and its end.
    const keeping = before.keep()
    // This one arrives while the copy is being written, and its answer is lost.
    before.store.edit(key, { html: '甲' })
    isHeard = false
    await before.store.flush()
    isHeard = true
    await before.store.flush()
    phone.isWritten()
    await keeping
    expect(before.store.unsaved).toBe(false)
    // From here on each request fails, so 甲 can come only from what the phone kept.
    isOpen = false
    const after = await open()
    expect(after.cell.html).toBe('甲')
    after.store.edit(key, { html: '甲乙' })
    isOpen = true
    await after.store.flush()
    await after.keep()
    // With no room for a copy, one entry outlives the saving of its text. It goes after the next
    // opening, and not necessarily before `open` returns, hence the `waitFor` below.
    expect(kept()).toHaveLength(hasRoom ? 0 : 1)
    expect((await open()).cell.html).toBe('甲乙')
    await vi.waitFor(() => expect(kept()).toEqual([]))
  },
)

it('says so when nobody answers', async () => {
  vi.stubGlobal('fetch', (url: string) =>
    url.includes('initFields')
      ? Promise.reject(new Error('no line'))
      : Promise.resolve(Response.json({ code: 700, msg: '', data: null })),
  )
  // Code 700 means that there are no cells yet, so `open` goes on to create one. That request is
  // rejected, and its failure comes back as an answer with code -1 instead of an exception.
  const document = { article: { id: 2 }, organizeId: 0 } as unknown as OpenedDocument
  const answer = await documentCells(document, { layout: sheetLayout(1) }).open(() => [
    { k: 'a', content: {} },
  ])
  expect(answer.code).toBe(-1)
})

it('what was typed without a line goes out as soon as it returns, also when nobody looks', async () => {
  const server = testServer()
  const line = network as Ref<boolean>
  // One switch drives both the requests and the `network` ref. Setting it back is all that happens
  // after the failed flush: nobody edits, flushes or opens again.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (line.value) return server.app.request(url, init)
    throw new Error('no line')
  })
  const document = await emptyDocument(server)
  const cells = documentCells(document, { layout: sheetLayout(1) })
  await cells.open(() => initSheet(0, { biaoti: '起因,经过' }, 'liushui', 100000, '题')![1])
  line.value = false
  cells.store.edit('100000_0_td1_1', { html: '<p>地铁里写的</p>' })
  await cells.store.flush() // its page closes
  line.value = true
  // Well before the next try.
  await vi.waitFor(() => expect(cells.store.unsaved).toBe(false), { timeout: 500 })
})
