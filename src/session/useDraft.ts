import { reactive, watch } from 'vue'
import { keptText } from './keptText'

/**
 * What is typed in a form, which stays on the phone until it was accepted. `name` tells forms apart; one
 * that nobody has begun yet starts with `first`.
 */
export function useDraft<T extends object>(name: string, first: T) {
  const kept = keptText<Partial<T>>('draft', name)
  const draft = reactive({ ...first, ...kept.read() }) as T
  watch(draft, () => kept.write(draft), { deep: true, flush: 'sync' })
  /** `accepted` says that it is stored: nothing of it needs to stay, but for what is typed from then on. */
  return { draft, accepted: kept.clear }
}
