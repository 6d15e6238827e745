import { reactive, watch } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { store } from '@/session/store'

/** A form whose words outlive a reload: the phone keeps them until `forget`, after they were sent. */
export function useKeptForm<Form extends object>(name: string, empty: Form) {
  const key = `form-${store.uid}-${name}`
  const kept = getStorage<Form>(key)
  const form = reactive({ ...empty, ...(kept || undefined) }) as Form
  let isSent = false
  watch(form, () => isSent || setStorage(key, { ...form }), { deep: true, flush: 'sync' })
  return {
    form,
    /** Something was typed here that wasn't sent. */
    wasKept: !!kept,
    forget() {
      isSent = true
      removeStorage(key)
    },
  }
}
