import { expect, it, vi } from 'vitest'
import { testServer } from '../../server/testing'
import * as api from '@/backend/operations'
import { initSheet } from '@/sheets/core/fieldLayout'
import { documentCells } from './documentCells'
import type { OpenedDocument } from './openDocument'

const session = vi.hoisted(() => ({ token: '', uid: '' }))
vi.mock('@/session/store', () => ({ store: session }))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))
vi.mock('@/platform/storage', () => {
  const values = new Map<string, unknown>()
  return {
    getStorage: (key: string) => values.get(key) ?? '',
    setStorage: (key: string, value: unknown) => void values.set(key, value),
    removeStorage: (key: string) => void values.delete(key),
    storageKeys: () => [...values.keys()],
    storageSize: () => 0,
  }
})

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
  const { token, uid } = server.person('小明')
  Object.assign(session, { token, uid: String(uid) })
  const form = { token, title: '题', content: ' ', isDraft: true, categoryId: 179246 }
  const { id } = (await api.cmsArticleCreateV2(form)).data
  const document = { article: { id }, organizeId: 0 } as unknown as OpenedDocument
  const first = () => initSheet(0, { biaoti: '起因,经过' }, 'liushui', 100000, '题')![1]

  const slow = documentCells(document, 1)
  const opening = slow.open(first)
  await vi.waitFor(() => expect(isHeld).toBe(true))
  isSlow = false
  const quick = documentCells(document, 1)
  await quick.open(first)
  quick.store.edit('100000_0_td1_1', { html: '<p>早睡</p>' })
  await quick.store.flush()
  arrive()
  expect((await opening).code).toBe(0)
  const sheet = slow.store.groups[0]?.[0]
  expect(sheet?.kind === 'liushui' && sheet.columns[0]?.flow.html).toBe('<p>早睡</p>')
})

it('says so when nobody answers', async () => {
  vi.stubGlobal('fetch', (url: string) =>
    url.includes('initFields')
      ? Promise.reject(new Error('no line'))
      : Promise.resolve(Response.json({ code: 700, msg: '', data: null })),
  )
  const document = { article: { id: 2 }, organizeId: 0 } as unknown as OpenedDocument
  const answer = await documentCells(document, 1).open(() => [{ k: 'a', content: {} }])
  expect(answer.code).toBe(-1)
})
