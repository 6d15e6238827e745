import { ref, watch } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { unsentKey } from '@/text/ids'
import { store } from './store'

/** Moves a text, but never over another one. */
function move(from: string, to: string) {
  const text = getStorage(from)
  if (!text || getStorage(to)) return
  setStorage(to, text)
  removeStorage(from)
}

/**
 * What was typed and isn't accepted yet, on this phone. What a guest typed belongs to whoever then signs
 * in: they were asked to, to send it. A text that they had begun before waits until that is done.
 */
export function keptText<T>(name: string, id: string | number = '') {
  const key = (uid = store.uid) => unsentKey(uid, name, id)
  return {
    read() {
      const [own, guests, earlier] = [key(), key(''), unsentKey(store.uid, name, id, 'earlier')]
      if (own !== guests) {
        if (getStorage(guests)) move(own, earlier)
        move(guests, own)
        move(earlier, own)
      }
      return getStorage<T>(own) || undefined
    },
    write: (value: T) => setStorage(key(), value),
    clear: () => removeStorage(key()),
  }
}

/**
 * The text of a field, which begins as what is stored and waits on the phone while it differs from that.
 * Where nothing is stored it waits until the field is emptied: what it was for has it.
 */
export function fieldText(name: string, id: string | number = '', stored = () => '') {
  const kept = keptText<string>(name, id)
  const text = ref(kept.read() ?? stored())
  const keep = (typed: string) => (typed === stored() ? kept.clear() : kept.write(typed))
  watch(text, keep, { flush: 'sync' })
  watch(stored, (now, before) => {
    if (text.value === before) text.value = now
    else if (text.value === now) kept.clear()
  })
  return text
}
