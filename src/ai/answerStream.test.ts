/*
 * Checks how `answerStream` and `stopAnswer` behave when the line to a service falls silent,
 * fails, breaks off or is stopped. The app's own back end is played by a stubbed `fetch` under
 * fake timers, because the silence limit alone lasts a minute. An outside service is a real HTTP
 * server on the loopback address, and `answerStream` is imported again to take it as its host. The
 * two need different tests, since a broken answer is asked for again only at the own back end.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, it, vi } from 'vitest'
import { answerStream, stopAnswer } from './answerStream'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  // `answerStream` fixes its hosts when it loads, so a later import must load it anew to see
  // another stubbed address.
  vi.resetModules()
})

const encoder = new TextEncoder()
const event = (answer: string) => `data: ${JSON.stringify({ event: 'message', answer })}\n\n`

const end = `data: ${JSON.stringify({ event: 'message_end', metadata: { usage: { total_tokens: 7 } } })}\n\n`

/** An answer of the service; without an end its line stays open and silent. */
function streamed(text: string, signal: AbortSignal, hasEnd: boolean) {
  const body = new ReadableStream({
    start(controller) {
      controller.enqueue(encoder.encode(text))
      // `fetch` is stubbed, so nothing else breaks the body on abort; without this the read would
      // hang and no second try would follow.
      if (hasEnd) controller.close()
      else signal.addEventListener('abort', () => controller.error(signal.reason))
    },
  })
  return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
}

it('takes up an answer whose line has died without a word', async () => {
  vi.useFakeTimers()
  const lines = [event('早睡'), event('<think>怎么说？</think>早睡，早起') + end]
  const fetched = vi.fn((_: string, { signal }: { signal: AbortSignal }) => {
    // The running call is already counted, so the first has length 1 and takes `lines[0]`.
    const isLast = fetched.mock.calls.length === 2
    return Promise.resolve(streamed(lines[fetched.mock.calls.length - 1]!, signal, isLast))
  })
  vi.stubGlobal('fetch', fetched)

  const grow = vi.fn()
  const answer = answerStream({ turn: 't1', service: 'dify', key: 'chat', text: '怎么早起' }, grow)
  // The silent line is aborted at 60,000 ms, the first pause adds 500, and the second try ends at
  // about 60,500.
  await vi.advanceTimersByTimeAsync(61_000)
  expect(await answer).toMatchObject({ text: '早睡，早起', ending: 'done' })
  // The second try starts from empty text, yet `grow` hears only the longer result, without the
  // thoughts.
  expect(grow.mock.calls).toEqual([['早睡'], ['早睡，早起']])
})

it.each([
  ['no line is left to say so', false, 0],
  ['the line is back before the question is asked again', true, 0],
  ['the line is back, but not for the answer', true, 2000],
])('stops where %s', async (_, isBack, time) => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (url: string) => {
    if (isBack && url.endsWith('/stop')) return Response.json({})
    await new Promise((done) => setTimeout(done, time))
    throw new TypeError('Failed to fetch')
  })
  const question = { turn: 't3', service: 'dify', key: 'chat', text: '怎么早起' } as const
  const answer = answerStream(question, () => {})
  // With `time` 0 the tries fail at 0, 500 and 2500 ms, so the stop falls into the 5000 ms pause.
  // With 2000 the second try runs from 2500 to 4500, and the stop meets it under way.
  await vi.advanceTimersByTimeAsync(3000)
  void stopAnswer(question)
  await vi.advanceTimersByTimeAsync(time + 100)
  expect(await answer).toMatchObject({ text: '', ending: 'failed' })
})

/** Another company's service: it says just what is agreed, and closes. */
async function outside(answer: (response: ServerResponse) => void) {
  const calls: { headers: IncomingMessage['headers']; body: string }[] = []
  const server = createServer((request, response) => {
    let body = ''
    request.on('data', (piece) => (body += piece))
    request.on('end', () => {
      calls.push({ headers: request.headers, body })
      response.writeHead(200, { 'Content-Type': 'text/event-stream' })
      answer(response)
    })
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const { port } = server.address() as AddressInfo
  // Must come before the import below, which reads the address.
  vi.stubEnv('VITE_WORKFLOW_BASE_URL', `http://127.0.0.1:${port}`)
  const stream = await import('./answerStream')
  // `stopAnswer` has to come from the same module instance as `answerStream`, as they share the
  // map of questions under way.
  return { ...stream, calls, close: () => server.close() }
}
const question = { turn: 't2', service: 'dify', key: 'app-key', text: '怎么早起' } as const

it('ends an answer of an outside service with its stream, and shows it no login', async () => {
  const service = await outside((response) => response.end(event('早睡') + event('，早起') + end))
  const answer = await service.answerStream(question, () => {})
  expect(answer).toMatchObject({ text: '早睡，早起', ending: 'done', tokens: 7 })
  const [{ headers, body }] = service.calls as [(typeof service.calls)[0]]
  expect(headers.authorization).toBe('Bearer app-key')
  expect(Object.keys(headers).filter((name) => name.startsWith('x-'))).toEqual([])
  expect(JSON.parse(body)).toMatchObject({ query: '怎么早起', response_mode: 'streaming' })
  service.close()
})

it.each([
  ['breaks off', (response: ServerResponse) => response.destroy()],
  ['closes before the end', (response: ServerResponse) => response.end()],
])('asks an outside service whose answer %s only once, and keeps the text', async (_, close) => {
  const service = await outside((response) => {
    response.write(event('早睡'))
    // The delay lets the first event arrive before the line goes.
    setTimeout(() => close(response), 20)
  })
  const answer = await service.answerStream(question, () => {})
  expect(answer).toMatchObject({ text: '早睡', ending: 'failed' })
  expect(service.calls).toHaveLength(1)
  service.close()
})

it('stops an outside answer by closing its line; the text so far is the answer', async () => {
  const service = await outside((response) => void response.write(event('早睡')))
  // `grow` runs once the text is stored, so stopping from inside it keeps the first piece.
  const answer = service.answerStream(question, () => void service.stopAnswer(question))
  expect(await answer).toMatchObject({ text: '早睡', ending: 'done' })
  service.close()
})
