import { computed, ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { recordPcm } from '@/platform/recorder'
import { getStorage, setStorage } from '@/platform/storage'
import { SPEECH_SOCKET_URL, TRANSCRIBER_KEY } from '@/settings/settings'
import { deviceRecogniser, hearOnDevice, onDevice } from './deviceSpeech'
import { hearThrough } from './hearing'

type Tell = (text: string) => void
type Listen = (tell: Tell, deaf: () => void) => Promise<{ stop(): Promise<string> }>

/** Through the recognition server, while somebody speaks. */
async function listenThroughServer(tell: Tell, deaf: () => void) {
  const hearing = hearThrough(() => new WebSocket(SPEECH_SOCKET_URL), tell, deaf)
  try {
    const recording = await recordPcm(hearing.take, deaf)
    return {
      async stop() {
        await recording.stop()
        return hearing.stop()
      },
    }
  } catch (error) {
    await hearing.stop()
    throw error
  }
}

/** What this deployment has for everybody; nothing where people dictate with their keyboard. */
const usual: Listen | undefined = SPEECH_SOCKET_URL
  ? listenThroughServer
  : TRANSCRIBER_KEY
    ? async (tell, deaf) => (await import('./pieces')).hearInPieces(tell, deaf)
    : undefined

/** The choice between both is kept under this name. */
const CHOICE = 'audioinputType'
const DEVICE = 'Recorder_ZxASR'

const recogniser = deviceRecogniser()
/** What the device itself offers: nothing, or a recogniser that is off, being fetched, or on. */
export const deviceSpeech = ref<'none' | 'off' | 'coming' | 'on'>(
  !recogniser ? 'none' : getStorage(CHOICE) === DEVICE ? 'on' : 'off',
)

/** Turns the device's own recogniser on or off; the first time its language is fetched. */
export async function switchDeviceSpeech(): Promise<void> {
  if (!recogniser || deviceSpeech.value === 'coming') return
  if (deviceSpeech.value === 'on') {
    deviceSpeech.value = 'off'
    return setStorage(CHOICE, 'System_Keyboard')
  }
  deviceSpeech.value = 'coming'
  // Asked only now: browsers without the service behind it have crashed over the question.
  const state = await recogniser.available(onDevice).catch(() => 'unavailable')
  if (state === 'unavailable') {
    deviceSpeech.value = 'none'
    return toast('这个浏览器不会自己识别语音')
  }
  const isThere = state === 'available'
  if (!isThere) toast('初始化语音辅助包，可能会需要2-3分钟，请稍等...', { duration: 3000 })
  const isReady = isThere || (await recogniser.install(onDevice).catch(() => false))
  deviceSpeech.value = isReady ? 'on' : 'off'
  if (isReady) setStorage(CHOICE, DEVICE)
  else toast('语音辅助包没有下载成功')
}

/** Whether the app itself listens; else people dictate with their keyboard. */
export const isListener = computed(() => !!usual || deviceSpeech.value === 'on')

/**
 * Writes down what is said from now on; `tell` gets the whole text so far. Rejects without a microphone;
 * `deaf` is called when nothing more is heard.
 */
export const listen: Listen = (tell, deaf) =>
  deviceSpeech.value === 'on' && recogniser
    ? hearOnDevice(recogniser, tell, deaf)
    : usual!(tell, deaf)
