import { afterEach, expect, it, vi } from 'vitest'
import { answerStream } from './answerStream'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const encoder = new TextEncoder()
const event = (answer: string) => `data: ${JSON.stringify({ event: 'message', answer })}\n\n`

/** An answer of the service; without an end its line stays open and silent. */
function streamed(text: string, signal: AbortSignal, hasEnd: boolean) {
  const body = new ReadableStream({
    start(controller) {
      controller.enqueue(encoder.encode(text))
      if (hasEnd) controller.close()
      else signal.addEventListener('abort', () => controller.error(signal.reason))
    },
  })
  return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
}

it('takes up an answer whose line has died without a word', async () => {
  vi.useFakeTimers()
  const lines = [event('早睡'), `${event('早睡，早起')}data: [DONE]\n\n`]
  const fetched = vi.fn((_: string, { signal }: { signal: AbortSignal }) => {
    const isLast = fetched.mock.calls.length === 2
    return Promise.resolve(streamed(lines[fetched.mock.calls.length - 1]!, signal, isLast))
  })
  vi.stubGlobal('fetch', fetched)

  const grow = vi.fn()
  const answer = answerStream({ turn: 't1', service: 'dify', key: 'chat', text: '怎么早起' }, grow)
  await vi.advanceTimersByTimeAsync(61_000)
  expect(await answer).toMatchObject({ text: '早睡，早起', ending: 'done' })
  expect(grow.mock.calls).toEqual([['早睡'], ['早睡，早起']])
})
