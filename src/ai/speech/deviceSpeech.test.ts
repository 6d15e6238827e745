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
  const say = (...texts: string[]) => {
    const results = texts.map((transcript) => [{ transcript }])
    engines.at(-1)!.dispatchEvent(Object.assign(new Event('result'), { results }))
  }
  return { kind: Recogniser as unknown as RecogniserKind, engines, say }
}

test('speech is told twice a second, and a long one heard in pieces', async () => {
  const { kind, engines, say } = standIn()
  const told: string[] = []
  const hearing = await hearOnDevice(kind, (text) => told.push(text))
  say('今天')
  say('今天', '下雨')
  vi.advanceTimersByTime(1000)
  expect(told).toEqual(['今天下雨'])
  say('长'.repeat(151))
  vi.advanceTimersByTime(500)
  expect(engines).toHaveLength(2)
  say('后来')
  expect(await hearing.stop()).toBe(`${'长'.repeat(151)}后来`)
  vi.advanceTimersByTime(5000)
  expect(engines).toHaveLength(2)
})

test('a recogniser without a microphone says so, and is not begun again', async () => {
  const { kind, engines } = standIn()
  const start = kind.prototype as { start(): void }
  start.start = function begin(this: EventTarget) {
    engines.push(this as (typeof engines)[0])
    this.dispatchEvent(Object.assign(new Event('error'), { error: 'not-allowed' }))
  }
  await expect(hearOnDevice(kind, () => {})).rejects.toThrow('not-allowed')
  expect(engines).toHaveLength(1)
})
