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
  readonly sent?: readonly T[]
}

const textsIn = (value: unknown): string[] => {
  if (typeof value === 'string') return [value]
  return value && typeof value === 'object' ? Object.values(value).flatMap(textsIn) : []
}

/** The texts of what was kept that nobody has stored. */
export function leftWords(kept: unknown): string[] {
  const { known, value } = kept as Kept<unknown>
  const stored = new Set(textsIn(known))
  return textsIn(value).filter((text) => !stored.has(text))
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

  /** What is on its way, and all that went without an answer since something was heard. */
  let sent: readonly T[] = []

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
      const sending = value.value
      sent = [...sent.filter((one) => one !== sending), sending]
      return () => {
        known = sending
        sent = []
      }
    },
    take(newer) {
      const theirs = read(newer)
      const isTyped = value.value !== known
      value.value = isTyped ? mergeValues(known, value.value, theirs, sent) : theirs
      known = theirs
      sent = []
    },
    backup: () => value.value,
    bringBack(state) {
      value.value = state as T
      changed()
    },
    keep: (): Kept<T> => ({ known, value: value.value, sent }),
    restore(kept, isSame) {
      const { known: before, value: mine, sent: late = [] } = kept as Kept<T>
      const left = [late].flat() as T[] // builds before this one kept the last alone
      if (!isSame) return void (value.value = mergeValues(before, mine, known, left))
      // The page may have begun with a copy that is older than what was left here.
      known = before
      value.value = mine
      sent = left
    },
  }
}
