import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { bookTokens, needPoints } from './assistantUsage.ts'
import type { ChatMessage } from './provider.ts'

/** What stands behind the name of a key: who answers, and how a question is put. */
interface Assistant {
  instructions: string
  /** Around the question, which takes the place of "{question}". */
  prompt?: string
}

const assistants = JSON.parse(
  readFileSync(join(import.meta.dirname, '../content/assistants.json'), 'utf8'),
) as Record<string, Assistant>

/** Streams the pieces of an answer. */
type Model = (messages: ChatMessage[], signal: AbortSignal) => AsyncIterable<string>

export interface Question {
  uid: number
  /** The phone's name for this turn: who asks again under it hears the same answer. */
  turn: string
  conversation: string
  assistant: string
  text: string
  pictures: readonly string[]
  /** What the answer is for, as the list of spent points tells it. */
  remark: string
}

interface Ended {
  tokens: number
  isShort: boolean
  /** The model came to the end of what it may write. */
  isCut?: boolean
  /** Why there is no answer, or none to the end. */
  error: string
}

interface Talk {
  text: string
  /** The one that it was asked in, whatever a later call names. */
  conversation: string
  ended?: Ended
  /** Resolves when there is more of it. */
  news: Promise<void>
  tell: () => void
  stop: AbortController
}

/** Answers under way, by their owner and turn. A phone that looks away doesn't end them. */
const underWay = new Map<string, Talk>()
const nameOf = ({ uid, turn }: Pick<Question, 'uid' | 'turn'>) => `${uid}|${turn}`

const MEMORY = 30_000
const failures: Record<string, string> = {
  ReachMaxLen: '这次对话太长了，请开始新对话',
  otherError: '服务器繁忙，请重试',
}

function grow(talk: Talk, change: Partial<Talk>) {
  Object.assign(talk, change)
  const { tell } = talk
  talk.news = new Promise((done) => (talk.tell = done))
  tell()
}

/** The last turns of a conversation, as many as a model should read again. */
function remembered(db: Db, { uid, conversation }: Question): ChatMessage[] {
  const turns = sql<{ question: string; answer: string }>(
    db,
    `SELECT question, answer FROM assistantTurn WHERE uid = ? AND conversation = ?
     ORDER BY rowid DESC LIMIT 20`,
  ).all(uid, conversation)
  let room = MEMORY
  return turns
    .filter(({ question, answer }) => (room -= question.length + answer.length) > 0)
    .reverse()
    .flatMap(({ question, answer }) => [
      { role: 'user', content: question },
      { role: 'assistant', content: answer },
    ])
    .filter(({ content }) => content.trim())
}

/** Anything may hold a word or two by chance. */
const SHORTEST = 4

/** Takes out of a conversation's memory what somebody took back, also where a later question repeats it. */
export function forgetWords(db: Db, uid: number, conversation: string, words: string): void {
  if (words.trim().length < SHORTEST) return
  sql(
    db,
    `UPDATE assistantTurn SET question = replace(question, ?, ''), answer = replace(answer, ?, '')
     WHERE uid = ? AND conversation = ?`,
  ).run(words, words, uid, conversation)
}

async function answer(db: Db, question: Question, talk: Talk, model: Model) {
  const { instructions, prompt = '{question}' } = assistants[question.assistant]!
  const asked = [question.text, ...question.pictures.map((url) => `（图片：${url}）`)].join('\n')
  const messages = [
    { role: 'system', content: instructions },
    ...remembered(db, question),
    { role: 'user', content: prompt.replace('{question}', () => asked) },
  ]
  let error = ''
  let isCut = false
  try {
    for await (const piece of model(messages, talk.stop.signal)) {
      if (talk.stop.signal.aborted) break
      if (piece === 'ReachMaxOutput') {
        isCut = true
        continue
      }
      error = failures[piece] ?? ''
      if (error) break
      if (piece) grow(talk, { text: talk.text + piece })
    }
  } catch (broken) {
    if (!talk.stop.signal.aborted) {
      console.error(`assistant: ${(broken as Error).message}`)
      error = '回答中断了，请重试'
    }
  }
  // An answer that failed costs nothing, and nobody remembers it.
  if (error || !talk.text.trim()) return grow(talk, { ended: { tokens: 0, isShort: false, error } })
  grow(talk, { ended: { ...store(db, question, asked, talk.text), isCut, error } })
}

/** An answer is kept and paid for in one step, and only once. */
const store = (
  db: Db,
  { uid, turn, conversation, remark }: Question,
  asked: string,
  text: string,
) =>
  db.transaction(() => {
    const tokens = asked.length + text.length
    const isShort = bookTokens(db, uid, tokens, remark)
    insertRow(db, 'assistantTurn', {
      id: turn,
      uid,
      conversation,
      question: asked,
      answer: text,
      tokens,
      isShort: isShort ? 1 : 0,
      dateAdd: localTime(),
    })
    return { tokens, isShort }
  })()

/** The answer to a question: a new one, the one under way, or the one that was already given. */
export function talkOf(db: Db, question: Question, model: Model): Talk {
  const name = nameOf(question)
  const known = underWay.get(name)
  if (known) return known
  const given = sql<{ conversation: string; answer: string; tokens: number; isShort: number }>(
    db,
    'SELECT conversation, answer, tokens, isShort FROM assistantTurn WHERE uid = ? AND id = ?',
  ).get(question.uid, question.turn)
  const talk: Talk = {
    text: '',
    conversation: question.conversation,
    news: Promise.resolve(),
    tell() {},
    stop: new AbortController(),
  }
  if (given) {
    const { conversation, answer: text, tokens, isShort } = given
    return { ...talk, conversation, text, ended: { tokens, isShort: !!isShort, error: '' } }
  }
  if (!Object.hasOwn(assistants, question.assistant)) throw new Refusal(404, '没有这个助手')
  needPoints(db, question.uid)
  // One person's answers wait for each other's end, so that nobody has more of them than points.
  const busy = [...underWay.keys()].filter((key) => key.startsWith(`${question.uid}|`))
  if (busy.length >= 5) throw new Refusal(429, '还有回答没有结束，请稍候')
  grow(talk, {})
  underWay.set(name, talk)
  void answer(db, question, talk, model)
    .catch((error: Error) => {
      console.error(`assistant: ${error.stack}`)
      grow(talk, { ended: { tokens: 0, isShort: false, error: failures.otherError! } })
    })
    .finally(() => underWay.delete(name))
  return talk
}

/** Follows an answer from its first word, in whatever pieces it has grown by. */
export async function* follow(talk: Talk): AsyncGenerator<string, Ended> {
  let read = 0
  for (;;) {
    const { news, text, ended } = talk
    if (text.length > read) {
      const piece = text.slice(read)
      read = text.length
      yield piece
    } else if (ended) return ended
    else await news
  }
}

/** The person has heard enough; what was said so far is kept. */
export const stopTalk = (of: Pick<Question, 'uid' | 'turn'>) =>
  underWay.get(nameOf(of))?.stop.abort()
