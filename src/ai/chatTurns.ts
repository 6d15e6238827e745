// The turns of a conversation with the AI. They change the list they are given and hand out its
// entries as the list holds them, so that a reactive list shows each piece of an answer.

import { uuid } from '@/text/ids'
import type { RelayMessage } from './relay'

export interface AiChatMessage {
  /** Tells entries apart however they grow; the greeting and entries of old conversations have none. */
  id?: string
  /** "system" on the greeting, which tells the AI how to behave; else absent. */
  role?: 'system'
  /** 0 chat, 1 drawing. */
  mode: 0 | 1
  content: string | { b64_json?: string; url?: string }
  /** The user's own entry. */
  my?: boolean
  /** The question waits for the first piece of its answer. */
  loading?: boolean
  /** The answer isn't all there yet. */
  isGrowing?: boolean
  error?: string
  type?: 'chat' | 'image'
}

/** A question and, from its first piece on, its answer. */
export interface ChatTurn {
  question: AiChatMessage
  answer?: AiChatMessage
}

const busyText = '服务器繁忙，请重试'
const brokenText = '回答中断了，请重试'
export const stoppedText = '已停止'
const aiMark = 'AI生成'

// ---------------------------------------------------------------- greeting

const hellos = { panel: '你好，我是openai机器人。', page: '你好。' }
const roleHellos = { panel: hellos.panel, page: '你好，' }

/** The greeting of the docked panel or the chat page, naming the role that the AI plays. */
export const greetingText = (place: keyof typeof hellos, role: string) =>
  role ? `${roleHellos[place]}接下来我会尝试扮演【${role}】来回答你的问题。` : hellos[place]

/** The role as the AI is told: "我的老师" is "你的老师" to it. */
export const roleOf = (typed: string) => typed.replaceAll('我', '你')

export const greeting = (content = '你好，我是OpenAI机器人。'): AiChatMessage => ({
  role: 'system',
  mode: 0,
  content,
})

/** The role in which a conversation was greeted, "" without one. */
export const greetedRole = ([first]: readonly AiChatMessage[]) =>
  /扮演【([^]*)】来回答你的问题。$/.exec(String(first?.content))?.[1] ?? ''

/** Changes the greeting; a conversation that doesn't begin with one gets one in front. */
export function greet(messages: AiChatMessage[], content: string) {
  if (messages[0]?.role === 'system') messages[0].content = content
  else messages.unshift(greeting(content))
}

// ---------------------------------------------------------------- turns

/** Answers may hold what the model thought aloud; that is for nobody else. */
const withoutThoughts = (text: string) => text.replace(/<think>[^]*?(<\/think>\s*|$)/g, '')

/** The conversation as the relay takes it; pictures stay out. */
export const relayMessages = (messages: readonly AiChatMessage[]): RelayMessage[] =>
  messages
    .filter(({ mode }) => mode === 0)
    .map(({ role, my, content }) => ({
      role: role ?? (my ? 'user' : 'assistant'),
      content: my ? String(content) : withoutThoughts(String(content)),
    }))

/** Puts a question. Order first: nothing may change in the conversation before the order stands. */
export function beginTurn(messages: AiChatMessage[], content: string): ChatTurn {
  messages.push({ id: uuid(), content, my: true, loading: true, mode: 0 })
  return { question: messages.at(-1)! }
}

/** Puts an entry's question again and drops what followed it. Order first, as with a new one. */
export function retryTurn(messages: AiChatMessage[], entry: AiChatMessage): ChatTurn {
  const index = messages.indexOf(entry)
  if (index >= 0) messages.splice(index)
  return beginTurn(messages, String(entry.content))
}

/** Adds a piece of the answer. Once the question is deleted, its answer has no place any more. */
export function addPiece(messages: AiChatMessage[], turn: ChatTurn, piece: string) {
  if (turn.answer) {
    turn.answer.content += piece
    return
  }
  const index = messages.indexOf(turn.question)
  if (!piece || index < 0) return
  Object.assign(turn.question, { loading: false, error: undefined })
  messages.splice(index + 1, 0, { id: uuid(), mode: 0, type: 'chat', content: piece })
  turn.answer = messages[index + 1]
}

/** Ends the answer, marked as the AI's while the user hasn't copied one yet. */
export function finishTurn(turn: ChatTurn, marked: boolean) {
  const { answer } = turn
  if (!answer) return failTurn(turn, busyText)
  // A model that has read its earlier answers may write the mark itself.
  const isMarked = String(answer.content).trimEnd().endsWith(aiMark)
  if (marked && !isMarked) answer.content += `\n\n${aiMark}`
}

/** Says why there is no answer, or none to the end; what arrived stays. Both can be put again. */
export function failTurn({ question, answer }: ChatTurn, error: string) {
  question.loading = false
  const marked = answer ?? question
  marked.error = error || ' '
}

/** The question that an entry belongs to: itself, or what was asked before this answer. */
export function questionOf(messages: readonly AiChatMessage[], entry: AiChatMessage) {
  const index = messages.indexOf(entry)
  return messages.findLast(({ my }, at) => my && at <= index)
}

export function removeEntry(messages: AiChatMessage[], entry: AiChatMessage) {
  const index = messages.indexOf(entry)
  if (index >= 0) messages.splice(index, 1)
}

// ---------------------------------------------------------------- keeping

/** A stored conversation: nobody waits any longer for the answers it was waiting for. */
export const reopened = (messages: readonly AiChatMessage[]): AiChatMessage[] =>
  messages.map(({ isGrowing, ...entry }) => ({
    ...entry,
    ...((entry.loading || isGrowing) && { loading: false, error: entry.error || brokenText }),
  }))

/** The title under which a conversation is stored: its topic, else how it began. */
export function chatTitle(messages: readonly AiChatMessage[], topic = ''): string {
  if (topic && !topic.includes('AI对话')) return topic
  const first = messages.find(({ my }) => my)
  return first ? [...String(first.content)].slice(0, 15).join('') : ''
}

/** An answer as it goes to the clipboard. */
export const copiedText = (content: string) => withoutThoughts(content).replace(aiMark, '')
