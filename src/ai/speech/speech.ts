import { createSpeech } from '@/platform/speech'
import { deviceName } from '@/platform/system'
import { TTSCore } from './ttsCore'
import { TTSQueue } from './ttsQueue'

const phone = deviceName()

/** The app's one speech engine. */
export const ttsCore = new TTSCore(phone, {
  create: () => createSpeech(phone),
  wait: (milliseconds) => new Promise((done) => setTimeout(done, milliseconds)),
})

/** The one queue in which all readers wait. */
export const ttsQueue = new TTSQueue(ttsCore)
