/** What the phone's speech synthesis can do. Operations throw an `Error` when the phone refuses. */
export interface SpeechPlugin {
  voices(): string[]
  setRate(rate: number): void
  /**
   * Speaks a text in place of the one before it. `done` runs once, when the text has been spoken or
   * with the error that ended it, and never after `stop` or `close`.
   */
  speak(text: string, done: (error?: Error) => void): void
  stop(): void
  close(): void
  isSpeaking(): boolean
  pause(): void
  resume(): void
}

/** Phones refuse or cut long texts, so they are spoken in passages that end where the voice may rest. */
export function passagesOf(text: string, longest = 200): string[] {
  const passages = ['']
  for (const phrase of text.match(/[^，。！？；,!?;\n]*(?:[，。！？；,!?;\n]+|$)/g) ?? []) {
    for (let at = 0; at < phrase.length; at += longest) {
      const part = phrase.slice(at, at + longest)
      if (passages.at(-1)!.length + part.length > longest) passages.push(part)
      else passages[passages.length - 1] += part
    }
  }
  return passages.filter((passage) => passage.trim())
}

/** The browser's speech synthesis. Its rates count as on that phone: from 0 to 1 on "ios", else 1 is normal. */
export function createSpeech(phone: 'android' | 'ios'): SpeechPlugin {
  if (typeof speechSynthesis === 'undefined') throw new Error('这台设备不能朗读')
  const synthesis = speechSynthesis
  let rate = 1
  let run = 0
  // Browsers forget the end of an utterance that nobody holds.
  let speaking: SpeechSynthesisUtterance | undefined

  function stop() {
    run += 1
    speaking = undefined
    synthesis.cancel()
  }

  function speak(text: string, done: (error?: Error) => void) {
    stop()
    synthesis.resume() // a pause outlives the text that was paused
    const mine = run
    const passages = passagesOf(text)
    const next = () => {
      if (mine !== run) return
      const passage = passages.shift()
      if (passage === undefined) {
        speaking = undefined
        return done()
      }
      speaking = new SpeechSynthesisUtterance(passage)
      speaking.lang = 'zh-CN'
      speaking.rate = rate
      speaking.addEventListener('end', next)
      speaking.addEventListener('error', ({ error }) => {
        if (mine !== run) return
        stop()
        done(new Error(error))
      })
      synthesis.speak(speaking)
    }
    next()
  }

  // Some phones only speak after a first word inside a tap; this one is silent.
  synthesis.speak(new SpeechSynthesisUtterance(''))

  return {
    voices: () => synthesis.getVoices().map(({ name }) => name),
    setRate: (value) => (rate = phone === 'ios' ? 0.5 + value * 1.5 : value),
    speak,
    stop,
    close: stop,
    isSpeaking: () => speaking !== undefined,
    pause: () => synthesis.pause(),
    resume: () => synthesis.resume(),
  }
}
