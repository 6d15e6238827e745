import { ref, type Ref } from 'vue'
import { usePaidAnswer } from '@/ai/paidAnswer'
import type { RelayMessage } from '@/ai/relay'
import { useRewriting } from '@/ai/useRewriting'
import { hideLoading, showLoading } from '@/platform/dialogs'

const BUSY = 15_000

/** A text that the AI writes into a box, which can be edited afterwards. */
export function useWriter(
  text: Ref<string> = ref(''),
  clean: (text: string) => string = (whole) => whole,
) {
  const { ask, isAsking, running } = usePaidAnswer()
  const { wrote, mayRewrite } = useRewriting(() => text.value)

  async function write(messages: RelayMessage[]) {
    if (isAsking.value || running.size || !(await mayRewrite())) return
    try {
      await ask({
        messages,
        busyTime: BUSY,
        isPriceShown: true,
        // The text before stays until the new one comes.
        onOrdered: () => showLoading('AI创作中...'),
        onText(_, whole) {
          hideLoading()
          text.value = wrote(clean(whole))
        },
      })
    } finally {
      hideLoading()
    }
  }

  return { text, write, isAsking, running }
}
