/*
 * Starts games as a signed-in user and compares the records that the server then lists with what
 * each kind of game should leave there; the last test calls the menu builder directly. Dialogs are
 * mocked. Signing in and choosing an organisation come before each test, since a play is made for
 * the current user and counted among that user's records.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { cmsArticleDetail, type Article } from '@/backend/operations'
import { signedIn } from '@/session/signedIn.fixture'
import { setStoreValue } from '@/session/store'
import type { Game } from './gameCatalogue'
import { getWuJiegouData } from './gameUtils'
import type { Host } from './newRecord'
import { handleStartGame } from './startGame'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), hideLoading: vi.fn() }))

let server: ReturnType<typeof signedIn>
beforeEach(() => {
  server = signedIn()
  setStoreValue('groupId', server.organisation(server.uid))
})

async function play(game: Partial<Game>, within?: Host) {
  // The fields of a test win over these defaults. 5 and 6 come back inside audio, as in
  // "project,5,6,0".
  const id = await handleStartGame({ name: '名', cateid: 5, pid: 6, en: '', ...game }, within)
  const { data } = await server.call<{ result: Article[] }>('/10001/cms/news/list/v2', {
    token: server.token,
    hasContent: true,
  })
  return { made: data.result.length, record: data.result.find((article) => article.id === id)! }
}

// The count covers the whole list, so it includes records made along with the play, such as the
// flow of kaixin1, whose id the play keeps in audio.
test.each<[string, number, Partial<Article>]>([
  ['energy', 1, { title: '大富翁游戏', isDraft: false, categoryId: 181657, income: '', pic: '' }],
  ['evolution', 1, { audio: 'project,5,6,0', isDraft: false, keywords: '名' }],
  ['wanxiang2', 1, { audio: 'zuhe,5,6,0', tags: '0,0,0,0', isDraft: true }],
  ['kaixin1', 2, { keywords: '名', status2: 0, income: 'kaixin1' }],
  ['mycreate', 3, { categoryId: 184611, descript: ' ' }],
])('a play of "%s" takes %i records', async (en, count, fields) => {
  const { made, record } = await play({ en })
  expect(made).toBe(count)
  expect(record).toMatchObject(fields)
})

test('a play is for whoever reads the document in which it is begun, and so is its flow', async () => {
  const organizeId = server.organisation(server.uid)
  const { record } = await play({ en: 'kaixin1' }, { isDraft: false, organizeId })
  const { data } = await cmsArticleDetail(record.audio, server.token)
  const seen = { isDraft: false, organizeId, organizeEditable: false }
  for (const made of [record, data.info]) expect(made).toMatchObject(seen)
  const inDiary = await play({ en: 'kaixin1' }, { isDraft: true, organizeId })
  expect(inDiary.record).toMatchObject({ isDraft: true })
})

test('a game made of steps begins with its menu', async () => {
  const child = [{ type: 'wanxiang13', title: '网' }]
  const { record } = await play({ en: 'wjg-kaixin', child })
  expect(JSON.parse(record.content!)).toEqual(getWuJiegouData(child, '名'))
})

// Digits after "wanxiang" pick parts in their own order: 31 takes the third, then the first,
// numbered anew from 1. Without digits all three come; 4 and 0 pick none.
test('steps have the parts that their kind names', () => {
  const menu = getWuJiegouData(
    [
      { type: 'wanxiang', title: '' },
      { type: 'wanxiang31', title: '' },
      { type: 'wanxiang40', title: '' },
      { type: 'tuopu', title: '', cateId: 1, pid: 2 },
    ],
    '名',
  )
  expect(menu.items.map(({ subItems }) => subItems!.map(({ title }) => title))).toEqual([
    [],
    ['1.已知融化网', '2.原初粒子', '3.未知融合网'],
    ['1.未知融合网', '2.已知融化网'],
    [],
    [],
  ])
  // The home entry takes place 0, so the fourth child stands at 4.
  expect(menu.items[4]).toMatchObject({ cateId: 1, pid: 2 })
})
