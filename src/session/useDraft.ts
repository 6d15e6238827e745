import { reactive, watch } from 'vue'
import { keptText } from './keptText'

/**
 * What is typed in a form, which stays on the phone until it was accepted. `name` tells forms apart; one
 * that nobody has begun yet starts with `first`.
 */
export function useDraft<T extends object>(name: string, first: T) {
  const kept = keptText<Partial<T>>('draft', name)
  const draft = reactive({ ...first, ...kept.read() }) as T
  const stop = watch(draft, () => kept.write(draft), { deep: true, flush: 'sync' })

  /** It is stored: nothing of it needs to stay. */
  function accepted() {
    stop()
    kept.clear()
  }
  return { draft, accepted }
}
