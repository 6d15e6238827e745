import { shallowRef, type ShallowRef } from 'vue'
import { mergeValues } from './mergeValues'
import { writePart } from './parts'
import type { WholeContent } from './wholeDocument'

export interface JsonContent<T> extends WholeContent {
  /** What the document says now. */
  readonly value: Readonly<ShallowRef<T>>
  change(edit: (value: T) => T): void
}

interface Kept<T> {
  readonly known: T
  readonly value: T
  readonly sent?: T
}

/** A document whose text is one record, which is never changed in place. */
export function jsonContent<T extends object>(
  text: string,
  read: (text: string) => T,
  changed: () => void,
): JsonContent<T> {
  /** What is stored, as far as this phone knows. */
  let known = read(text)
  const value = shallowRef(known) as ShallowRef<T>

  /** What is on its way, or went without an answer. */
  let sent: T | undefined

  return {
    value,
    change(edit) {
      value.value = edit(value.value)
      if (value.value !== known) changed()
    },
    get unsaved() {
      return value.value !== known
    },
    write: () => writePart(value.value),
    sending() {
      const sending = (sent = value.value)
      return () => {
        known = sending
        sent = undefined
      }
    },
    take(newer) {
      const theirs = read(newer)
      const isTyped = value.value !== known
      value.value = isTyped ? mergeValues(known, value.value, theirs, sent) : theirs
      known = theirs
      sent = undefined
    },
    backup: () => value.value,
    bringBack(state) {
      value.value = state as T
      changed()
    },
    keep: (): Kept<T> => ({ known, value: value.value, sent }),
    restore(kept) {
      const { known: before, value: mine, sent: last } = kept as Kept<T>
      value.value = mergeValues(before, mine, known, last)
    },
  }
}
