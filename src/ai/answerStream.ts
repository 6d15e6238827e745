import { createParser } from 'eventsource-parser'
import { getCozeAccessToken } from '@/backend/second'
import { http } from '@/platform/http'
import { globalData } from '@/settings/globalData'
import { AGENT_BASE_URL, API_BASE_URL, WORKFLOW_BASE_URL } from '@/settings/settings'
import { checkAccessToken } from '@/session/accessToken'
import { store } from '@/session/store'
import { later } from '@/text/later'
import { thoughtFilter } from './answerReader'
import {
  answerServices,
  type AnswerNews,
  type AnswerService,
  type AssistantQuestion,
} from './answerServices'

export interface StreamedAnswer {
  text: string
  /** "refused": it never began, and why; "failed": it broke off for good. */
  ending: 'done' | 'refused' | 'failed'
  message: string
  tokens: number
  isShort: boolean
  isCut?: boolean
  /** By what the service remembers this talk. */
  conversation: string
}

/** A line on which nothing comes for so long is dead, though no browser says so. */
const LONGEST_SILENCE = 60_000
const PAUSES = [500, 2000, 5000, 10_000, 20_000]
const NO_ANSWER = '网络不通，回答还没有收到'
const BROKEN = '回答中断了'
const NO_AGENT = '智能体OAuth授权失败'

class Refused extends Error {}

const user = () => `user-${globalData.subDomain}-${store.uid}`
const hosts = { dify: WORKFLOW_BASE_URL, coze: AGENT_BASE_URL }

/**
 * The app's own back end remembers each answer under its turn and books it once, however often it is asked.
 * An outside service answers, and is paid, whenever it is asked.
 */
export const isOwnService = (service: AnswerService) => hosts[service] === API_BASE_URL

/** Questions under way, by their turn; between two tries nothing would hear that an answer was stopped. */
const underWay = new Map<string, { stop: AbortController; isWaiting: boolean; isLast: boolean }>()

type Asked = Pick<AssistantQuestion, 'service' | 'key'>

export async function bearerOf({ service, key }: Asked): Promise<string> {
  if (service === 'dify') return isOwnService(service) ? store.token : key
  await checkAccessToken()
  const token = await getCozeAccessToken(key, store.uid)
  if (!token) throw new Refused(NO_AGENT)
  return token
}

/** The platform names a talk before it begins; without a name it opens one by itself. */
async function newConversation(question: AssistantQuestion, token: string): Promise<string> {
  const answer = await http(`${AGENT_BASE_URL}/v1/conversation/create`, {
    headers: { Authorization: `Bearer ${token}` },
    json: { bot_id: question.key },
  }).catch(() => undefined)
  const { code, data } = (answer?.data ?? {}) as { code?: number; data?: { id?: unknown } }
  return code === 0 && data?.id ? String(data.id) : ''
}

/** Reads one connection until it closes. */
async function listen(
  question: AssistantQuestion,
  token: string,
  hear: (news: AnswerNews) => void,
  stopped: AbortSignal,
): Promise<void> {
  const service = answerServices[question.service]
  const isOwn = isOwnService(question.service)
  const line = new AbortController()
  const silence = later(LONGEST_SILENCE)
  // An outside agent may think for long, and what it says then is paid for.
  const watchLine = () => isOwn && silence(() => line.abort())
  watchLine()
  if (stopped.aborted) line.abort()
  stopped.addEventListener('abort', () => line.abort(), { once: true })
  try {
    const response = await fetch(hosts[question.service] + service.path(question), {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${token}`,
        ...(isOwn && {
          'X-Service-Key': question.key,
          'X-Turn': question.turn,
          'X-Remark': encodeURIComponent(question.remark ?? ''),
        }),
      },
      body: JSON.stringify(service.body(question, user())),
      signal: line.signal,
    })
    if (!response.headers.get('content-type')?.startsWith('text/event-stream')) {
      const refusal = (await response.json().catch(() => null)) as { msg?: string } | null
      if (!refusal && isOwn) return
      throw new Refused(refusal?.msg || '没有收到回答')
    }
    const parser = createParser({
      onEvent({ data }) {
        if (!data.startsWith('{')) return
        try {
          hear(service.read(JSON.parse(data) as Parameters<typeof service.read>[0]))
        } catch (error) {
          console.warn('an event that is none', error)
        }
      },
    })
    const reader = response.body!.getReader()
    const decoder = new TextDecoder()
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return
      watchLine()
      parser.feed(decoder.decode(value, { stream: true }))
    }
  } finally {
    silence.cancel()
  }
}

/**
 * Hears an answer to its end. A line to the app's own back end that breaks is taken up again, since the server
 * goes on meanwhile. `grow` gets the whole text so far. Never rejects.
 */
export async function answerStream(
  question: AssistantQuestion,
  grow: (text: string) => void,
): Promise<StreamedAnswer> {
  const { conversation = '', service, turn } = question
  const answer: StreamedAnswer = {
    text: '',
    ending: 'done',
    message: '',
    tokens: 0,
    isShort: false,
    conversation,
  }
  let heard = ''
  let isEnded = false
  const hear = ({ piece, whole, error, isEnd, ...news }: AnswerNews) => {
    heard = whole ?? heard + (piece ?? '')
    const text = thoughtFilter()(heard)
    if (text.length > answer.text.length || whole !== undefined) grow((answer.text = text))
    if (error) Object.assign(answer, { ending: 'failed', message: error })
    isEnded ||= !!isEnd
    answer.conversation = news.conversation ?? answer.conversation
    answer.tokens = news.tokens ?? answer.tokens
    answer.isShort = news.isShort ?? answer.isShort
    answer.isCut = news.isCut ?? answer.isCut
  }
  const stop = new AbortController()
  const own = { stop, isWaiting: false, isLast: false }
  underWay.set(turn, own)
  try {
    for (let attempt = 0; ; attempt++) {
      try {
        const token = await bearerOf(question)
        if (service === 'coze' && !answer.conversation) {
          answer.conversation = await newConversation(question, token)
        }
        heard = ''
        const asked = { ...question, conversation: answer.conversation }
        await listen(asked, token, hear, stop.signal)
      } catch (error) {
        if (error instanceof Refused) {
          return { ...answer, ending: answer.text ? 'failed' : 'refused', message: error.message }
        }
      }
      const isStopped = stop.signal.aborted
      if (isEnded || (isStopped && !isOwnService(service))) return answer
      const goesOn = isOwnService(service) && !isStopped && !own.isLast
      const pause = goesOn ? PAUSES[attempt] : undefined
      if (pause === undefined) {
        return { ...answer, ending: 'failed', message: answer.text ? BROKEN : NO_ANSWER }
      }
      own.isWaiting = true
      await new Promise((done) => {
        setTimeout(done, pause)
        stop.signal.addEventListener('abort', done)
      })
      own.isWaiting = false
    }
  } finally {
    underWay.delete(turn)
  }
}

/**
 * Ends an answer under way; what was said so far is its text. When the app's own back end can't be told, nobody
 * waits for it any longer.
 */
export function stopAnswer({ turn, service }: Pick<AssistantQuestion, 'turn' | 'service'>) {
  const asked = underWay.get(turn)
  const leave = () => asked?.stop.abort()
  if (asked) asked.isLast = true // a try that fails now isn't followed by others
  if (asked?.isWaiting || !isOwnService(service)) leave()
  if (!isOwnService(service)) return undefined
  return http(`${WORKFLOW_BASE_URL}/v1/chat-messages/stop`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${store.token}`, 'X-Turn': turn },
    timeout: 5000,
  }).catch(leave)
}
