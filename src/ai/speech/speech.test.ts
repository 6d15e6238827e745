/*
 * Tests the speech engine and the queue above it against a fake phone and a fake clock. The phone
 * notes in `log` what it is told and keeps the callback of the current text until `end` calls it,
 * with or without an error. The queue tests also collect `marks`, whose order shows when a text is
 * highlighted, ends and makes room for the next.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { SpeechPlugin } from '@/platform/speech'
import { TTSCore } from './ttsCore'
import { TTSQueue, type SpeechTask } from './ttsQueue'

/** A phone that speaks until the test says the text has ended. */
function phoneOf(platform = 'android') {
  const log: string[] = []
  let done: ((error?: Error) => void) | undefined
  const plugin: SpeechPlugin = {
    voices: () => ['小雨'],
    setRate: (rate) => log.push(`rate ${rate.toFixed(2)}`),
    speak(text, ended) {
      log.push(text)
      done = ended
    },
    stop: () => (done = undefined),
    close: () => (done = undefined),
    isSpeaking: () => done !== undefined,
    pause: () => log.push('pause'),
    resume: () => log.push('resume'),
  }
  // Each opening gives a new object, but all of them share `log` and `done`.
  const create = vi.fn(() => ({ ...plugin }))
  const wait = (time: number) => new Promise<void>((ready) => setTimeout(ready, time))
  const core = new TTSCore(platform, { create, wait })
  async function end(error?: Error) {
    // Forgotten before it is called, because the callback may start the next text, whose own
    // `done` would otherwise be wiped out.
    const ended = done
    done = undefined
    ended?.(error)
    await vi.advanceTimersByTimeAsync(0)
  }
  return { core, create, log, end, spoken: () => log.filter((line) => !line.startsWith('rate')) }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('the engine', () => {
  // Rates beyond what a phone takes end at its limit: 3 becomes 2.00 on android and 1.00 on ios.
  // The queue's usual 1.2 is 0.47 on the scale of ios.
  it.each([
    ['android', 3, '2.00'],
    ['android', 0.2, '0.50'],
    ['ios', 3, '1.00'],
    ['ios', 0.2, '0.00'],
    ['ios', 1.2, '0.47'],
  ])('on %s speaks rate %d as %s', async (platform, speechRate, rate) => {
    const { core, log } = phoneOf(platform)
    core.startSpeech({ content: '早', speechRate })
    await vi.runAllTimersAsync()
    expect(log).toEqual([`rate ${rate}`, '早'])
  })

  // Nothing is awaited between the calls, so 一 and 二 still wait for the same opening when it is
  // destroyed, and both fail. 三 then needs the second instance.
  it('opens one instance for everybody, and a new one after it was closed while opening', async () => {
    const { core, create, log } = phoneOf()
    const fail = vi.fn()
    core.startSpeech({ content: '一', fail })
    core.startSpeech({ content: '二', fail })
    core.destroyTTS()
    core.startSpeech({ content: '三' })
    await vi.runAllTimersAsync()
    expect(create).toHaveBeenCalledTimes(2)
    expect(log).toEqual(['三'])
    expect(fail).toHaveBeenCalledTimes(2)
  })

  // Only the second row reaches the phone; in the others `end` finds no callback and does nothing,
  // as `fail` was already called.
  it.each([
    ['android', '  ', undefined, 'EMPTY_CONTENT', '播报内容不能为空'],
    ['android', '早', new Error('忙'), 'SYNTHESIS_ERROR', '忙'],
    ['desktop', '早', undefined, 'INIT_FAILED', '没有可用的TTS适配器'],
  ])('on %s tells why "%s" was not spoken', async (platform, content, error, code, message) => {
    const { core, end } = phoneOf(platform)
    const fail = vi.fn()
    core.startSpeech({ content, fail })
    await vi.runAllTimersAsync()
    await end(error)
    expect(fail).toHaveBeenCalledWith({ code, message })
  })
})

describe('the queue', () => {
  async function reading(platform?: string) {
    const phone = phoneOf(platform)
    // Opening waits on the fake clock, so the timers have to run alongside; awaiting `initialize`
    // alone would never end.
    await Promise.all([phone.core.initialize(), vi.runAllTimersAsync()])
    const queue = new TTSQueue(phone.core)
    const marks: string[] = []
    queue.setAllTasksFinishedCallback(() => marks.push('all'))
    const add = async (id: string, more: Partial<SpeechTask> = {}) => {
      queue.add({
        id,
        text: id,
        onHighlight: () => marks.push(`+${id}`),
        onUnhighlight: () => marks.push(`-${id}`),
        onSuccess: () => marks.push(`${id} ok`),
        onFail: () => marks.push(`${id} failed`),
        ...more,
      })
      // Lets pending promises run, so that a text whose turn it is has reached the phone when
      // `add` returns.
      await vi.advanceTimersByTimeAsync(0)
    }
    return { ...phone, queue, marks, add }
  }

  it('reads one text after the other, also after a failure', async () => {
    const { add, end, marks, spoken } = await reading()
    await add('甲')
    await add('乙')
    await add('丙', { text: '' })
    expect(spoken()).toEqual(['甲'])
    await end(new Error('忙'))
    await end()
    // The result of a text is told before its highlight goes, and the next one starts after that.
    // 丙 has no text, was refused, and leaves no mark.
    expect(marks.join(' ')).toBe('+甲 甲 failed -甲 +乙 乙 ok -乙 all')
  })

  it('gives up the old text when another reading starts', async () => {
    const { queue, add, end, marks, spoken } = await reading()
    await add('旧')
    await add('旧二')
    queue.clear()
    await add('新')
    await add('新二')
    expect(spoken()).toEqual(['旧', '新'])
    await end()
    // There is no "旧 ok": the old text was stopped when 新 began, and 旧二 was dropped by `clear`.
    expect(marks.join(' ')).toBe('+旧 -旧 +新 新 ok -新 +新二')
  })

  it('lets a cleared text end without moving on', async () => {
    const { queue, add, end, marks } = await reading()
    await add('旧')
    queue.clear()
    await end()
    // `clear` raised the run from 1 to 2, so the end of run 1 still tells its success but neither
    // starts a text nor marks "all".
    expect(marks.join(' ')).toBe('+旧 -旧 旧 ok')
  })

  it('waits at the end of a text where the phone cannot pause inside it', async () => {
    const { queue, add, end, spoken } = await reading()
    await add('甲')
    await add('乙')
    queue.pause()
    // 甲 ends while the queue is paused, so 乙 stays in the queue until `resume` finds no current
    // task and goes on with the next.
    await end()
    expect(spoken()).toEqual(['甲'])
    queue.resume()
    await vi.advanceTimersByTimeAsync(0)
    expect(spoken()).toEqual(['甲', '乙'])
  })

  it('reads a new text after another one was given up while it was paused', async () => {
    const { queue, add, spoken } = await reading('ios')
    await add('旧')
    queue.pause()
    queue.clear()
    await add('新')
    expect(spoken()).toEqual(['旧', 'pause'])
    queue.resume()
    await vi.advanceTimersByTimeAsync(0)
    // No "resume" is logged: the paused text was given up, so the queue starts 新 instead of waking
    // the old one.
    expect(spoken()).toEqual(['旧', 'pause', '新'])
  })

  it('refuses tasks without id or text, and rates that are none', async () => {
    const { queue } = await reading()
    // An id of 0 counts as missing. `NaN` fails the test `rate > 0` just as 0 and -1 do, so the
    // rate stays as it was.
    queue.add({ id: 0, text: '甲' })
    queue.add({ id: 1, text: '' })
    for (const rate of [0, -1, Number.NaN]) queue.setSpeechRate(rate)
    expect(queue.getStatus().pendingCount).toBe(0)
    expect(queue.getSpeechRate()).toBe(1.2)
  })
})
