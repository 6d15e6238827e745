/*
 * Puts the phone's speech plug-in behind one set of calls for Android and iOS. `startSpeech` opens
 * the shared instance if need be, checks the text, sets the rate and speaks; the outcome goes to
 * the request's callbacks. `destroyTTS` clears the state that opening filled, so the next start
 * opens anew. The subclasses supply the settling time, the scale of the rate and what pausing
 * does.
 */
import type { SpeechPlugin } from '@/platform/speech'

export interface SpeechError {
  code: 'EMPTY_CONTENT' | 'NO_TTS_INSTANCE' | 'SYNTHESIS_ERROR' | 'INIT_FAILED'
  message: string
}

export interface SpeechRequest {
  content?: string
  /** 1 is normal; kept between 0.5 and 2. */
  speechRate?: number
  start?: () => void
  finish?: () => void
  fail?: (error: SpeechError) => void
}

export interface SpeechTools {
  /** Makes an instance of the phone's speech; throws when there is none. */
  create: () => SpeechPlugin
  wait: (milliseconds: number) => Promise<void>
}

/**
 * A thrown value that is no Error, or an Error with an empty message, gives the fallback.
 */
export const messageOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || otherwise

const between = (low: number, value: number, high: number) => Math.min(high, Math.max(low, value))

/** Speaks through the phone's plug-in; each kind of phone has its own ways. */
export abstract class BaseAdapter {
  isInitialized = false
  tts?: SpeechPlugin
  voiceMap = new Map<string, { name: string }>()
  initPromise?: Promise<boolean>

  /** How long a new instance needs before it speaks. */
  protected abstract readonly settling: number
  protected abstract readonly label: string
  /** A rate between 0.5 and 2 as this phone counts it. */
  protected abstract rateOf(rate: number): number
  abstract pauseSpeech(): void
  abstract resumeSpeech(): void

  constructor(protected readonly tools: SpeechTools) {}

  /** One instance for all callers; false when the phone has no speech. Never fails. */
  initialize(): Promise<boolean> {
    // The promise is kept, not just its result, so callers during the settling time share one
    // instance. A false is kept too, until `destroyTTS` clears it.
    return (this.initPromise ??= this.#open())
  }

  async #open(): Promise<boolean> {
    try {
      this.tts = this.tools.create()
    } catch (error) {
      console.warn(this.label, error)
      return false
    }
    const opened = this.tts
    await this.tools.wait(this.settling)
    if (this.tts !== opened) return false // closed meanwhile
    // A plug-in that can't list its voices still counts as ready, with an empty map.
    this.attempt(() => {
      this.voiceMap = new Map(opened.voices().map((name) => [name, { name }]))
    })
    return (this.isInitialized = true)
  }

  async startSpeech({ content, speechRate, start, finish, fail }: SpeechRequest): Promise<void> {
    if (!this.isInitialized) await this.initialize()
    if (!content?.trim()) return fail?.({ code: 'EMPTY_CONTENT', message: '播报内容不能为空' })
    const { tts } = this
    if (!tts) return fail?.({ code: 'NO_TTS_INSTANCE', message: 'TTS 实例不存在' })
    if (speechRate !== undefined) {
      // 0 and what is no number count as 1, then the limits apply: 3 becomes 2, and 0.1 becomes
      // 0.5.
      this.attempt(() => tts.setRate(this.rateOf(between(0.5, Number(speechRate) || 1, 2))))
    }
    const failed = (error: unknown) =>
      fail?.({ code: 'SYNTHESIS_ERROR', message: messageOf(error, 'speak 调用失败') })
    // An exception from `start` is caught here as well and told as a failed synthesis.
    try {
      start?.()
      tts.speak(content, (error) => (error ? failed(error) : finish?.()))
    } catch (error) {
      failed(error)
    }
  }

  stopSpeech() {
    this.attempt(() => this.tts?.stop())
  }

  getEngines(): { name: string; label: string }[] {
    return [...this.voiceMap.keys()].map((name) => ({ name, label: name }))
  }

  getSpeakingStatus(): boolean {
    return this.attempt(() => this.tts?.isSpeaking()) ?? false
  }

  /**
   * The plug-in is closed before its reference goes, and a close that throws doesn't keep the rest
   * from being reset. Dropping `tts` also tells an `#open` still waiting that its instance is
   * gone.
   */
  destroyTTS() {
    this.attempt(() => this.tts?.close())
    this.tts = undefined
    this.isInitialized = false
    this.voiceMap = new Map()
    this.initPromise = undefined
  }

  /** What can't be done is logged, and reading goes on. */
  protected attempt<T>(act: () => T): T | undefined {
    try {
      return act()
    } catch (error) {
      console.warn(this.label, error)
      return undefined
    }
  }
}

export class AndroidAdapter extends BaseAdapter {
  protected readonly settling = 1000
  protected readonly label = '[AndroidAdapter]'
  protected rateOf = (rate: number) => rate

  /**
   * Logs alone; speech that is running goes on.
   */
  pauseSpeech() {
    console.warn('[AndroidAdapter] Android TTS 不支持暂停功能')
  }

  resumeSpeech() {
    console.warn('[AndroidAdapter] Android TTS 不支持恢复功能')
  }
}

export class IOSAdapter extends BaseAdapter {
  protected readonly settling = 500
  protected readonly label = '[IOSAdapter]'
  /**
   * Maps 0.5 to 0, 1 to about 0.33 and 2 to 1.
   */
  protected rateOf = (rate: number) => (rate - 0.5) / 1.5

  pauseSpeech() {
    this.attempt(() => this.tts?.pause())
  }

  resumeSpeech() {
    this.attempt(() => this.tts?.resume())
  }
}
