/*
 * Opens documents against the fixture's server and checks where their data comes from: what this
 * phone still holds, the stored record, or a copy that somebody shared. The helper `open` goes the
 * way of a page, first the record and then its cells, and lists the requests made meanwhile. What
 * the phone holds of a document that it just made or asked about serves one opening, so the order
 * of openings decides what a test sees. A summary reaches the record by way of its cell, so that
 * test waits for flush and then for changesSaved.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { addDocument } from '@/records/newDocument'
import { changesSaved, lastKnown, rewrite } from '@/records/rewrite'
import { linkKeyOf } from '@/session/organisation'
import { signedIn } from '@/session/signedIn.fixture'
import { setStoreValue } from '@/session/store'
import { sheetLayout } from '@/sheets/core/documentLayout'
import { initSheet } from '@/sheets/core/initSheet.fixture'
import { cellRules, documentCells } from './documentCells'
import { openDocument } from './openDocument'
import { kindMadeAs } from './phoneCopy'
import { readShareCopy } from './shareCopy'

vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  showLoading: vi.fn(),
  hideLoading: vi.fn(),
}))

const modeId = 300112
let server: ReturnType<typeof signedIn>
beforeEach(() => {
  server = signedIn()
  // Where neither the record nor this phone holds the mode, openDocument reads it through
  // tenantCategory, and this row is there to be found.
  server.db
    .prepare('INSERT INTO category (id, tenant, name, type, remark) VALUES (?, ?, ?, ?, ?)')
    .run(modeId, 'tamrix', '五问到底', 'zuhe', ',,思考圈')
  setStoreValue('groupId', server.organisation(server.uid))
})

/** What a page makes of the document, and which calls that took. */
async function open(id: number) {
  // The spy still lets requests through. It has to stand before openDocument, or the read of the
  // record would go uncounted.
  const ask = vi.spyOn(globalThis, 'fetch')
  const { data } = await openDocument(id, { pid: '0' })
  const cells = documentCells(data, { layout: sheetLayout(1) })
  const first = () => initSheet(0, { biaoti: '起因,经过' }, 'liushui', 100000, '题')![1]
  expect((await cells.open(first)).code).toBe(0)
  // Keeps the last word of the path without its query: '/7/cms/news/put' becomes 'put'.
  const calls = ask.mock.calls.map(([url]) => /\w+$/.exec(String(url).split('?')[0]!)![0])
  ask.mockRestore()
  return { calls, data, groups: cells.store.groups }
}

test('a new document opens as its maker left it, and the next time as it is stored', async () => {
  const mode = { info: { id: modeId, pid: 0, name: '五问到底', type: 'zuhe', remark: ',,思考圈' } }
  const audio = `zuhe,${modeId},0,0`
  const form = { title: '番茄', categoryId: 179246, audio, postJsonString: '{"studyCon":"茄"}' }
  const made = (await addDocument('organisation', form, { mode }))!
  await rewrite(made.id, { title: '土豆' })

  const fresh = await open(made.id)
  // The missing 'v2' shows that the record was not asked for, yet the title below is the rewritten
  // one: what the phone keeps of a new document has to follow later changes.
  expect(fresh.calls).toEqual(['initFields'])
  const stored = await open(made.id)
  expect(stored.calls).toContain('v2')
  expect(fresh.data.article.title).toBe('土豆')
  // Of the mode the name is enough, as this time it need not be the object that addDocument was
  // given. All else has to match the first opening.
  expect(stored.data).toMatchObject({ ...fresh.data, mode: { info: { name: '五问到底' } } })
  expect(stored.groups).toEqual(fresh.groups)
})

test('a summary is in the record of its document, also when no page shows it', async () => {
  const audio = `project,${modeId},0,0`
  const { id } = (await addDocument('organisation', { title: '番茄', categoryId: 179246, audio }))!
  const { data } = await openDocument(id)
  const cells = documentCells(data, { ...cellRules.project(data), layout: sheetLayout(1) })
  await cells.open(() => initSheet(0, { biaoti: '起因,经过' }, 'liushui', 100000, '题')![1])
  const { key } = cells.store.groups[0]![0]!.summary
  cells.store.edit(key, { html: '<p>先吃番茄</p>' })
  await cells.store.flush()
  await changesSaved()
  expect(lastKnown(id)?.info.content).toBe('<br /><p>先吃番茄</p>')

  // Others read the record: what was deleted doesn't stay there.
  await cells.store.replace(cells.store.groups[0]![0]!.title.key, null)
  await changesSaved()
  // An emptied record holds a single space, not an empty text.
  expect(lastKnown(id)?.info.content).toBe(' ')
})

test('who asked what kind a document is spares its page the question, once', async () => {
  // Made on another phone.
  const { token } = server
  // Put straight on the server and not through addDocument, so takeNew has nothing for this id.
  const form = { token, title: '番茄', categoryId: 179246, audio: `zuhe,${modeId},0,0` }
  const { id } = (await server.call<{ id: number }>('/7/cms/news/put', form)).data
  // The kind comes from the stored audio and wins over the 'project' that is handed in.
  expect(await kindMadeAs(id, 'project')).toBe('zuhe')
  // The answer to that question is still held, and this opening uses it up; the next one has to
  // ask again.
  expect((await open(id)).calls).not.toContain('v2')
  expect((await open(id)).calls).toContain('v2')
})

test('whoever reads a copy that bears the number of their own document writes and shares nothing of that', async () => {
  const audio = `zuhe,${modeId},0,0`
  const made = (await addDocument('organisation', { title: '日记', categoryId: 179246, audio }))!
  await changesSaved()
  const info = { id: made.id, revision: 1, title: '看看这个', content: '[]', audio, isDraft: false }
  const content = JSON.stringify({ code: 0, data: { info, extJson: {} } })
  const { token } = server.person()
  const theirs = await server.call<{ id: number }>('/7/cms/news/put', { token, title: '别的' })
  const copy = `${theirs.data.id}-any`
  await server.call('/7/tempData/set', { token, key: `${copy}_share`, content })

  // With a reader of its own, openDocument skips what the phone has seen under this id and doesn't
  // call cmsArticleDetail.
  const { data } = await openDocument(copy, {}, () => readShareCopy(copy))
  expect(data.article.title).toBe('看看这个')
  expect((await linkKeyOf(data.article)).code).toBe(404)
  // The change builds on the title that the phone knows. Had the copy been taken for the stored
  // record, the result would be '看看这个二'.
  await rewrite(made.id, ({ info: stored }) => ({ title: `${stored.title}二` }))
  expect(lastKnown(made.id)?.info.title).toBe('日记二')
})
