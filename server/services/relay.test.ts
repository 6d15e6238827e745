/*
 * Plays the phone against the relay: frames go over real web sockets to a server on the loopback
 * address, and the plain routes are asked through the app. Most of it buys an order, asks with it,
 * and reads the outcome from the frames or the score that is left. Questions such as KeepSilent or
 * CutLine make the demo model misbehave; a service started by `provide` takes its place. Server
 * and person are new for each test, but the relay's maps of talks and questions belong to its
 * module and outlive them.
 */
import { EventEmitter } from 'node:events'
import { createServer, type Server as HttpServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { writeAnswer } from '../ai/demo/model.ts'
import { attachSockets } from '../bounds/sockets.ts'
import { loadGoods } from '../shop/goods.ts'
import { balances, grantScore } from '../shop/money.ts'
import { AI_ANSWER } from '../shop/orders.ts'
import { testServer } from '../testing.ts'
import { answerSocket, type Model } from './relay.ts'

interface Frame {
  command: string
  data?: { message?: string }
}

const open: HttpServer[] = []
async function listen(http: HttpServer): Promise<number> {
  open.push(http)
  await new Promise<void>((done) => {
    http.listen(0, '127.0.0.1', done)
  })
  return (http.address() as AddressInfo).port
}

let server: ReturnType<typeof testServer>
let person: { uid: number; token: string }
let port: number

beforeEach(async () => {
  server = testServer()
  loadGoods(server.db, [{ id: AI_ANSWER, title: 'AI回答一次', price: '0.00', score: 1 }])
  person = server.person()
  // Five points at one point an answer: a test that pays for one order ends with 4.
  grantScore(server.db, person.uid, 5, '测试')
  const http = createServer()
  attachSockets(http, server)
  port = await listen(http)
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  for (const http of open.splice(0)) {
    http.closeAllConnections()
    http.close()
  }
})

async function order(): Promise<number> {
  const goodsJsonStr = JSON.stringify([{ goodsId: AI_ANSWER, number: 1 }])
  const fields = { token: person.token, goodsJsonStr, autoDeliver: true }
  return (await server.call<{ id: number }>('/kestweb/order/create', fields)).data.id
}

/** Sends one frame and collects what comes back until the line closes or the answer is done. */
function ask(frame: unknown): Promise<{ frames: Frame[]; isDone: boolean }> {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/relay`)
  const frames: Frame[] = []
  return new Promise((resolve) => {
    socket.on('open', () => socket.send(typeof frame === 'string' ? frame : JSON.stringify(frame)))
    socket.on('message', (data) => {
      frames.push(JSON.parse(String(data)) as Frame)
      // Closing without a code reaches the relay as 1005, its ENDED, so the finished talk is
      // forgotten at once and not kept for ten minutes.
      if (frames.at(-1)!.command === 'done') socket.close()
    })
    socket.on('close', () => resolve({ frames, isDone: frames.at(-1)?.command === 'done' }))
  })
}

/**
 * The relay reads nothing but messages, uid, orderId and `heard` from `data`; the other fields are
 * passed over.
 */
const request = (content: string, orderId: number, uid = person.uid) => ({
  endpoint: '/chat/completions5',
  data: { stream: true, model: 'x', messages: [{ role: 'user', content }], uid, orderId },
  options: {},
})
/** A piece as a chat-completions service streams it. */
const delta = (content: string) => `data: {"choices":[{"delta":{"content":"${content}"}}]}\n\n`
/**
 * Failure words such as otherError come as "sending" too and are part of this text; the reason in
 * an "error" frame is not.
 */
const textOf = (frames: Frame[]) =>
  frames
    .filter(({ command }) => command === 'sending')
    .map(({ data }) => data!.message)
    .join('')

test('an answer streams in pieces and uses up its order', async () => {
  const orderId = await order()
  const { frames, isDone } = await ask(request('怎么早起？', orderId))
  expect(frames[0]!.command).toBe('received')
  expect(isDone).toBe(true)
  expect(frames.length).toBeGreaterThan(10)
  expect(textOf(frames)).toBe(writeAnswer('怎么早起？'))
  const again = await ask(request('再来一次', orderId))
  expect(again.frames).toEqual([
    { command: 'error', data: { message: '订单无效或已使用，请重新发起' } },
  ])
  expect(balances(server.db, person.uid).score).toBe(4)
})

test('an answer goes on without its phone, which then hears the rest', async () => {
  const asked = request('怎么早起？', await order())
  const socket = new WebSocket(`ws://127.0.0.1:${port}/relay`)
  socket.on('open', () => socket.send(JSON.stringify(asked)))
  let heard = ''
  await new Promise<void>((done) => {
    socket.on('message', (data) => {
      heard += (JSON.parse(String(data)) as Frame).data?.message ?? ''
      // Ends the line without a closing handshake: the relay sees 1006, not 1005, and lets the
      // answer run on for a phone that may return.
      if (heard.length > 10) socket.terminate()
    })
    socket.on('close', () => done())
  })
  const takeUp = (known: number, more = {}) =>
    ask({ ...asked, data: { ...asked.data, ...more, heard: known } })
  // The uid is part of the hashed question, so the same words from somebody else don't match the
  // kept talk. They count as a new question, which is refused before it can disturb the answer
  // under way.
  const stranger = await takeUp(0, { uid: server.person().uid })
  expect(stranger.frames[0]!.command).toBe('error')
  const { frames, isDone } = await takeUp(heard.length)
  expect(isDone).toBe(true)
  expect(heard + textOf(frames)).toBe(writeAnswer('怎么早起？'))
  expect(balances(server.db, person.uid).score).toBe(4)
})

describe('an answer whose phone is gone', () => {
  /** Asks on a line that breaks at once; gives what came first. */
  async function askAndBreak(frame: object, model: Model) {
    const send = vi.fn<(text: string) => void>()
    const line = Object.assign(new EventEmitter(), { send, close() {}, terminate() {} })
    answerSocket(server, line as unknown as WebSocket, model)
    line.emit('message', JSON.stringify(frame))
    // Gives the model's promises time to run, so that the answer is there before the line breaks.
    // It works under the fake timers below because they leave setImmediate alone.
    await new Promise(setImmediate)
    line.emit('close', 1006)
    return (JSON.parse(send.mock.calls[0]![0]) as Frame).command
  }

  test('waits as long again each time the phone was back', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    try {
      const asked = request('你好', await order())
      const takeUp = { ...asked, data: { ...asked.data, heard: 0 } }
      const model: Model = async function* () {
        yield '早'
      }
      // Each wait of 9 minutes is shorter than the 10 that a talk is kept, but together they are
      // 27: the talk lasts only because `join` stops the running timer. The last 9 and one more
      // minute make 10, the talk is forgotten, and the used order refuses the question.
      for (const frame of [asked, takeUp, takeUp]) {
        expect(await askAndBreak(frame, model)).toBe('received')
        vi.advanceTimersByTime(9 * 60_000)
      }
      vi.advanceTimersByTime(60_000)
      expect(await askAndBreak(takeUp, model)).toBe('error')
    } finally {
      vi.useRealTimers()
    }
  })

  test('holds no memory for a long question', async () => {
    setFlagsFromString('--expose-gc')
    // The flag adds gc only to contexts made after it was set, hence the new one.
    const collect = runInNewContext('gc') as () => void
    // The piece has to be one of the relay's signs: other text would use up the order, and its
    // second question would get "error".
    const model: Model = async function* () {
      yield 'ReachMaxLen'
    }
    const held = () => {
      collect()
      return process.memoryUsage().heapUsed
    }
    const orders = [await order(), await order(), await order()]
    const before = held()
    // Thirty questions of a million letters. A broken line leaves a timer that holds its talk,
    // even after a newer question took its place in the map, so keeping the words would cost about
    // 30 MB. Their hashes stay far below the limit of 10.
    for (const orderId of orders) {
      for (let count = 0; count < 10; count++) {
        const question = `${count}${'a'.repeat(1_000_000)}`
        expect(await askAndBreak(request(question, orderId), model)).toBe('received')
      }
    }
    expect(held() - before).toBeLessThan(10_000_000)
  })
})

test('foreign orders and nonsense are refused with a reason', async () => {
  const orderId = await order()
  const stranger = server.person().uid
  const wrong = ['nonsense', 'null', { data: {} }, request('你好', orderId, stranger)]
  for (const frame of wrong) {
    const { frames } = await ask(frame)
    expect(frames).toEqual([{ command: 'error', data: { message: expect.any(String) } }])
  }
  expect((await ask(request('你好', orderId))).isDone).toBe(true)
})

test('a line cut halfway leaves what arrived; an answer that never began can be asked for again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const cut = await ask(request('CutLine', await order()))
  expect(cut.isDone).toBe(false)
  expect(textOf(cut.frames).length).toBeGreaterThan(10)
  const orderId = await order()
  // A sign isn't the start of an answer, so the order stays unused and serves the next question.
  expect(textOf((await ask(request('otherError', orderId))).frames)).toBe('otherError')
  expect((await ask(request('你好', orderId))).isDone).toBe(true)
})

test('asking again on a new line ends the first try; one order gets one answer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const orderId = await order()
  const lost = ask(request('KeepSilent', orderId))
  // The two lines race. Should the silent question arrive second, it ends this one, and waitFor
  // asks again.
  await vi.waitFor(async () => expect((await ask(request('你好', orderId))).isDone).toBe(true))
  expect(textOf((await lost).frames)).toBe('')
  expect((await ask(request('你好', orderId))).frames[0]!.command).toBe('error')
})

test('an order asks the model one question at a time, and a few in all', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const orderId = await order()
  const ends: string[] = []
  for (let count = 0; count < 50; count++) {
    void ask(request('KeepSilent', orderId)).then(({ frames }) => ends.push(frames.at(-1)!.command))
  }
  // The last question stays open, so 49 of 50 lines end. Nine had been let in and were cut off by
  // the next question; with the open one that makes ten, and the other 40 were turned away.
  await vi.waitFor(() => expect(ends).toHaveLength(49))
  expect(ends.filter((end) => end === 'received')).toHaveLength(9)
})

test('one answer is told on a few lines, and not to a crowd', async () => {
  const asked = request('KeepSilent', await order())
  const frame = { ...asked, data: { ...asked.data, heard: 0 } }
  let ended = 0
  for (let count = 0; count < 20; count++) void ask(frame).then(() => (ended += 1))
  // `heard` makes the later lines join the first one's talk. From the sixth on, each pushes out
  // the oldest, MOST_LINES being 5: 20 - 5 = 15 end.
  await vi.waitFor(() => expect(ended).toBe(15))
})

describe('a configured service', () => {
  const seen: { key?: string; body: { model?: string; stream?: boolean } }[] = []
  // Gives the same status and text to every call, whatever its path. It has to come before `ask`,
  // or the demo model answers.
  async function provide(status: number, answer: string) {
    const service = createServer((call, reply) => {
      let body = ''
      call.on('data', (part) => (body += part))
      call.on('end', () => {
        seen.push({ key: call.headers.authorization, body: JSON.parse(body) as object })
        reply.writeHead(status).end(answer)
      })
    })
    vi.stubEnv('AI_BASE_URL', `http://127.0.0.1:${await listen(service)}/v1/`)
    vi.stubEnv('AI_API_KEY', 'secret')
    vi.stubEnv('AI_MODEL', 'big-model')
  }
  test('answers through the same frames', async () => {
    await provide(200, `: hello\n\n${delta('早')}${delta('起')}data: [DONE]\n\n`)
    const { frames, isDone } = await ask(request('怎么早起？', await order()))
    expect([isDone, textOf(frames)]).toEqual([true, '早起'])
    expect(seen.at(-1)).toMatchObject({ key: 'Bearer secret', body: { model: 'big-model' } })
  })

  // Status, reply, and the text the phone gets. A stream that stops without [DONE] counts as
  // failed but keeps what came before, and "too long" in a plain error isn't taken for a question
  // that is too long.
  test.each([
    [500, 'oops', 'otherError'],
    [200, delta('早'), '早otherError'],
    [400, '{"error":{"code":"context_length_exceeded"}}', 'ReachMaxLen'],
    [504, 'upstream took too long to respond', 'otherError'],
    [
      200,
      `${delta('早')}data: {"choices":[{"delta":{},"finish_reason":"length"}]}\n\n`,
      '早ReachMaxOutput',
    ],
  ])('that says %s fails in words the app knows', async (status, answer, piece) => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {})
    await provide(status, answer)
    expect(textOf((await ask(request('你好', await order()))).frames)).toBe(piece)
    expect(JSON.stringify(log.mock.calls)).not.toMatch(/secret|你好/)
  })

  test('is not heard to the end when it refuses without one', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    await provide(400, `${'a'.repeat(200_000)} context_length_exceeded`)
    expect(textOf((await ask(request('你好', await order()))).frames)).toBe('otherError')
  })

  test('gives a sign of life whenever the service does', async () => {
    await provide(200, `: keep-alive\n\n: keep-alive\n\n${delta('早')}data: [DONE]\n\n`)
    const { frames } = await ask(request('你好', await order()))
    // `?? []` drops frames without a message but keeps the empty ones, which are the sign of life.
    // An empty piece doesn't use up the order.
    const pieces = frames.flatMap(({ data }) => data?.message ?? [])
    expect(pieces).toEqual(['', '', '早'])
  })

  test('says what it likes: its words are no sign of a failure', async () => {
    await provide(200, `${delta('早')}${delta('otherError')}data: [DONE]\n\n`)
    const { frames } = await ask(request('你好', await order()))
    expect(textOf(frames)).toBe('早otherError')
    // As a frame of its own the word would read as a failure, so it has to come cut differently
    // while the joined text stays the same.
    expect(frames.map(({ data }) => data?.message)).not.toContain('otherError')
  })

  test('is not given away to plain requests without an order', async () => {
    await provide(200, `${delta('早')}data: [DONE]\n\n`)
    const chat = async (more: object) => {
      const body = JSON.stringify({ messages: [{ role: 'user', content: '你好' }], ...more })
      const answer = await server.app.request('/chat/completions', { method: 'POST', body })
      return JSON.stringify(await answer.json())
    }
    // With a configured service the plain route goes through `paidAnswer` too; the demo model
    // would answer this without an order.
    expect(await chat({})).toContain('订单无效')
    expect(await chat({ uid: person.uid, orderId: await order() })).toContain('早')
  })
})

test('a drawn picture is a PNG of the size asked for', async () => {
  const body = JSON.stringify({ prompt: '山间清晨', size: '128x64' })
  const answer = await server.app.request('/images/generations', { method: 'POST', body })
  const { data } = (await answer.json()) as { data: { b64_json: string }[] }
  const picture = Buffer.from(data[0]!.b64_json, 'base64')
  expect(picture.toString('latin1', 1, 4)).toBe('PNG')
  // A PNG has its width and height as big-endian numbers at bytes 16 and 20. Both sides asked for
  // lie within 64 to 1024, so they come back unchanged.
  expect([picture.readUInt32BE(16), picture.readUInt32BE(20)]).toEqual([128, 64])
  const more = Array.from({ length: 25 }, async () => {
    const one = await server.app.request('/images/generations', { method: 'POST', body })
    return ((await one.json()) as { code?: number }).code
  })
  // With the first picture that makes 26 requests, against the 20 that FREE_PICTURES lets through
  // at once.
  expect((await Promise.all(more)).filter((code) => code === 429)).toHaveLength(6)
})
