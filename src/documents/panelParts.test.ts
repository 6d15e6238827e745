/*
 * Saves panel texts and conversations from several savers to one document and checks what the
 * record holds after lost requests and lost answers. The stubbed fetch passes calls to the test
 * server, except that a flag can spoil one write. Either way the saver sees a failure and can't
 * tell whether its write arrived, which is what the merging has to find out from the record. A
 * flag is used up by the write it spoils, so tests set it right before the save that is meant to
 * fail.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { addPiece, beginTurn, greeting, reopened, type AiChatMessage } from '@/ai/chatTurns'
import * as api from '@/backend/operations'
import { setStoreValue } from '@/session/store'
import { testServer } from '../../server/testing'
import { messagesPart, textParts } from './panelParts'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

let token: string
let id: number
/** Loses the answer to the next write, which arrives. */
let isDeaf = false
/** Loses the next write itself. */
let isCut = false

beforeEach(async () => {
  const server = testServer()
  const { token: own, uid } = server.person()
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // Thrown before the request is passed on, so the record stays as it was; the other flag throws
    // after the server has handled it.
    if (isCut && url.endsWith('/put')) {
      isCut = false
      throw new TypeError('cut')
    }
    const answer = await server.app.request(url, init)
    if (!isDeaf || !url.endsWith('/put')) return answer
    isDeaf = false
    throw new TypeError('cut')
  })
  token = own
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  id = (await api.cmsArticleCreateV2({ token, title: '文档', content: ' ' })).data.id
})

const stored = async (key: string) => (await api.cmsArticleDetail(id, token)).data.extJson?.[key]
const texts = (list: unknown) => (list as AiChatMessage[]).map(({ content }) => content)

/** A phone with the document's conversation open, as it was stored when it opened. */
async function openPhone() {
  const given = (await stored('messages')) as AiChatMessage[] | undefined
  const list = given ? reopened(given) : [greeting()]
  const save = messagesPart.saver()
  // `given` stays the same object while `list` grows. Another one would make the saver forget what
  // it has sent and start from there.
  return { list, save: () => save(id, list, given) }
}

test('two phones talk with the AI in one document, and no turn is lost or comes twice', async () => {
  const first = await openPhone()
  const begun = beginTurn(first.list, '一')
  await first.save()
  addPiece(first.list, begun, '甲')
  await first.save()

  const second = await openPhone()
  const mine = beginTurn(first.list, '二')
  const theirs = beginTurn(second.list, '三')
  isDeaf = true
  expect((await first.save()).code).toBe(-1)
  await second.save()
  addPiece(first.list, mine, '乙')
  addPiece(second.list, theirs, '丙')
  await first.save()
  await second.save()
  const all = texts(await stored('messages'))
  // The turn 二 was stored although its answer was lost. Sent again with 乙 it must be known by its
  // name, or it would stand there twice.
  expect(all.slice(1)).toEqual(['一', '甲', '二', '乙', '三', '丙'])

  // What one clears is gone, and what came on the other since stays.
  second.list.splice(1)
  await second.save()
  // The second's list never held 二 and 乙, so their absence from it doesn't count as clearing them.
  expect(texts(await stored('messages')).slice(1)).toEqual(['二', '乙'])
})

test("two phones write a document's longer text, and both keep their lines", async () => {
  const [first, second] = [textParts.aiWriteData.saver(), textParts.aiWriteData.saver()]
  await first(id, '早睡\n早起', '')
  await second(id, '早睡\n早起\n跑步', '早睡\n早起')
  isDeaf = true
  await first(id, '早睡\n六点起', '')
  // 六点起 is in the record already. It has to be recognised as the line that 六点起床 grew from, not as
  // somebody else's.
  await first(id, '早睡\n六点起床', '')
  // The same `given` as before, so the saver still knows its own last save. Against that only 跑步
  // has changed, and the first's 六点起床 stays.
  await second(id, '早睡\n早起\n跑步五公里', '早睡\n早起')
  expect(await stored('aiWriteData')).toBe('早睡\n六点起床\n跑步五公里')
})

test('the one text that arrived is known again, however many were cut off after it', async () => {
  const save = textParts.aiWriteData.saver()
  await save(id, '早睡\n早起', '')
  isDeaf = true
  await save(id, '早睡\n早起\n跑', '')
  for (const text of ['跑步', '跑步五', '跑步五公', '跑步五公里', '跑步五公里！']) {
    isCut = true
    await save(id, `早睡\n早起\n${text}`, '')
  }
  // Six texts may have arrived by now. Searched from the latest back, the one ending in 跑 is the
  // first whose lines are all in the record, so 走路 replaces 跑.
  await save(id, '早睡\n早起\n走路', '')
  expect(await stored('aiWriteData')).toBe('早睡\n早起\n走路')
})

test('what is typed on while a text is still on its way takes its place', async () => {
  const save = textParts.liushui.saver()
  await save(id, '早睡\n早起', '')
  const first = save(id, '早睡\n早起\n跑', '')
  // Not awaited before: the saver notes the first text as sent before its answer comes, so this
  // save can take 跑 for its own line and replace it.
  const second = save(id, '早睡\n早起\n跑步', '')
  await Promise.all([first, second])
  expect(await stored('liushui')).toBe('早睡\n早起\n跑步')
})

test('a line that was taken out does not come back when the line breaks meanwhile', async () => {
  const save = textParts.liushui.saver()
  await save(id, '早睡\n早起', '')
  isCut = true
  expect((await save(id, '早睡', '')).code).toBe(-1)
  // 早睡 alone was sent but never arrived: 早起, which it had taken out, is still in the record. Were
  // it taken as arrived, 早起 would look like another's new line and stay.
  await save(id, '早睡\n读书', '')
  expect(await stored('liushui')).toBe('早睡\n读书')
})

test('what a visit or another window left without a line stays when one writes on', async () => {
  const part = textParts.liushui
  // A new saver each time stands for another visit or window, so what it leaves waiting isn't
  // replaced by the next one's text.
  const leave = async (text: string, given: string) => {
    isCut = true
    expect((await part.saver()(id, text, given)).code).toBe(-1)
  }
  const shown = () => String(part.withUnsent(id, {}).liushui)
  await leave('早睡', '')
  await leave('跑步', '') // a window that was opened before
  expect(shown()).toBe('早睡\n跑步')
  // The two waiting changes go first. This text grew from both, and if it were merged before them,
  // their lines would seem to have been deleted by others.
  await part.saver()(id, `${shown()}\n读书`, shown())
  expect(await stored('liushui')).toBe('早睡\n跑步\n读书')
})
