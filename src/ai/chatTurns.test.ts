/*
 * Plays short conversations through the turn functions in the order a page calls them: a turn
 * begins, pieces are added, then it finishes or fails. The list itself is then read back, mostly
 * as bare texts, so that an entry in the wrong place or one too many shows at once. The last tests
 * cover what happens around storing: reopening and titles.
 */
import { expect, it } from 'vitest'
import { reactive, watchEffect } from 'vue'
import {
  addPiece,
  beginTurn,
  chatTitle,
  failTurn,
  finishTurn,
  greet,
  greeting,
  greetingText,
  relayMessages,
  removeEntry,
  reopened,
  retryTurn,
  roleOf,
  type AiChatMessage,
} from './chatTurns'

const texts = (messages: AiChatMessage[]) => messages.map(({ content }) => content)

it('shows an answer grow in a reactive list', () => {
  const messages = reactive([greeting()])
  const seen: unknown[] = []
  // With `flush: 'sync'` the effect runs at each write. By default Vue would gather the writes and
  // the steps between would go unseen.
  watchEffect(() => seen.push(messages.at(-1)!.content), { flush: 'sync' })
  const turn = beginTurn(messages, '怎样早起')
  addPiece(messages, turn, '早')
  addPiece(messages, turn, '睡')
  finishTurn(turn, true)
  expect(seen).toEqual(['你好，我是OpenAI机器人。', '怎样早起', '早', '早睡', '早睡\n\nAI生成'])
  expect(messages[1]).toMatchObject({ loading: false, my: true })
})

it('sends the greeting as system message and leaves pictures out', () => {
  const messages: AiChatMessage[] = [
    greeting(greetingText('page', roleOf('我的老师'))),
    { mode: 0, my: true, content: '问' },
    { mode: 0, type: 'chat', content: '<think>想</think>\n答' },
    { mode: 1, type: 'image', content: { url: 'x' } },
  ]
  // The role was typed as "我的老师" and is turned round to "你的老师". The thought is cut from the answer
  // together with the line break behind it.
  expect(relayMessages(messages)).toEqual([
    { role: 'system', content: '你好，接下来我会尝试扮演【你的老师】来回答你的问题。' },
    { role: 'user', content: '问' },
    { role: 'assistant', content: '答' },
  ])
})

it("never writes a greeting over somebody's words", () => {
  const messages: AiChatMessage[] = [{ mode: 0, my: true, content: '问' }]
  // Finds no system entry in front and adds one; the second call finds that one and replaces its
  // text.
  greet(messages, '你好。')
  greet(messages, '您好。')
  expect(texts(messages)).toEqual(['您好。', '问'])
})

it('keeps two answers that stream at once with their questions', () => {
  const messages = [greeting('你好。')]
  // Both questions stand in the list before either answer begins. A first piece is placed behind
  // its own question, looked up at that moment, so "甲" moves in between the two.
  const [first, second] = [beginTurn(messages, '一'), beginTurn(messages, '二')]
  addPiece(messages, second, '乙')
  addPiece(messages, first, '甲')
  expect(texts(messages)).toEqual(['你好。', '一', '甲', '二', '乙'])
})

it('marks a question without an answer, and puts it again without what followed', () => {
  const messages = [greeting('你好。')]
  const turn = beginTurn(messages, '一')
  // No piece came, so finishing turns into failing and the error lands on the question.
  finishTurn(turn, true)
  expect(turn.question).toMatchObject({ loading: false, error: '服务器繁忙，请重试' })
  beginTurn(messages, '二')
  // Cuts the list from the question on, which also removes "二", and puts the text again as a new
  // entry without the old error.
  const again = retryTurn(messages, turn.question)
  expect(texts(messages)).toEqual(['你好。', '一'])
  expect(again.question).toMatchObject({ content: '一', my: true, loading: true, mode: 0 })
})

it('keeps what arrived when a stream fails, and drops what comes for a deleted question', () => {
  const messages = [greeting('你好。')]
  const turn = beginTurn(messages, '一')
  addPiece(messages, turn, '甲')
  failTurn(turn, '链接已断开')
  // Once there is an answer, the error belongs to it and the question stays unmarked.
  expect(turn.question.error).toBeUndefined()
  const deleted = beginTurn(messages, '二')
  removeEntry(messages, deleted.question)
  // The question is no longer in the list, so its index is -1 and the piece is dropped.
  addPiece(messages, deleted, '乙')
  expect(texts(messages)).toEqual(['你好。', '一', '甲'])
})

it('reopens a conversation that was stored while it waited', () => {
  const stored: AiChatMessage[] = [{ mode: 0, my: true, content: '问', loading: true }]
  expect(reopened(stored)[0]).toMatchObject({ loading: false, error: '回答中断了，请重试' })
})

it.each([
  ['晨读', '晨读'],
  ['AI对话记录', '我今天想和你聊一聊怎样才能坚持'],
  ['', '我今天想和你聊一聊怎样才能坚持'],
])('titles a conversation about "%s"', (topic, title) => {
  const messages = [greeting()]
  // The title is cut after 15 characters, which leaves out "早起". The greeting is passed over
  // because it isn't the user's own entry.
  beginTurn(messages, '我今天想和你聊一聊怎样才能坚持早起')
  expect(chatTitle(messages, topic)).toBe(title)
})
