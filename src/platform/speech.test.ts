/*
 * Tests how texts are cut into passages and when `createSpeech` calls back, with a stubbed speech
 * synthesis whose voice ends or fails on demand.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createSpeech, passagesOf } from './speech'

afterEach(() => vi.unstubAllGlobals())

it('cuts long texts where the voice may rest, and loses nothing', () => {
  const text = `${'春天来了，花开了。'.repeat(40)}${'长'.repeat(450)}\n\n完`
  const passages = passagesOf(text)
  expect(passages.join('')).toBe(text)
  // The run of 450 equal characters offers no place to rest, yet it must be cut as well.
  expect(Math.max(...passages.map(({ length }) => length))).toBeLessThanOrEqual(200)
  expect(passages[0]).toMatch(/[，。]$/)
})

/** A browser whose voice ends or fails when the test says so. */
function browser() {
  const spoken: string[] = []
  let current: EventTarget | undefined
  vi.stubGlobal(
    'SpeechSynthesisUtterance',
    class extends EventTarget {
      constructor(readonly text: string) {
        super()
      }
    },
  )
  vi.stubGlobal('speechSynthesis', {
    speak(utterance: EventTarget & { text: string }) {
      if (utterance.text) spoken.push(utterance.text)
      current = utterance
    },
    // Cancelling fires `end` too, so the end that follows a stop must not pass for a finished
    // text.
    cancel: () => current?.dispatchEvent(new Event('end')),
    resume() {},
  })
  const report = (type: string, error?: string) =>
    current!.dispatchEvent(Object.assign(new Event(type), { error }))
  return { spoken, report }
}

it('tells the end after the last passage, and nothing after a stop', () => {
  const { spoken, report } = browser()
  const speech = createSpeech('android')
  const done = vi.fn()
  // 500 characters at no more than 200 each need three passages, so the first two ends must not
  // reach `done`.
  speech.speak('春，'.repeat(250), done)
  report('end')
  report('end')
  expect(done).not.toHaveBeenCalled()
  report('end')
  expect(spoken).toHaveLength(3)
  expect(done).toHaveBeenCalledExactlyOnceWith()

  speech.speak('夏', done)
  speech.stop()
  expect(done).toHaveBeenCalledTimes(1)

  speech.speak('秋', done)
  // A failure comes through the same callback, as an Error whose message is the browser's error
  // code.
  report('error', 'not-allowed')
  expect(done).toHaveBeenLastCalledWith(new Error('not-allowed'))
})
