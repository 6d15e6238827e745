/*
 * Drives the relay client against a fake socket and a fake clock, so that waits of minutes pass at
 * once and the test plays the relay by hand. `open` carries a call up to its sent request and
 * hands back the socket. The test then speaks frames on it or closes it, and looks at the promise,
 * the callbacks or the next socket.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { helper, RelayRefusal } from './relay'

/** A socket whose other end is the test. */
class FakeSocket extends EventTarget {
  static opened: FakeSocket[] = []
  sent: string[] = []
  isClosed = false
  constructor(readonly url: string) {
    super()
    FakeSocket.opened.push(this)
  }
  send(text: string) {
    this.sent.push(text)
  }
  /**
   * Fires 'close' at once, where a browser does so later, so the client's handler runs inside its
   * own call of `close`.
   */
  close() {
    if (this.isClosed) return
    this.isClosed = true
    this.dispatchEvent(new Event('close'))
  }
  say(command: string, data?: object) {
    this.dispatchEvent(new MessageEvent('message', { data: JSON.stringify({ command, data }) }))
  }
}

const messages = [{ role: 'user' as const, content: '问' }]

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  FakeSocket.opened = []
})

/**
 * The first advance lets the call, or a reconnect whose pause is 0, make its socket; the second
 * runs the timer on which the client sends after 'open'. The outcome goes back inside an object,
 * because returned bare it would be awaited before the test has given an answer.
 */
async function open(call: Promise<unknown>) {
  const outcome = call.catch((error: Error) => error)
  await vi.advanceTimersByTimeAsync(0)
  const socket = FakeSocket.opened.at(-1)!
  socket.dispatchEvent(new Event('open'))
  await vi.advanceTimersByTimeAsync(0)
  return { socket, outcome }
}

test('each way to stream asks for its own model, unless the caller names one', async () => {
  const cases = [
    ['createChatCompletionStreamed', '/chat/completions2', 'deepseek-v3.2'],
    ['createChatCompletionStreamed1', '/chat/completions1', 'gpt-4o-mini'],
    [
      'createChatCompletionStreamed_doubao_seed_nothinking',
      '/chat/completions5',
      'doubao-seed-1-6-250615',
    ],
  ] as const
  for (const [name, endpoint, model] of cases) {
    const { socket } = await open(helper[name]({ messages }))
    const frame = JSON.parse(socket.sent[0]!) as { endpoint: string; data: object; options: object }
    expect(frame).toMatchObject({ endpoint, data: { model, stream: true, messages } })
    // Key and account are undefined here, and JSON leaves such fields out.
    expect(Object.keys(frame.options)).toEqual(['baseUri'])
  }
  const { socket } = await open(helper.createChatCompletionStreamed({ messages, model: 'own' }))
  expect(JSON.parse(socket.sent[0]!)).toMatchObject({ data: { model: 'own' } })
})

test('pieces and the end reach their callbacks; a line that breaks says so once', async () => {
  const { socket, outcome } = await open(helper.chatStreamed('问'))
  socket.say('received')
  const response = (await outcome) as Awaited<ReturnType<typeof helper.chatStreamed>>
  const heard: unknown[] = []
  response
    .pipe(({ message }) => heard.push(message))
    .done(() => heard.push('done'))
    .failed((reason) => heard.push(reason))
  // Text that can't be parsed reads as an empty frame, which has no command and changes nothing.
  socket.dispatchEvent(new MessageEvent('message', { data: 'no JSON' }))
  socket.say('sending', { message: '答' })
  socket.close()
  socket.close()
  expect(heard).toEqual(['答', '链接已断开'])
})

test('a relay that keeps its answers is asked for the rest when the line breaks', async () => {
  const { socket, outcome } = await open(helper.chatStreamed('问'))
  socket.say('received', { isKept: true })
  const response = (await outcome) as Awaited<ReturnType<typeof helper.chatStreamed>>
  const heard: unknown[] = []
  response.pipe(({ message }) => heard.push(message)).failed((reason) => heard.push(reason))
  socket.say('sending', { message: '先写' })
  socket.close()
  const { socket: next } = await open(Promise.resolve())
  // '先写' has two letters, so the relay is asked to go on after 2.
  expect(JSON.parse(next.sent[0]!)).toMatchObject({ data: { messages, heard: 2 } })
  next.say('received', { isKept: true })
  next.say('sending', { message: '下' })
  expect(heard).toEqual(['先写', '下'])
  // One that a phone took into another network says nothing more, and never ends.
  await vi.advanceTimersByTimeAsync(16_000)
  // Silence runs out at 15,000 ms. Closing the fake then reports the line lost twice, by its event
  // and by the client's own call, so the second pause of 1,000 ms applies and the third socket
  // appears at exactly 16,000.
  expect(FakeSocket.opened).toHaveLength(3)
  // The answer was already accepted as kept, so the callback hears of a broken line instead of
  // these words.
  FakeSocket.opened.at(-1)!.say('error', { message: '订单无效或已使用' })
  expect(heard.at(-1)).toBe('链接已断开')
})

test('a call fails with the reason that ended it', async () => {
  await expect(helper.createChatCompletionStreamed({} as never)).rejects.toThrow(
    '参数messages不能为空',
  )
  const refused = await open(helper.chatStreamed('问'))
  refused.socket.say('error', { message: '订单无效' })
  expect(await refused.outcome).toEqual(new RelayRefusal('订单无效'))
  expect(refused.socket.isClosed).toBe(true)

  // Both wait under the same limit of 300,000 ms for a first frame; 'received' lifts it for the
  // second.
  const silent = await open(helper.chatStreamed('问'))
  const other = await open(helper.chatStreamed('问'))
  other.socket.say('received')
  await vi.advanceTimersByTimeAsync(300_000)
  expect(await silent.outcome).toEqual(new Error('链接已断开'))
  expect(other.socket.isClosed).toBe(false)

  const page = new AbortController()
  const left = await open(helper.chatStreamed('问', {}, { signal: page.signal }))
  page.abort()
  expect(left.socket.isClosed).toBe(true)
})
