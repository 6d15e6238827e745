import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { onPageHide } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { later } from '@/text/later'
import type { TextName } from './panelParts'
import type { useRecord } from './useRecord'

interface Left {
  text: string
  given: string
}

/**
 * A text beside the sheets of a document, for a field: it is on the phone with each key, and saved when
 * the hand rests.
 */
export function useTypedText(record: ReturnType<typeof useRecord>, name: TextName) {
  const save = record.textSaver(name)
  const saving = later(1000)
  const stored = () => String(record.extJson.value[name] ?? '')
  const key = record.typedKey(name)
  /** The app ended while somebody typed. */
  const left = getStorage<Left>(key)
  let given = left ? left.given : stored()
  const typed = ref(left ? left.text : given)

  function keep() {
    try {
      setStorage(key, { text: typed.value, given } satisfies Left)
    } catch (error) {
      console.error('a typed text was not kept', error) // the phone is full: it is still sent
    }
  }

  async function send() {
    saving.cancel()
    // The page shows another document by now: this text is sent when its own is opened again.
    if (record.typedKey(name) !== key) return false
    const answer = save(typed.value, given)
    removeStorage(key) // what is being sent waits by itself
    return answer
  }
  if (left) saving(send)

  watch(stored, (text) => {
    const isTyping = typed.value !== given
    given = text
    if (!isTyping) typed.value = text
    else if (getStorage(key)) keep()
  })
  onPageHide(saving.flush)
  onBeforeUnmount(saving.flush)
  const text = computed({
    get: () => typed.value,
    set(text) {
      typed.value = text
      keep()
      saving(send)
    },
  })
  return Object.assign(text, {
    /** Saves at once; false when that was refused. */
    save: send,
  })
}
