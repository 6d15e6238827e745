/*
 * Saves conversations to a test server and cuts the network at chosen moments, to see when a text
 * goes into its old article and when it becomes a new one. The first test calls `saveTalk`
 * directly with growing texts; each save builds on what the earlier ones left, so their order
 * matters. The second goes through the keeper of a conversation and looks at what waits to be
 * sent.
 */
import { expect, test, vi } from 'vitest'
import * as api from '@/backend/operations'
import { isInBin, recycleRecord } from '@/records/recordActions'
import { textMark } from '@/records/talkArticle'
import { signedIn } from '@/session/signedIn.fixture'
import type { FlowMode } from './flowMode'
import { saveTalk } from './flowRecord'
import { emptyState } from './flowSession'
import { flowTables } from './flowTables'
import { keepTalk } from './keepTalk'
import { talkMessages } from './talkMessages'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

test('a conversation is one article, also when the answer to its first save is lost', async () => {
  const { token, uid, ...server } = signedIn()
  let isDeaf = true
  let isCut = false
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (isCut) throw new TypeError('cut')
    const answer = await server.app.request(url, init)
    // A deaf phone: the server has handled the request, and its answer alone is lost, for one
    // `/put`. `isCut` is the other case, where nothing reaches the server.
    if (!isDeaf || !url.endsWith('/put')) return answer
    isDeaf = false
    throw new TypeError('cut')
  })
  const place = { id: 0 as api.Id, known: [] as string[] }
  const save = async (key: string, content: string, isWanted = false) => {
    const first = { categoryId: 106532, keywords: '对话:试' }
    const record = { place: { ...place }, form: { content }, first, isWanted }
    const answer = await saveTalk(key, record)
    return (answer.data as { id?: api.Id } | undefined)?.id
  }
  expect(await save('phone-1', '一')).toBeUndefined()
  // Under the same key the article that the lost save had made is taken up again; a second one
  // would make the count at the end 3.
  const id = await save('phone-1', '一二')
  expect(id).toBeGreaterThan(0)
  place.id = id!
  expect(await save(String(id), '一二三')).toBe(id)
  isDeaf = true
  expect(await save(String(id), '一二三四')).toBeUndefined()
  isCut = true
  // The server holds 一二三四 from the save whose answer was lost. Eight tries that never arrive, the
  // last with seven 五, must not make the phone take that text for somebody else's.
  for (let at = 0; at < 8; at++) await save(String(id), `一二三四${'五'.repeat(at)}`)
  isCut = false
  expect(await save(String(id), '一二三四')).toBe(id)

  // Another phone went on with it: what is said here becomes an article of its own.
  await api.cmsArticleCreateV2({ token, id, content: '一二三四，别处' })
  const own = await save(String(id), '一二三四五')
  expect(own).not.toBe(id)
  expect((await api.cmsArticleDetail(id!, token)).data.info.content).toBe('一二三四，别处')
  // Two phones heard the same answer, and each names its messages by itself.
  const heard = (name: string, more = '') => `{"messages":[{"content":"好","id":"${name}"}]${more}}`
  await api.cmsArticleCreateV2({ token, id: own!, content: heard('a') })
  expect(await save(String(own), heard('b'))).toBe(own)
  expect(await save(String(own), heard('b', ',"stage":1'))).toBe(own)
  // Deleted elsewhere, it comes back with what is said in it, not with a late answer.
  const inBin = async () => isInBin((await api.cmsArticleDetail(own!, token)).data.info)
  await recycleRecord(own!)
  await save(String(own), heard('b', ',"stage":2'))
  expect(await inBin()).toBe(true)
  await save(String(own), heard('b', ',"stage":3'), true)
  expect(await inBin()).toBe(false)
  const articles = server.db.prepare('SELECT count(*) FROM article WHERE uid = ?').pluck().get(uid)
  expect(articles).toBe(2)
})

test('a phone that starts anew knows which text its last words grew from', async () => {
  const { token, uid } = signedIn()
  const mode = { id: 7, name: '试', keywords: '对话:试', config: {} } as unknown as FlowMode
  const state = emptyState()
  const tables = flowTables([], { uid: String(uid), changed: () => {} })
  const start = { mode, key: 'phone-2', place: { id: 0, known: [] }, isMine: true }
  const keeper = keepTalk(start, state, () => tables)
  const { say } = talkMessages(state, keeper, tables.remove)
  keeper.began()
  say('一')
  await keeper.save()
  const { id } = keeper.place
  // Read before 二 is said, so the mark expected below is that of the text with 一 alone.
  const { content } = (await api.cmsArticleDetail(id, token)).data.info
  say('二')
  keeper.keepNow()
  // Nothing is awaited after `keepNow`, so the waiting record must have its place at once, with
  // the article's id and the mark of the stored text.
  expect(saveTalk.waiting(id)?.place).toEqual({ id, known: [textMark(content)] })
})
