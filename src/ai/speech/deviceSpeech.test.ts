/*
 * Checks hearing through a recogniser that the test speaks for, on a fake clock. `standIn` makes a
 * fresh class per test, notes the started instances in `engines` and lets `say` send results to
 * the newest. The tests look at the texts told on the way, the number of engines begun and how a
 * hearing ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hearOnDevice, type RecogniserKind } from './deviceSpeech'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A recogniser that hears what the test says. */
function standIn() {
  const engines: (EventTarget & { isStopped: boolean })[] = []
  class Recogniser extends EventTarget {
    isStopped = false
    start() {
      engines.push(this)
      this.dispatchEvent(new Event('start'))
    }
    stop() {
      this.isStopped = true
      this.dispatchEvent(new Event('end'))
    }
  }
  // Takes the whole list of results so far, not just what is new; each result has one alternative.
  const say = (...texts: string[]) => {
    const results = texts.map((transcript) => [{ transcript }])
    engines.at(-1)!.dispatchEvent(Object.assign(new Event('result'), { results }))
  }
  return { kind: Recogniser as unknown as RecogniserKind, engines, say }
}

test('speech is told twice a second, and a long one heard in pieces', async () => {
  const { kind, engines, say } = standIn()
  const told: string[] = []
  const deaf = vi.fn()
  const hearing = await hearOnDevice(kind, (text) => told.push(text), deaf)
  say('今天')
  say('今天', '下雨')
  vi.advanceTimersByTime(1000)
  // Two results came in, yet one text was told: the latest, with its parts joined.
  expect(told).toEqual(['今天下雨'])
  say('长'.repeat(151))
  // With 151 letters heard, a second recogniser has begun half a second later; the first one's
  // text stays in front of what follows.
  vi.advanceTimersByTime(500)
  expect(engines).toHaveLength(2)
  say('后来')
  expect(await hearing.stop()).toBe(`${'长'.repeat(151)}后来`)
  expect(told.at(-1)).toMatch(/长后来$/)
  expect(deaf).not.toHaveBeenCalled()
  vi.advanceTimersByTime(5000)
  expect(engines).toHaveLength(2)
})

test('a recogniser without a microphone says so, and is not begun again', async () => {
  const { kind, engines } = standIn()
  const start = kind.prototype as { start(): void }
  // Changes this test's class alone, and fires an error where 'start' would come.
  start.start = function begin(this: EventTarget) {
    engines.push(this as (typeof engines)[0])
    this.dispatchEvent(Object.assign(new Event('error'), { error: 'not-allowed' }))
  }
  await expect(
    hearOnDevice(
      kind,
      () => {},
      () => {},
    ),
  ).rejects.toThrow('not-allowed')
  expect(engines).toHaveLength(1)
})

test('a call that takes the microphone ends the hearing, with all that was said', async () => {
  const { kind, engines, say } = standIn()
  const told: string[] = []
  const deaf = vi.fn()
  await hearOnDevice(kind, (text) => told.push(text), deaf)
  say('喂')
  engines[0]!.dispatchEvent(Object.assign(new Event('error'), { error: 'audio-capture' }))
  // The clock hasn't moved, so the error itself brought out the text that was waiting.
  expect(told).toEqual(['喂'])
  expect(deaf).toHaveBeenCalledTimes(1)
})
