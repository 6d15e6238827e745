import { ref, shallowRef, watch } from 'vue'
import { ttsReadMixin } from '@/ai/speech/ttsReadMixin'
import { spokenLines } from './spokenLines'

/**
 * Reads one of several Markdown texts aloud; the same one again stops it. `spoken` tells which one is read,
 * or will be as soon as the phone's voice is ready.
 */
export function useSpokenText<Key>() {
  const isReading = ref(false)
  const spoken = shallowRef<Key>()
  watch(isReading, (isOn) => isOn || (spoken.value = undefined), { flush: 'sync' })
  const { startReading, stopAll } = ttsReadMixin({ isReading, toggleRead: () => {} })

  async function read(key: Key, source: string) {
    const isSame = spoken.value === key
    if (spoken.value) stopAll()
    spoken.value = isSame ? undefined : key
    if (isSame) return
    await startReading(spokenLines(source).map((text, index) => ({ id: index + 1, text })))
    if (!isReading.value && spoken.value === key) spoken.value = undefined
  }
  return { spoken, read }
}
