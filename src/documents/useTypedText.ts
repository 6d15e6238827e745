import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { onPageHide } from '@/platform/pages'
import { later } from '@/text/later'
import type { TextName } from './panelParts'
import type { useRecord } from './useRecord'

/** A text beside the sheets of a document, for a field: it is saved when the hand rests. */
export function useTypedText(record: ReturnType<typeof useRecord>, name: TextName) {
  const save = record.textSaver(name)
  const saving = later(1000)
  const stored = () => String(record.extJson.value[name] ?? '')
  let given = stored()
  const typed = ref(given)
  watch(stored, (text) => {
    if (typed.value === given) typed.value = text
    given = text
  })
  onPageHide(saving.flush)
  onBeforeUnmount(saving.flush)
  const text = computed({
    get: () => typed.value,
    set(text) {
      typed.value = text
      saving(() => save(text, given))
    },
  })
  return Object.assign(text, {
    /** Saves at once; false when that was refused. */
    save() {
      saving.cancel()
      return save(typed.value, given)
    },
  })
}
