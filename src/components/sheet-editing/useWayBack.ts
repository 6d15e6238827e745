import { computed, onBeforeUnmount, shallowRef, watch } from 'vue'
import { isCellOpen } from '@/sheets/ui/useOpenCell'
import { later } from '@/text/later'
import type { useSheetEdits } from './useSheetEdits'

/** After a change the way back stays at hand this long. */
export const STAYS = 10_000

/** Whose bar is shown: one sheet at a time has it, and keys mean its cells. */
export const shownOwner = shallowRef<symbol>()

/** The bar of a sheet in which nothing is selected: it takes back what a paste or an exchange replaced. */
export function useWayBack(edits: ReturnType<typeof useSheetEdits>) {
  const owner = Symbol('bar')
  const isShown = computed(() => shownOwner.value === owner)
  const hiding = later(STAYS)

  function close() {
    if (isShown.value) shownOwner.value = undefined
  }
  function show() {
    shownOwner.value = owner
    hiding(close)
  }
  watch(edits.changes, show)
  watch(isCellOpen, (isOpen) => isOpen && close())
  onBeforeUnmount(close)

  function act(name: string) {
    if (name === 'close') return close()
    show()
    void (name === 'undo' ? edits.handleUndo() : edits.handleRedo())
  }
  return { isShown, act }
}
