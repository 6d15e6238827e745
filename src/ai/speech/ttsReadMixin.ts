import { onBeforeUnmount, ref, type Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { ttsCore, ttsQueue } from './speech'

export interface ReadItem {
  id: string | number
  text: string
}

/** What a page or component that reads aloud brings along. */
export interface ReadingHost {
  isReading: Ref<boolean>
  /** Builds the items and starts reading, or stops it. */
  toggleRead: () => void
  /** Emits `stopRead` to the host's parent. */
  stopRead?: (text: '') => void
}

const tenth = (rate: number) => Math.round(rate * 10) / 10

/** Reads a list of texts aloud and tells which one is being read. Leaving the host stops all reading. */
export function ttsReadMixin({ isReading, toggleRead, stopRead }: ReadingHost) {
  const highlightedId = ref<string | number>()
  const scrollIntoViewId = ref('')
  const currentSpeechRate = ref(tenth(Number(getStorage('speechrate'))) || 1)
  const showSpeakControl = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Opening the engine takes a second, in which the user may have changed their mind. */
  let attempt = 0

  function resetReadingState() {
    showSpeakControl.value = false
    isReading.value = false
    highlightedId.value = undefined
    scrollIntoViewId.value = ''
  }

  async function startReading(items: readonly ReadItem[]) {
    if (!items.length) return toast('没有可播报的内容')
    clearTimeout(timer) // of another speed, if somebody was quicker
    const mine = ++attempt
    const opened = await ttsCore.initialize().catch(() => false)
    if (mine !== attempt) return
    if (!opened) return toast('TTS初始化失败', { icon: 'fail' })
    showSpeakControl.value = true
    ttsQueue.setSpeechRate(currentSpeechRate.value)
    ttsQueue.clear()
    ttsQueue.resume() // an earlier reading may have been stopped while it was paused
    isReading.value = true
    let hasFailed = false
    ttsQueue.setAllTasksFinishedCallback(() => {
      if (!hasFailed) toast('播报结束', { icon: 'success' })
      resetReadingState()
    })
    for (const { id, text } of items) {
      if (!text.trim()) continue
      ttsQueue.add({
        id,
        text,
        onHighlight: () => (highlightedId.value = id),
        onUnhighlight: () => (highlightedId.value = undefined),
        onFail: (error) => {
          hasFailed = true
          console.warn('播报失败', id, error)
          toast('播报失败')
        },
      })
    }
  }

  function silence() {
    attempt += 1
    clearTimeout(timer)
    ttsQueue.stopAll()
  }

  function stopAll() {
    silence()
    resetReadingState()
    stopRead?.('')
  }

  /** The next item is read at the new speed. */
  function onSpeedChange(rate: number) {
    currentSpeechRate.value = tenth(rate)
    setStorage('speechrate', currentSpeechRate.value)
    ttsQueue.setSpeechRate(currentSpeechRate.value)
  }

  /** Reading starts again at the new speed. */
  function onSpeedChange1(rate: number) {
    onSpeedChange(rate)
    silence()
    isReading.value = false
    timer = setTimeout(toggleRead, 1000)
  }

  onBeforeUnmount(silence)

  return {
    highlightedId,
    scrollIntoViewId,
    currentSpeechRate,
    showSpeakControl,
    startReading,
    stopAll,
    pauseReading: () => ttsQueue.pause(),
    resumeReading: () => ttsQueue.resume(),
    onSpeedChange,
    onSpeedChange1,
    resetReadingState,
  }
}
