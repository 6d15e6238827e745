import { recordPcm } from '@/platform/recorder'
import { SPEECH_SOCKET_URL } from '@/settings/settings'
import { hearThrough } from './hearing'

/** Whether this deployment has a recognition server; else people dictate with their keyboard. */
export const hasSpeechServer = !!SPEECH_SOCKET_URL

/** Writes down what is said from now on. Rejects without a microphone. */
export async function listen(tell: (text: string) => void): Promise<{ stop(): Promise<string> }> {
  const hearing = hearThrough(() => new WebSocket(SPEECH_SOCKET_URL), tell)
  try {
    const recording = await recordPcm(hearing.take)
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
