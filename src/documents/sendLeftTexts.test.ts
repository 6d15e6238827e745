/*
 * Runs sendLeftTexts against a signed-in local back end, for words that were typed while requests
 * failed. The usual path is make, which stores a document, then leave, which opens it, writes
 * offline and closes it, and then sendLeftTexts, after which both the stored record and the
 * phone's storage are looked at. Other cases change the record or open its page in between, to see
 * when words are sent, kept or brought before their author. The tests share the server and the
 * storage, which are set up anew before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/backend/operations'
import { dialogState } from '@/platform/dialogs'
import { removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { signedIn } from '@/session/signedIn.fixture'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import { newSheet } from '@/sheets/core/newSheet'
import { newHetu, readHetu } from './hetuContent'
import { jsonContent } from './jsonContent'
import { openWhole } from './openWhole'
import { readerOf, writeParts } from './parts'
import { sendLeftTexts } from './sendLeftTexts'
import { sheetContent } from './sheetContent'
import { unsentTexts } from './unsentTexts'

// A phone whose pages have closed, on the local back end itself.
let server: ReturnType<typeof signedIn>
beforeEach(() => {
  server = signedIn()
  storageKeys().forEach(removeStorage)
  // The token has to follow the clearing, which would take it away again.
  setStorage('token', server.token)
})

const record = (kind: string) => writeContentSheet(newSheet({ biaoti: '起因,经过' }, kind)!)
/**
 * Between them these cover parts with a sheet, parts with an empty list and, in the album, values
 * that are no list at all; hetu is plain JSON instead of parts.
 */
const texts: Record<string, string> = {
  zuhe: writeParts([{ value: [record('liushui')] }, { value: [record('quanjing')] }]),
  quanjing: writeParts([{ value: [record('liushui')] }, { value: [record('quanjing')] }]),
  album: writeParts([{ value: '' }, { value: [record('quanjing')] }, { value: 567 }]),
  sanliang: writeParts([{ value: [record('liushui')] }, { value: [] }]),
  hetu: JSON.stringify(newHetu('hetu')),
}

async function make(kind: string, content = texts[kind]!) {
  // The kind is written twice, here and at the head of audio. It is audio that sendLeftTexts
  // parses to choose the rules for single cells.
  const postJsonString = JSON.stringify({ modeData: { info: { id: 5, type: kind, name: '法' } } })
  const { token } = server
  const form = {
    token,
    title: '题',
    content,
    isDraft: true,
    postJsonString,
    audio: `${kind},5,0,0`,
  }
  return (await api.cmsArticleCreateV2(form)).data.id
}

const stored = async (id: api.Id) => (await api.cmsArticleDetail(id, server.token)).data.info

/** Opens the document as its page does. */
async function open(id: api.Id, kind: string) {
  const article = (await api.cmsArticleDetail(id, server.token)).data
  const read = readerOf(kind)
  const options = { uid: String(server.uid), random: Math.random }
  const rules = { hasSnapshots: false, tell: () => {} }
  // This kind has no sheets to edit, so its write changes the keywords; the other kinds write into
  // the title of their first sheet.
  if (kind === 'hetu') {
    const begin = () => newHetu('hetu')
    const page = openWhole(
      article,
      (text, changed) => jsonContent(text, (one) => readHetu(one, begin), changed),
      rules,
    )
    const write = (word: string) => page.content.change((value) => ({ ...value, keywords: word }))
    return { ...page, write }
  }
  const page = openWhole(
    article,
    (text, changed) =>
      sheetContent(read(text.trim() || texts[kind]!), { ...options, changed }, read),
    rules,
  )
  const { store } = page.content
  // Looked up at the moment of writing, so that the key comes from the sheets as the store holds
  // them then.
  const title = () => store.groups.flat()[0]!.title.key
  return { ...page, write: (word: string) => store.edit(title(), { html: `<p>${word}</p>` }) }
}

/** What somebody writes without a network before the app closes. */
async function leave(id: api.Id, kind: string, word: string) {
  const page = await open(id, kind)
  // With fetch rejecting, closing the page can't store the words, and they stay on the phone. The
  // mock must last until close has finished, or the words would still get through.
  const line = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'))
  page.start()
  page.write(word)
  await page.close()
  line.mockRestore()
}

const waiting = () => storageKeys().filter((key) => key.startsWith('unsent-'))

it.each(
  Object.keys(texts).flatMap((kind) => [
    [kind, texts[kind]!],
    [kind, ' '],
  ]),
)('words left in a document (%s) are stored without its page, once', async (kind, content) => {
  // The blank content stands for a document that was never filled: open falls back to the kind's
  // own text for it, and the page writes into that.
  const id = await make(kind, content)
  await leave(id, kind, '地铁里写的')
  // Something else about the record has changed since.
  await api.cmsArticleCreateV2({ token: server.token, id, title: '新题' })
  expect(waiting()).toHaveLength(1)
  await sendLeftTexts()
  const { content: now, title, revision } = await stored(id)
  // Two pieces mean that the words occur exactly once.
  expect(now.split('地铁里写的')).toHaveLength(2)
  // Sending must not put back the title that the page knew when the words were typed.
  expect(title).toBe('新题')
  expect(now.length).toBeGreaterThanOrEqual(texts[kind]!.length)
  expect(waiting()).toEqual([])
  // With nothing waiting, a second run may not write at all: even a save of equal content could
  // show as another revision.
  await sendLeftTexts()
  expect((await stored(id)).revision).toBe(revision)
})

it('words whose cell went meanwhile wait for their author, who is asked nothing here', async () => {
  const id = await make('zuhe')
  await leave(id, 'zuhe', '没了位置')
  // The words went into the title of the first part's sheet, and that part is now empty, so their
  // cell no longer exists.
  const without = writeParts([{ value: [] }, { value: [record('quanjing')] }])
  await api.cmsArticleCreateV2({ token: server.token, id, content: without })
  await sendLeftTexts()
  expect((await stored(id)).content).not.toContain('没了位置')
  expect(unsentTexts(id)).toEqual(['没了位置'])
  // The words are neither stored nor dropped, and no dialog comes up: that is left until the
  // author opens the document.
  expect(dialogState.asked).toBeUndefined()
})

it('a document that is open, or opens meanwhile, is left to its page', async () => {
  const id = await make('zuhe')
  await leave(id, 'zuhe', '早先写的')
  // Opened but not started: this alone has to keep sendLeftTexts away from the document.
  const first = await open(id, 'zuhe')
  await sendLeftTexts()
  expect((await stored(id)).content).not.toContain('早先写的')
  await first.close()

  // Not awaited, so that the page opens and writes while the sending is still under way.
  const sending = sendLeftTexts()
  const page = await open(id, 'zuhe')
  page.start()
  page.write('早先写的，又写了')
  void page.flush()
  await sending
  // Offline once more, so that a longer text is left behind after the shorter one had its chance
  // to be stored.
  const line = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'))
  page.write('早先写的，又写了一点')
  await page.close()
  line.mockRestore()
  expect(unsentTexts(id)).toEqual(['早先写的，又写了一点'])
  await sendLeftTexts()
  // The three versions begin alike, so a single occurrence shows that the last one replaced the
  // others instead of standing beside them.
  expect((await stored(id)).content.split('早先写的')).toHaveLength(2)
  expect((await stored(id)).content).toContain('早先写的，又写了一点')
})

const remove = (id: api.Id) => api.cmsArticleDeleteV2(server.token, id)
/** It belongs to somebody else, who has closed it. */
const close = (id: api.Id) =>
  server.db.prepare('UPDATE article SET uid = ? WHERE id = ?').run(server.person().uid, id)

it.each([
  ['zuhe', 'deleted', remove],
  ['hetu', 'deleted', remove],
  ['zuhe', 'closed', close],
] as const)(
  'words left in a document (%s) that was %s come to their author until they decide',
  async (kind, _, end) => {
    const id = await make(kind)
    await leave(id, kind, '地铁里写的')
    await end(id)
    // The sending can't be awaited here, since it goes on only after the dialog is answered. It is
    // handed back together with the dialog, for the test to await afterwards.
    const asked = async () => {
      const sending = sendLeftTexts()
      await vi.waitFor(() => expect(dialogState.asked).toBeDefined())
      expect(JSON.stringify(dialogState.asked!.question)).toContain('地铁里写的')
      return { sending, ...dialogState.asked! }
    }
    const first = await asked()
    // Cancelling is no decision: the words stay and the next run asks again. Only the answer below
    // clears them from storage.
    first.cancel()
    await first.sending
    expect(unsentTexts(id)).toEqual(['地铁里写的'])
    const again = await asked()
    again.answer(1)
    await again.sending
    expect(waiting()).toEqual([])
  },
)
