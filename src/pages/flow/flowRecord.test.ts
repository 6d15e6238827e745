import { expect, test, vi } from 'vitest'
import * as api from '@/backend/operations'
import { setStoreValue } from '@/session/store'
import { testServer } from '../../../server/testing'
import { saveTalk } from './flowRecord'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

test('a conversation is one article, also when the answer to its first save is lost', async () => {
  const server = testServer()
  const { token, uid } = server.person()
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  let isDeaf = true
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await server.app.request(url, init)
    if (!isDeaf || !url.endsWith('/put')) return answer
    isDeaf = false
    throw new TypeError('cut')
  })
  const place = { id: 0 as api.Id, known: [] as string[] }
  const save = async (key: string, content: string) => {
    const first = { categoryId: 106532, keywords: '对话:试' }
    const record = { place: { ...place }, form: { content }, first }
    const answer = await saveTalk(key, record)
    return (answer.data as { id?: api.Id } | undefined)?.id
  }
  expect(await save('phone-1', '一')).toBeUndefined()
  const id = await save('phone-1', '一二')
  expect(id).toBeGreaterThan(0)
  place.id = id!
  expect(await save(String(id), '一二三')).toBe(id)
  expect(await save(String(id), '一二三四')).toBe(id)

  // Another phone went on with it: what is said here becomes an article of its own.
  await api.cmsArticleCreateV2({ token, id, content: '一二三四，别处' })
  const own = await save(String(id), '一二三四五')
  expect(own).not.toBe(id)
  expect((await api.cmsArticleDetail(id!, token)).data.info.content).toBe('一二三四，别处')
  const articles = server.db.prepare('SELECT count(*) FROM article WHERE uid = ?').pluck().get(uid)
  expect(articles).toBe(2)
})
