import { computed, ref, watch } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { useLater } from '@/platform/useLater'
import type { TextName } from './panelParts'
import type { useRecord } from './useRecord'

interface Left {
  text: string
  /** What it grew from. */
  given: string
}

/**
 * A text beside the sheets of a document, for a field: it is on the phone with each key, and saved when
 * the hand rests.
 */
export function useTypedText(record: ReturnType<typeof useRecord>, name: TextName) {
  const save = record.textSaver(name)
  const saving = useLater(1000)
  const stored = () => String(record.extJson.value[name] ?? '')
  const key = record.typedKey(name)
  /** The app ended while somebody typed. */
  const left = getStorage<Left>(key)
  /** The text that the field took over last. */
  let given = left ? left.given : stored()
  /** What was accepted since. */
  let accepted = given
  /** Something typed isn't stored yet, be it that a word was taken out again. */
  let isAhead = !!left
  const typed = ref(left ? left.text : given)

  const keep = () => setStorage(key, { text: typed.value, given: accepted } satisfies Left)

  async function send() {
    saving.cancel()
    // The page shows another document by now: this text is sent when its own is opened again.
    if (record.typedKey(name) !== key) return false
    const text = typed.value
    const answer = save(text, given)
    removeStorage(key) // what is being sent waits by itself
    if (!(await answer)) return false
    accepted = text
    if (typed.value === text) follow()
    else if (getStorage(key)) keep()
    return true
  }
  if (left) saving(send)

  /** Takes over what is stored, with the words of others in it. */
  function follow() {
    typed.value = given = accepted = stored()
    isAhead = false
  }
  // While somebody types, the next save joins both.
  watch(stored, (text) => (!isAhead || typed.value === text) && follow())
  const text = computed({
    get: () => typed.value,
    set(text) {
      typed.value = text
      isAhead = true
      keep()
      saving(send)
    },
  })
  return Object.assign(text, {
    /** Saves at once; false when that was refused. */
    save: send,
  })
}
