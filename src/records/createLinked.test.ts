/*
 * Makes documents, talks and plays against a server that is set up anew for each test, then reads
 * the stored records back. The page is taken from the returned address, the readers, category and
 * audio from the record behind it. The modes have to be stored first, since a mode's type decides
 * how its document is filed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Article } from '@/backend/operations'
import { parseAddress } from '@/platform/pages'
import { signedIn } from '@/session/signedIn.fixture'
import { setStoreValue } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { createLinked, makeDocument, type LinkingTool } from './createLinked'

vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  showLoading: vi.fn(),
  hideLoading: vi.fn(),
}))

let server: ReturnType<typeof signedIn>
beforeEach(() => {
  server = signedIn()
  const add = server.db.prepare(
    'INSERT INTO category (id, tenant, name, type, remark) VALUES (?, ?, ?, ?, ?)',
  )
  // An organisation's "zuhe" is filed as "project", which is why the audio expected below begins
  // with that.
  add.run(300112, 'tamrix', '五问到底', 'zuhe', ',,思考圈')
  add.run(300313, 'tamrix', '一步一步', 'flow', ',,思考圈')
  setStoreValue('groupId', server.organisation(server.uid))
})

const tool = (more: Partial<LinkingTool>): LinkingTool => ({
  title: '五问到底',
  subMain: 'tamrix',
  modeId: '300112',
  cateId: '122322',
  ...more,
})

async function recordAt(address: string | undefined) {
  // Plays carry their record as gameId, documents as id.
  const { id, gameId = id } = parseAddress(address ?? '').query
  const { data } = await server.call<{ info: Article }>('/10001/cms/news/detail/v2', {
    token: server.token,
    id: gameId!,
  })
  return data.info
}

// The tool's own type picks the talk, although mode 300112 is stored as "zuhe". Its audio then
// names the mode as its own parent.
test.each<[string, Partial<LinkingTool>, string, Partial<Article>]>([
  [
    'a document',
    {},
    'pages/think/project',
    { title: '番茄', isDraft: false, descript: '三级', audio: 'project,300112,122322,0' },
  ],
  [
    'a talk with an agent',
    { type: 'flow' },
    'pages/flow/flow',
    { title: '番茄', isDraft: true, audio: 'flow,300112,300112,0' },
  ],
  ['the board game', { subMain: 'game', modeId: '191363' }, 'pages/energy/index', {}],
])('a cell leads to %s', async (_, more, page, fields) => {
  const address = await createLinked(tool(more), '番茄', 'organisation', { descript: '二级' })
  expect(parseAddress(address!).path).toBe(page)
  expect(await recordAt(address)).toMatchObject(fields)
})

// After the tool: whether the host is a draft, whether the record is one, and whether it lies in
// the host's organisation. A private host narrows a document to its author, so organizeId is 0; a
// game gets the host's readers unchanged.
test.each<[string, Partial<LinkingTool>, boolean, boolean, boolean]>([
  ['a document', {}, false, false, true],
  ['a document for oneself', {}, true, true, false],
  ['a game that people play together', { subMain: 'game', modeId: 'energy' }, true, false, true],
])('%s is begun for the right people, wherever the app is', async (...row) => {
  const [, more, isHostDraft, isDraft, isThere] = row
  const host = { isDraft: isHostDraft, organizeId: server.organisation(server.uid) }
  const address = await createLinked(tool(more), '番茄', host)
  const organizeId = isThere ? host.organizeId : 0
  expect(await recordAt(address)).toMatchObject({ isDraft, organizeId })
})

// The stored type "flow" overrides both the readers and the category passed in.
test('a talk that belongs to a shared document is its author’s alone', async () => {
  const place = { descript: '二级', categoryId: globalData.thinkCategoryId }
  const step = { subMain: 'tamrix', modeId: 300313, cateId: 122322 }
  const made = await makeDocument(step, '番茄', 'everybody', place)
  expect(await recordAt(`a?id=${made!.id}`)).toMatchObject({
    isDraft: true,
    categoryId: globalData.aichatCID,
    audio: 'flow,300313,122322,0',
  })
})
