import { shallowRef, type ShallowRef } from 'vue'
import { mergeValues } from '@/text/mergeValues'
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

  function join(before: T, mine: T, theirs: T) {
    known = theirs
    value.value = mine === before ? theirs : mergeValues(before, mine, theirs)
  }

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
      const sent = value.value
      return () => void (known = sent)
    },
    take: (newer) => join(known, value.value, read(newer)),
    backup: () => value.value,
    bringBack(state) {
      value.value = state as T
      changed()
    },
    keep: (): Kept<T> => ({ known, value: value.value }),
    restore(kept) {
      const { known: before, value: mine } = kept as Kept<T>
      value.value = mergeValues(before, mine, known)
    },
  }
}
