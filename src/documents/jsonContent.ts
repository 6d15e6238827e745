import { shallowRef, type ShallowRef } from 'vue'
import { isSame, mergeValues } from '@/sheets/core/mergeValues'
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
  readonly sent?: readonly Partial<T>[]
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

  /** What differed in all that went without an answer since something was heard: one may have arrived. */
  let sent: readonly Partial<T>[] = []
  function remember(value: T) {
    const changed = Object.entries(value).filter(
      ([name, one]) => !isSame(one, known[name as keyof T]),
    )
    const news = Object.fromEntries(changed) as Partial<T>
    if (!sent.some((one) => isSame(one, news))) sent = [...sent, news]
  }

  function takeIn(theirs: T) {
    const isTyped = value.value !== known
    value.value = isTyped ? mergeValues(known, value.value, theirs, sent as readonly T[]) : theirs
    known = theirs
    sent = []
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
      const sending = value.value
      remember(sending)
      return () => {
        known = sending
        sent = []
      }
    },
    take: (newer) => takeIn(read(newer)),
    backup: () => value.value,
    bringBack(state) {
      value.value = state as T
      changed()
    },
    keep: (): Kept<T> => ({ known, value: value.value, sent }),
    restore(kept, isOld) {
      const { known: before, value: mine, sent: late = [] } = kept as Kept<T>
      const [newest, shown, earlier] = [known, value.value, sent]
      known = before
      value.value = mine
      sent = [late].flat() as Partial<T>[] // builds before this one kept the last alone
      remember(mine) // a page that closed may have sent what it left, after it was kept
      // Else the page began with a copy, which may be older than what was left here.
      if (isOld) return
      takeIn(shown) // with what another window left
      known = newest
      sent = earlier
    },
  }
}
