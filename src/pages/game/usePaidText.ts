import { computed, ref, shallowRef } from 'vue'
import { usePaidAnswer } from '@/ai/paidAnswer'
import { useRewriting } from '@/ai/useRewriting'
import type { Id } from '@/backend/operations'
import { keptText } from '@/session/keptText'

interface Written {
  question: string
  text: string
}

/**
 * A text that the AI writes into a panel. It was paid for: it stays on the phone with its question, and the
 * panel opens with it again, until another one comes or `forget`.
 */
export function usePaidText(
  name: string,
  id: Id,
  question: () => string,
  look = (whole: string) => whole,
) {
  const kept = keptText<Written>(name, id)
  const written = shallowRef(kept.read())
  const isShown = ref(false)
  const { ask, isAsking, running } = usePaidAnswer({ outlivesPage: true })
  let answer: Promise<unknown> | undefined

  const keep = (now: Written) => kept.write((written.value = now))
  const text = computed({
    get: () => (written.value?.question === question() ? written.value.text : ''),
    set: (typed) => keep({ question: question(), text: typed }),
  })

  const { wrote, mayRewrite } = useRewriting(() => text.value)

  async function write() {
    if (!(await mayRewrite())) return
    const asked = question()
    answer = ask({
      messages: asked,
      busyTime: 15_000,
      isPriceShown: true,
      onOrdered() {
        // The phone keeps the last one until the first words of this one are there.
        written.value = { question: asked, text: '' }
        isShown.value = true
      },
      onText: (_, whole) => keep({ question: asked, text: wrote(look(whole)) }),
    })
  }

  function open() {
    written.value = kept.read()
    if (text.value) isShown.value = true
    else void write()
  }

  /** The whole text, once it is written; "" when there is none, or the panel was closed meanwhile. */
  async function whole(): Promise<string> {
    await answer
    return isShown.value ? text.value : ''
  }

  /** It is stored elsewhere. */
  function forget() {
    kept.clear()
    written.value = undefined
  }

  const isWriting = computed(() => running.size > 0)
  return { text, isShown, isAsking, isWriting, open, write, whole, forget }
}
