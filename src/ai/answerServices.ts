// The two services that answer in the flow workspace: how each is asked, and what its events say.
import type { Id } from '@/backend/operations'
import { origin } from '@/settings/settings'

/** A question to an assistant, as it is asked and, after a reload, asked again. */
export interface AssistantQuestion {
  /** Names the answer: asked again under it, the same one is heard and paid for once. */
  turn: string
  service: AnswerService
  /** Who answers: an agent's id or an app's key; for the app's own back end a name for it. */
  key: string
  text: string
  /** Addresses. */
  pictures?: string[]
  /** What a workflow works on beside the text. */
  inputs?: object
  /** What was said before, as the service remembers it. */
  conversation?: string
  /** What the answer is for, in the list of spent points. */
  remark?: string
}

export type AnswerService = 'dify' | 'coze'

/** What an event adds to an answer. */
export interface AnswerNews {
  piece?: string
  /** In place of everything before. */
  whole?: string
  conversation?: string
  tokens?: number
  /** The points didn't cover it. */
  isShort?: boolean
  /** The model came to the end of what it may write. */
  isCut?: boolean
  error?: string
  /** Nothing more comes: a line that closes before this was cut. */
  isEnd?: boolean
}

interface Service {
  path: (question: AssistantQuestion) => string
  body: (question: AssistantQuestion, user: string) => object
  read: (event: ServiceEvent) => AnswerNews
}

/** What the events of both are made of. */
interface ServiceEvent {
  event?: string
  answer?: unknown
  conversation_id?: Id
  message?: unknown
  metadata?: { usage?: { total_tokens?: number; isShort?: boolean; isCut?: boolean } }
  type?: string
  content?: unknown
  created_at?: number
  time_cost?: unknown
  status?: string
  usage?: { token_count?: number; isShort?: boolean; isCut?: boolean }
  last_error?: { msg?: unknown }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
const FAILED = '服务器繁忙，请重试'
/** Shorter ones were never given out by the platform. */
const isConversation = (id = '') => id.length > 5

function messageOf({ text, pictures = [] }: AssistantQuestion) {
  const sender = { role: 'user', type: 'question' }
  if (!pictures.length) return { ...sender, content: text, content_type: 'text' }
  const parts = [
    ...(text ? [{ type: 'text', text }] : []),
    ...[...new Set(pictures)].map((url) => ({
      type: 'image',
      file_url: new URL(url, origin).href,
    })),
  ]
  return { ...sender, content: JSON.stringify(parts), content_type: 'object_string' }
}

export const answerServices: Record<AnswerService, Service> = {
  dify: {
    path: () => '/v1/chat-messages',
    body: ({ text, conversation = '', inputs = {} }, user) => ({
      inputs,
      conversation_id: conversation,
      query: text,
      response_mode: 'streaming',
      user,
    }),
    read({ event, answer, conversation_id: id, metadata, message }) {
      const conversation = id ? { conversation: String(id) } : {}
      if (event === 'message') return { ...conversation, piece: textOf(answer) }
      if (event === 'error') return { error: textOf(message) || FAILED, isEnd: true }
      if (event !== 'message_end') return conversation
      const { total_tokens: tokens, isShort, isCut } = metadata?.usage ?? {}
      return { ...conversation, tokens, isShort, isCut, isEnd: true }
    },
  },
  coze: {
    path: ({ conversation }) =>
      isConversation(conversation)
        ? `/v3/chat?conversation_id=${encodeURIComponent(conversation!)}`
        : '/v3/chat',
    body: (question, user) => ({
      bot_id: question.key,
      user_id: user,
      stream: true,
      auto_save_history: true,
      additional_messages: [messageOf(question)],
      parameters: {},
    }),
    read(event) {
      const { type, content, created_at: made, time_cost: cost, status, usage } = event
      const known = event.conversation_id && { conversation: String(event.conversation_id) }
      if (status === 'failed')
        return { error: textOf(event.last_error?.msg) || FAILED, isEnd: true }
      if (type === 'answer' && typeof content === 'string') {
        const isWhole = made || (cost && typeof cost === 'object')
        return { ...known, ...(isWhole ? { whole: content } : { piece: content }) }
      }
      return status === 'completed'
        ? {
            ...known,
            tokens: usage?.token_count,
            isShort: usage?.isShort,
            isCut: usage?.isCut,
            isEnd: true,
          }
        : {}
    },
  },
}
