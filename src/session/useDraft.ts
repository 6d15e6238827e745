import { reactive, watch } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { unsentKey } from '@/text/ids'
import { store } from './store'

/**
 * What is typed in a form, which stays on the phone until it was accepted. `name` tells forms apart; one
 * that nobody has begun yet starts with `first`.
 */
export function useDraft<T extends object>(name: string, first: T) {
  const key = unsentKey(store.uid, 'draft', name)
  const kept = getStorage<Partial<T>>(key)
  const draft = reactive({ ...first, ...(kept || undefined) }) as T
  const stop = watch(
    draft,
    () => {
      try {
        setStorage(key, draft)
      } catch (error) {
        console.error('a draft was not kept', error) // the phone is full: the form still has it
      }
    },
    { deep: true, flush: 'sync' },
  )
  /** It is stored: nothing of it needs to stay. */
  function accepted() {
    stop()
    removeStorage(key)
  }
  return { draft, accepted }
}
