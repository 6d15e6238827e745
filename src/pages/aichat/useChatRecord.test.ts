/*
 * Runs the chat record against a test server, through a `fetch` that can lose, delay or refuse
 * requests. The tests check that one conversation stays one article through lost answers and
 * overlapping pages, and splits only when another phone has changed it. `made` collects the id of
 * each new article, so its length tells how many there are. Records made in one test share the
 * module's talks, as pages of one visit do.
 */
import { expect, test, vi } from 'vitest'
import { addPiece, beginTurn, greeting, type AiChatMessage } from '@/ai/chatTurns'
import { sendKept } from '@/backend/keptCall'
import * as api from '@/backend/operations'
import { setStoreValue } from '@/session/store'
import { testServer } from '../../../server/testing'
import { useChatRecord } from './useChatRecord'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

function setUp() {
  const server = testServer()
  const { token, uid } = server.person()
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  // `isCut` fails each request before it reaches the server, until it is reset. `isDeaf` lets the
  // next write happen but loses its answer, and `slowRead` holds back the next article that is
  // read; both work once.
  const line = { isDeaf: false, isCut: false, slowRead: undefined as Promise<void> | undefined }
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (line.isCut) throw new TypeError('cut')
    const answer = await server.app.request(url, init)
    if (url.includes('/detail')) {
      // The server has answered already, so the page later gets the text as it was before the
      // wait.
      const { slowRead } = line
      line.slowRead = undefined
      await slowRead
    }
    if (!line.isDeaf || !url.endsWith('/put')) return answer
    line.isDeaf = false
    throw new TypeError('cut')
  })
  const made: api.Id[] = []
  const phone = () =>
    useChatRecord(
      () => false,
      (id) => void made.push(id),
    )
  return { token, line, made, phone }
}
/**
 * One whole turn: the question opens it, and the answer is added to it as a single piece.
 */
const say = (list: AiChatMessage[], question: string, answer: string) =>
  addPiece(list, beginTurn(list, question), answer)

test('who asks while the page looks for news goes on with the same conversation', async () => {
  const { line, made, phone } = setUp()
  const record = phone()
  const list = [greeting()]
  say(list, '一', '甲')
  await record.save(list)
  let arrive = () => {}
  line.slowRead = new Promise((done) => (arrive = done))
  const grown = record.loadGrown(() => true)
  // Gives the read time to fetch the old text before the second save changes it.
  await new Promise((done) => setTimeout(done, 20))
  say(list, '二', '乙')
  await record.save(list)
  arrive()
  // What was read dates from before the second save, so it must not replace the list.
  expect(await grown).toBeUndefined()
  say(list, '三', '丙')
  await record.save(list)
  expect(made).toHaveLength(1)
})

test('a conversation that two phones go on with becomes two, and a lost answer makes none', async () => {
  const { token, line, made, phone } = setUp()
  const record = phone()
  const list = [greeting()]
  // The article is made, but the phone doesn't learn its id; the next save has to find it again by
  // `once`.
  line.isDeaf = true
  say(list, '一', '甲')
  await record.save(list)
  say(list, '二', '乙')
  await record.save(list)
  // Now a rewrite loses its answer. The phone has noted the mark of that text beforehand, so the
  // next save knows the stored text as its own.
  line.isDeaf = true
  say(list, '三', '丙')
  await record.save(list)
  say(list, '四', '丁')
  await record.save(list)
  expect(made).toHaveLength(1)

  // As many entries as on this phone, but others.
  const other = JSON.stringify(list).replace('四', '五')
  // Written past the record, as another phone would: the mark of this text is unknown here, so the
  // next save makes a second article.
  await api.cmsArticleCreateV2({ token, id: made[0]!, content: other })
  say(list, '六', '戊')
  await record.save(list)
  expect(made).toHaveLength(2)
  const texts = await Promise.all(
    made.map(async (id) => (await api.cmsArticleDetail(id, token)).data.info.content),
  )
  // The first article keeps what the other phone wrote, the second holds all that was said on this
  // one.
  expect(texts.map((text) => text.match(/[一二三四五六]/g)!.join(''))).toEqual([
    '一二三五',
    '一二三四六',
  ])
})

test('an answer that grows on a closed page is not overtaken by the page below', async () => {
  const { made, phone } = setUp()
  const below = phone()
  const first = [greeting()]
  say(first, '一', '甲')
  await below.save(first)
  const closed = phone()
  // The article's talk is still live, so this is the same list that the page below added to, not a
  // copy.
  const { messages: list } = (await closed.load(made[0]!))!
  const turn = beginTurn(list, '二')
  addPiece(list, turn, '乙')
  await closed.save(list)

  await below.loadGrown(() => true)
  // The answer grows after the page below has looked for news, and the next question must still
  // come after the whole of it.
  addPiece(list, turn, '丙')
  await closed.save(list)
  say(first, '三', '丁')
  await below.save(first)
  expect(made).toHaveLength(1)
  const again = (await phone().load(made[0]!))!
  // The greeting is left out.
  expect(again.messages.map(({ content }) => content).slice(1)).toEqual([
    '一',
    '甲',
    '二',
    '乙丙',
    '三',
    '丁',
  ])
})

test('what else a link names is no conversation, nor is that of somebody else', async () => {
  const { token, phone } = setUp()
  const content = JSON.stringify([greeting()])
  const put = async (form: object) =>
    (await api.cmsArticleCreateV2({ token, categoryId: 1, content, ...form })).data.id
  expect(await phone().load(await put({ descript: 'aichat' }))).toBeDefined()
  expect(await phone().load(await put({ descript: '更新' }))).toBeUndefined()
  const others = await put({ descript: 'aichat', isDraft: false })
  // The article keeps the uid of the person who made it, and `load` compares that with this one.
  setStoreValue('uid', '999')
  expect(await phone().load(others)).toBeUndefined()
})

test('what was asked before the line broke and the app was closed is stored at the next start', async () => {
  const { token, line, made, phone } = setUp()
  const record = phone()
  const list = [greeting()]
  say(list, '一', '甲')
  await record.save(list)
  // The save ends without an answer, and the question stays on the phone.
  line.isCut = true
  say(list, '二', '乙')
  await record.save(list)
  line.isCut = false
  // Stands for the next start: what was kept is sent without the record's help.
  await sendKept()
  expect((await api.cmsArticleDetail(made[0]!, token)).data.info.content).toContain('二')
})
