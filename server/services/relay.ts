import { createHash } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { WebSocket } from 'ws'
import { demoAnswer, type DemoAnswer } from '../ai/demo/model.ts'
import { askProvider, configuredProvider, signs, type ChatMessage } from '../ai/provider.ts'
import { keepPace } from '../bounds/attempts.ts'
import { inTurn, SILENCE } from '../bounds/limits.ts'
import { addressOf } from '../bounds/origin.ts'
import type { Db, Server } from '../db.ts'
import { inWorker } from '../makers/demo/studio.ts'
import { Refusal } from '../operation.ts'
import { askAnswer, useAnswer } from '../shop/orders.ts'
import { fieldsOf } from './fields.ts'

/** Strangers may have pictures drawn for nothing, but not so many that paid works wait behind them. */
const FREE_PICTURES = { atOnce: 20, every: 10_000 }

/** Streams the pieces of an answer; one that throws breaks the connection. */
export type Model = (messages: ChatMessage[], signal: AbortSignal) => AsyncIterable<string>

/** Between two pieces of the demo model, so that its answers stream like real ones. */
const PAUSE = 8

async function* stream({ pieces, end }: DemoAnswer, signal: AbortSignal): AsyncGenerator<string> {
  for (const piece of pieces) {
    await wait(PAUSE, undefined, { signal })
    yield piece
  }
  if (end === 'silence') await wait(3_600_000, undefined, { signal })
  if (end === 'cut') throw new Error('the demo model was asked to cut the line')
}

const askDemo: Model = (messages, signal) => stream(demoAnswer(messages), signal)

/** The model that the settings name, else the demo model. */
export function configuredModel(): Model {
  const provider = configuredProvider()
  return provider ? (messages, signal) => askProvider(provider, messages, signal) : askDemo
}

interface ChatRequest {
  messages: ChatMessage[]
  uid: number
  orderId: number
  /** Letters of the answer that a phone has heard whose line broke, or whose page was loaded anew. */
  heard?: number
}

function readRequest(data: unknown): ChatRequest {
  const { messages, uid, orderId, heard } = (data ?? {}) as Record<string, unknown>
  if (!Array.isArray(messages) || !messages.length) throw new Refusal(400, '参数messages不能为空')
  const read = messages.map((message: { role?: unknown; content?: unknown } | null) => {
    if (typeof message?.content !== 'string') throw new Refusal(400, '消息格式不正确')
    const isKnown = message.role === 'assistant' || message.role === 'system'
    return { role: isKnown ? (message.role as string) : 'user', content: message.content }
  })
  const known = typeof heard === 'number' ? { heard } : {}
  return { messages: read, uid: Number(uid), orderId: Number(orderId), ...known }
}

function readFrame(frame: string): ChatRequest {
  let request: { data?: unknown } | null
  try {
    request = JSON.parse(frame) as { data?: unknown } | null
  } catch {
    throw new Refusal(400, '请求格式不正确')
  }
  return readRequest(request?.data)
}

/** The questions that orders are waiting with. */
const underWay = new Map<number, AbortController>()

/**
 * Asks what an order has paid for. It has one question at a time: who asks again has lost the first line. The
 * first piece of an answer uses up the order, so an answer that never begins costs nothing, even when this
 * server dies over it.
 */
function paidAnswer(
  db: Db,
  { messages, uid, orderId }: ChatRequest,
  model: Model,
  line: AbortSignal,
): AsyncGenerator<string> {
  askAnswer(db, uid, orderId)
  const own = new AbortController()
  underWay.get(orderId)?.abort(new Refusal(20013, '已经重新提问'))
  underWay.set(orderId, own)
  const signal = AbortSignal.any([line, own.signal])
  async function* pieces() {
    let hasBegun = false
    try {
      for await (const piece of model(messages, signal)) {
        signal.throwIfAborted()
        if (!hasBegun && piece && !signs.has(piece)) {
          hasBegun = true
          useAnswer(db, uid, orderId)
        }
        yield piece
      }
      signal.throwIfAborted()
    } finally {
      if (underWay.get(orderId) === own) underWay.delete(orderId)
    }
  }
  return pieces()
}

/** An answer goes on while its phone sleeps, and waits for it. */
interface Talk {
  orderId: number
  /** Whose it is, and what was asked. */
  question: string
  text: string
  /** The last sign of how it goes. */
  sign: string
  isOver: boolean
  lines: Set<WebSocket>
  stop: AbortController
  /** Runs while it has no line. */
  end?: NodeJS.Timeout
}
const talks = new Map<number, Talk>()
/** After so long without a line nobody comes back for it. */
const KEPT = 600_000
/** A phone hears on one line, beside some that broke without an end. Each more would cost as much as an answer. */
const MOST_LINES = 5
/** How a line closes that its phone has ended by itself. */
const ENDED = 1005

/** Short, however long the question: it is kept for whoever comes back. */
const questionOf = ({ uid, messages }: ChatRequest) =>
  createHash('sha256')
    .update(JSON.stringify([uid, messages]))
    .digest('hex')

function forget(talk: Talk) {
  talk.stop.abort()
  if (talks.get(talk.orderId) === talk) talks.delete(talk.orderId)
}

const send = (socket: WebSocket, command: string, data?: object) =>
  socket.send(JSON.stringify({ command, data }))

function finish(socket: WebSocket) {
  send(socket, 'done', {})
  const idle = setTimeout(() => socket.terminate(), SILENCE)
  socket.once('close', () => clearTimeout(idle))
}

/** Tells a line what it hasn't heard yet of an answer, and then all that comes. */
function join(talk: Talk, socket: WebSocket, heard = 0) {
  clearTimeout(talk.end)
  const [oldest] = talk.lines
  if (oldest && talk.lines.size >= MOST_LINES) {
    talk.lines.delete(oldest)
    oldest.terminate()
  }
  talk.lines.add(socket)
  socket.once('close', (code) => {
    talk.lines.delete(socket)
    if (talk.lines.size) return
    if (code === ENDED) forget(talk)
    else talk.end = setTimeout(forget, KEPT, talk).unref()
  })
  send(socket, 'received', { isKept: true })
  for (const message of [talk.text.slice(heard), talk.sign])
    if (message) send(socket, 'sending', { message })
  if (talk.isOver) finish(socket)
}

async function tellAnswer(talk: Talk, pieces: AsyncIterable<string>) {
  try {
    for await (const message of pieces) {
      if (signs.has(message)) talk.sign = message
      else talk.text += message
      for (const line of talk.lines) send(line, 'sending', { message })
    }
    talk.isOver = true
    talk.lines.forEach(finish)
  } catch (error) {
    if (talks.get(talk.orderId) === talk) talks.delete(talk.orderId)
    for (const line of talk.lines) line.terminate()
    const isLeft = (error as Error).name === 'AbortError' || error instanceof Refusal
    if (!isLeft) console.error(`AI relay: ${(error as Error).message}`)
  }
}

/**
 * One answer over a web socket: the request comes in one frame; "received", pieces as "sending" and
 * "done" go back, or "error" with the reason. Phones cut the lines of an app that isn't in front: who asks
 * the same again for the same order, and says how much was `heard`, gets the rest.
 */
export function answerSocket({ db }: Server, socket: WebSocket, model = configuredModel()): void {
  function answer(frame: string) {
    const request = readFrame(frame)
    const { orderId, heard } = request
    const question = questionOf(request)
    const known = talks.get(orderId)
    if (heard !== undefined && known?.question === question) return join(known, socket, heard)
    const stop = new AbortController()
    const pieces = paidAnswer(db, request, model, stop.signal)
    const talk: Talk = {
      orderId,
      question,
      text: '',
      sign: '',
      isOver: false,
      lines: new Set(),
      stop,
    }
    talks.set(orderId, talk)
    join(talk, socket)
    void tellAnswer(talk, pieces)
  }

  const idle = setTimeout(() => socket.terminate(), SILENCE)
  socket.on('close', () => clearTimeout(idle))
  // An error is followed by "close"; without a listener it would end the server.
  socket.on('error', () => {})
  socket.once('message', (frame) => {
    clearTimeout(idle)
    try {
      answer(String(frame))
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(`AI relay: ${(error as Error).message}`)
      const message = error instanceof Refusal ? error.message : '服务器无响应，请稍候再试'
      send(socket, 'error', { message })
      socket.close()
    }
  })
}

async function wholeAnswer(c: Context, { db }: Server, messages: unknown): Promise<string> {
  const body = await fieldsOf(c)
  const request = readRequest({ ...body, messages: messages ?? body.messages })
  const { signal } = c.req.raw
  // The demo model costs nothing; a real one answers only what was paid for.
  const answer = configuredProvider()
    ? paidAnswer(db, request, configuredModel(), signal)
    : stream(await inTurn(addressOf(c), () => demoAnswer(request.messages)), signal)
  let text = ''
  for await (const piece of answer) {
    if (signs.has(piece)) throw new Refusal(503, '服务器无响应，请稍候再试')
    text += piece
  }
  return text
}

/** The relay's plain requests, answered in the form of the common protocol. */
export function mountRelay(app: Hono, server: Server): void {
  const failed = (c: Context, message: string) => c.json({ error: { message } }, 400)
  const tooBig = bodyLimit({ maxSize: 1024 * 1024, onError: (c) => failed(c, '内容过大') })
  const models = () => [{ id: configuredProvider()?.model ?? 'moravel-demo', object: 'model' }]

  app.get('/models', (c) => c.json({ object: 'list', data: models() }))
  app.get('/models/:name', (c) => {
    const model = models().find(({ id }) => id === c.req.param('name'))
    return model ? c.json(model) : failed(c, '没有这个模型')
  })
  app.post('/completions', tooBig, async (c) => {
    const { prompt } = await fieldsOf(c)
    const text = await wholeAnswer(c, server, [{ role: 'user', content: prompt }])
    return c.json({ object: 'text_completion', choices: [{ index: 0, text }] })
  })
  app.post('/chat/completions', tooBig, async (c) => {
    const message = { role: 'assistant', content: await wholeAnswer(c, server, undefined) }
    return c.json({ object: 'chat.completion', choices: [{ index: 0, message }] })
  })
  app.post('/images/generations', tooBig, async (c) => {
    const { prompt, size } = await fieldsOf(c)
    if (typeof prompt !== 'string' || !prompt) return failed(c, '参数prompt不能为空')
    keepPace(server.db, `drawing:${addressOf(c)}`, FREE_PICTURES)
    const sides = /^(\d+)x(\d+)$/.exec(String(size))?.slice(1) ?? [256, 256]
    const [width, height] = sides.map((side) => Math.min(Math.max(Number(side), 64), 1024))
    const picture = await inWorker('drawPng', { text: prompt, width: width!, height: height! })
    return c.json({ data: [{ b64_json: Buffer.from(picture).toString('base64') }] })
  })
}
