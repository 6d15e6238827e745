/*
 * Picks the adapter for a platform by name and passes speech calls on to it. Opening is put off
 * until `initialize` or the first `startSpeech`, and `isInitialized` remembers that it succeeded.
 * After `destroyTTS` the same adapter is opened again by the next start.
 */
import {
  AndroidAdapter,
  IOSAdapter,
  messageOf,
  type BaseAdapter,
  type SpeechRequest,
  type SpeechTools,
} from './adapters'

const adapters: Record<string, [name: string, adapter: new (tools: SpeechTools) => BaseAdapter]> = {
  android: ['Android', AndroidAdapter],
  ios: ['iOS', IOSAdapter],
  harmonyos: ['HarmonyOS', AndroidAdapter],
}

/** The speech engine: the adapter that fits the phone, opened when it is first needed. */
export class TTSCore {
  adapter?: BaseAdapter
  isInitialized = false
  platformName = ''

  constructor(platform: string, tools: SpeechTools) {
    const known = adapters[platform]
    if (!known) {
      console.error(
        '[TTSCore] 未能为当前平台找到合适的TTS适配器！',
        `No suitable TTS adapter found for platform: ${platform}`,
      )
      // Without an adapter the object still works: `initialize` throws, and the other calls do
      // nothing or give empty answers.
      return
    }
    this.platformName = known[0]
    this.adapter = new known[1](tools)
  }

  async initialize(): Promise<true> {
    if (this.isInitialized) return true
    if (!this.adapter) throw new Error('没有可用的TTS适配器')
    // Calls that come before the first opening is through all get here, so the adapter has to
    // share one opening among them.
    if (!(await this.adapter.initialize())) {
      throw new Error(`${this.platformName} TTS adapter initialization failed.`)
    }
    return (this.isInitialized = true)
  }

  async startSpeech(request: SpeechRequest): Promise<void> {
    try {
      await this.initialize()
    } catch (error) {
      // A failed opening is told through `fail` and doesn't reject.
      return request.fail?.({ code: 'INIT_FAILED', message: messageOf(error, '') })
    }
    await this.adapter?.startSpeech(request)
  }

  stopSpeech = () => this.adapter?.stopSpeech()
  pauseSpeech = () => this.adapter?.pauseSpeech()
  resumeSpeech = () => this.adapter?.resumeSpeech()
  getEngines = () => (this.isInitialized && this.adapter?.getEngines()) || []
  getSpeakingStatus = () => this.adapter?.getSpeakingStatus() ?? false
  getPlatform = () => this.platformName

  destroyTTS() {
    this.adapter?.destroyTTS()
    this.isInitialized = false
  }
}
