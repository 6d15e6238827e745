// The one road from a question to a paid answer. Dialogs, back end, relay and frames come from
// outside; `paidAnswer` puts the app's own in.
import type { ApiResponse } from '@/backend/answers'
import { patience } from '@/text/patience'
import { thoughtFilter } from './answerReader'
import {
  RelayRefusal,
  isStreamName,
  type ChatRequest,
  type RelayMessage,
  type RelayOptions,
  type StreamName,
  type StreamedResponse,
} from './relay'

export interface Question {
  /** What the AI is told, oldest first. A text is one question. */
  messages: string | RelayMessage[]
  /** How the relay streams it, one of `helper`'s operations. */
  model?: string
  /** How long the first piece may take, in ms. */
  busyTime: number
  /** A slow answer is only told of, and may still come. */
  isPatient?: boolean
  /** The page shows the price beside its button, so nobody needs to say it. */
  isPriceShown?: boolean
  /** The order stands: only now may the page change anything. */
  onOrdered?: () => void
  /** At most once a frame: what came since the last call, and all of it. */
  onText?: (added: string, whole: string) => void
  /** So many ms between two calls of `onText`, where drawing its text is much work. */
  pause?: number
  /** Tells why the answer isn't whole, in place of a toast. */
  onFail?: (message: string) => void
  signal?: AbortSignal
}

export interface PaidAnswer {
  /**
   * - done: the whole answer is there
   * - full: the conversation has reached its greatest length
   * - failed: the line, the relay or the model gave up; what arrived counts
   * - stopped: the user or the page ended it
   * - unasked: nothing was ordered and nothing sent
   */
  ending: 'done' | 'full' | 'failed' | 'stopped' | 'unasked'
  text: string
  /** The request was refused or the line broke: the next question would fare no better. */
  isBroken?: boolean
}

interface Purse {
  score: number
  balance: number
}

export interface AnswerServices {
  requireLogin(): Promise<boolean>
  readPurse(): Promise<ApiResponse<Purse>>
  /** Points that one answer costs. */
  readPrice(): Promise<number>
  order(): Promise<ApiResponse<{ id: number }>>
  confirmed(question: { title?: string; content: string; confirmText?: string }): Promise<boolean>
  recharge(chargeType: 1 | 2): void
  tell(message: string): void
  showRefusal(answer: ApiResponse<unknown>): void
  stream(name: StreamName, request: ChatRequest, options: RelayOptions): Promise<StreamedResponse>
  nextFrame(run: () => void): void
  /** Kept on the phone: the price the user was told, and the paid order whose answer didn't come, or not to its end. */
  kept: { toldPrice: number; openOrder: number }
}

/** Once an answer flows, a pause this long means that it has ended. */
const LONGEST_PAUSE = 60_000

const BUSY = '服务器繁忙，请重试'
const CUT = '回答中断了，请重试'

const asMessages = (messages: Question['messages']): RelayMessage[] =>
  typeof messages === 'string' ? [{ role: 'user', content: messages }] : messages

export function answering(services: AnswerServices) {
  const { kept } = services
  const ordersInUse = new Set<number>()

  /** An earlier order that was paid and whose answer didn't come to its end. */
  const openOrder = () => (ordersInUse.has(kept.openOrder) ? 0 : kept.openOrder)

  /** Whether the user may ask; else asks to sign in or to recharge. */
  async function checkPoints(): Promise<boolean> {
    if (!(await services.requireLogin())) return false
    if (openOrder()) return true
    const answer = await services.readPurse()
    if (answer.code !== 0) {
      services.showRefusal(answer)
      return false
    }
    const { score, balance } = answer.data
    if (score > 0) return true
    const wantsPoints = await services.confirmed({ content: '当前可用积分为0。是否充值？' })
    if (wantsPoints) services.recharge(balance >= 1 ? 2 : 1)
    return false
  }

  /** Says the price before it is taken: once, and again when it has changed. */
  async function agreePrice(): Promise<boolean> {
    const price = await services.readPrice()
    if (!price || kept.toldPrice === price) return true
    const agreed = await services.confirmed({
      title: 'AI回答',
      content: `AI每回答一次使用${price}积分。`,
      confirmText: '开始',
    })
    if (agreed) kept.toldPrice = price
    return agreed
  }

  /** A paid order for one answer; 0 when there is none, which the user was told. */
  async function payForAnswer(isPriceShown: boolean): Promise<number> {
    try {
      if (!(await checkPoints())) return 0
      if (openOrder()) return openOrder()
      if (!isPriceShown && !(await agreePrice())) return 0
      const answer = await services.order()
      if (answer.code === 0) return (kept.openOrder = answer.data.id)
      services.showRefusal(answer)
    } catch {
      services.tell('网络连接失败，请稍后重试')
    }
    return 0
  }

  /** One answer from the relay, ended by whatever comes first. */
  function receive(question: Question, messages: RelayMessage[], orderId: number, isAgain = false) {
    return new Promise<PaidAnswer & { message?: string; error?: Error }>((resolve) => {
      const line = new AbortController()
      const model = question.model ?? ''
      let text = ''
      let waiting = ''
      let isOver = false
      let hasBegun = false
      let heard = patience(question.busyTime, () => {
        if (!question.isPatient) return end('failed', BUSY)
        services.tell(BUSY)
        watchPause()
      })

      const show = () => {
        if (!waiting) return
        const added = waiting
        waiting = ''
        text += added
        question.onText?.(added, text)
      }
      const end = (ending: PaidAnswer['ending'], message = '', error?: Error) => {
        if (isOver) return
        isOver = true
        ordersInUse.delete(orderId)
        // Whoever asks again after a broken line, or after the phone threw the page away, gets this answer.
        if (hasBegun && message !== CUT && kept.openOrder === orderId) kept.openOrder = 0
        heard()
        question.signal?.removeEventListener('abort', stop)
        line.abort()
        try {
          show()
        } finally {
          resolve({ ending, text, message, error })
        }
      }
      const stop = () => end('stopped')

      // A timer of its own for each of thousands of pieces would cost more than reading them.
      let lastPiece = 0
      const watchPause = (left = LONGEST_PAUSE) => {
        heard = patience(left, () => {
          const since = performance.now() - lastPiece
          if (since < LONGEST_PAUSE) watchPause(LONGEST_PAUSE - since)
          else end('failed', CUT)
        })
      }

      const withoutThoughts = thoughtFilter()
      const take = (piece: string) => {
        if (isOver) return
        if (piece === 'ReachMaxLen') return end('full', '已达到最大对话长度')
        if (piece === 'ReachMaxOutput') return end('failed', '回答达到了长度上限，没有写完')
        if (piece === 'otherError') return end('failed', '服务器无响应，请稍候再试')
        if (!lastPiece) {
          heard()
          watchPause()
        }
        lastPiece = performance.now()
        if (!piece) return
        hasBegun = true
        const words = withoutThoughts(piece)
        if (!words) return
        if (!waiting && question.pause) setTimeout(show, question.pause)
        else if (!waiting) services.nextFrame(show)
        waiting += words
      }

      ordersInUse.add(orderId)
      question.signal?.addEventListener('abort', stop)
      if (question.signal?.aborted) return stop()
      services
        .stream(
          isStreamName(model) ? model : 'createChatCompletionStreamed_doubao_seed_nothinking',
          { messages, orderId, ...(isAgain && { heard: 0 }) },
          { signal: line.signal },
        )
        .then(
          (response) =>
            response
              .pipe(({ message }) => take(message ?? ''))
              .done(() => (text || waiting ? end('done') : end('failed', BUSY)))
              .failed(() => end('failed', CUT, new Error(CUT))),
          (error: Error) => end('failed', error.message, error),
        )
    })
  }

  /**
   * Asks the AI: checks the points, says the price, orders, and hands on the answer as it comes. Never
   * rejects. A failed answer keeps what arrived; when nothing did, the next question uses its order.
   */
  async function ask(question: Question): Promise<PaidAnswer> {
    const unasked: PaidAnswer = { ending: 'unasked', text: '' }
    const messages = asMessages(question.messages)
    if (!messages.at(-1)?.content.trim()) {
      services.tell('没有可以提问的内容')
      return unasked
    }
    const isPriceShown = question.isPriceShown ?? false
    const earlier = openOrder()
    const orderId = await payForAnswer(isPriceShown)
    if (!orderId || question.signal?.aborted) return unasked
    question.onOrdered?.()
    let answer = await receive(question, messages, orderId, orderId === earlier)
    if (answer.error instanceof RelayRefusal && orderId === earlier) {
      // Its answer was given after all, and only its way back was lost.
      kept.openOrder = 0
      const next = await payForAnswer(isPriceShown)
      if (next) answer = await receive(question, messages, next)
    }
    const { ending, text, message, error } = answer
    if (message) (question.onFail ?? services.tell)(message)
    return { ending, text, ...(error && { isBroken: true }) }
  }

  return { ask, checkPoints }
}
