/*
 * Feeds the newest answer to the speech queue while its text still grows. Each change of the text
 * queues what the cutter takes from it and plans the rest for after a pause. Turning the reading
 * on, turning it off and stopping all cancel that planned rest.
 */
import { ref, watch } from 'vue'
import { sentenceCutter } from '@/ai/speech/sentenceCutter'
import { ttsCore, ttsQueue } from '@/ai/speech/speech'
import { toast } from '@/platform/dialogs'
import { getStorage } from '@/platform/storage'
import { later } from '@/text/later'

const PAUSE = 300

/** Reads an answer aloud while it comes; `answer` is the newest one. */
export function useReadAloud(answer: () => { id: string; text: string } | undefined) {
  const isOn = ref(false)
  const flush = later(PAUSE)
  let cutter = sentenceCutter()
  let spoken = 0

  function speak(sentences: string[]) {
    for (const text of sentences) if (text) ttsQueue.add({ id: `answer-${++spoken}`, text })
  }

  async function toggle() {
    isOn.value = !isOn.value
    flush.cancel()
    if (!isOn.value) return ttsQueue.stopAll()
    // What was said before stays unread.
    cutter.rest(answer()?.text ?? '')
    // An answer may come before the engine is ready.
    ttsQueue.setSpeechRate(Number(getStorage('speechrate')) || 1.1)
    if (await ttsCore.initialize().catch(() => false)) {
      ttsQueue.resume()
    } else {
      isOn.value = false
      toast('TTS初始化失败', { icon: 'fail' })
    }
  }

  // Runs synchronously, so the new cutter is in place before the text watcher, which Vue batches,
  // sees the new answer.
  watch(
    () => answer()?.id,
    () => {
      cutter = sentenceCutter()
      if (isOn.value && answer()) ttsQueue.clear()
    },
    { flush: 'sync' },
  )
  watch(
    () => answer()?.text,
    (text) => {
      if (!isOn.value || !text) return
      speak(cutter.take(text))
      // Holding on to the cutter drops a late rest once another answer has replaced it.
      const own = cutter
      flush(() => own === cutter && speak([own.rest(text)]))
    },
  )

  function stop() {
    flush.cancel()
    if (isOn.value) ttsQueue.stopAll()
  }
  return { isOn, toggle, stop }
}
