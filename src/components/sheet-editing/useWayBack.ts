import { computed, onBeforeUnmount, shallowRef, watch } from 'vue'
import { isCellOpen } from '@/sheets/ui/useOpenCell'
import { later } from '@/text/later'
import type { useSheetEdits } from './useSheetEdits'

/** After a change the way back stays at hand this long. */
const STAYS = 10_000

/** Whose bar is shown: one sheet at a time has it, and keys mean its cells. */
export const shownOwner = shallowRef<symbol>()

/**
 * The bar of a sheet: it takes back what a paste or an exchange replaced. `changed` is called when something was,
 * and nothing is selected any more.
 */
export function useWayBack(edits: ReturnType<typeof useSheetEdits>, changed = () => {}) {
  const owner = Symbol('bar')
  const isShown = computed(() => shownOwner.value === owner)
  const hiding = later(STAYS)

  function close() {
    if (isShown.value) shownOwner.value = undefined
  }
  function offer() {
    changed()
    shownOwner.value = owner
    hiding(close)
  }
  watch(edits.changes, offer)
  watch(isCellOpen, (isOpen) => isOpen && close())
  onBeforeUnmount(close)

  /** After a step back there is as much time for the next one, or for coming back. */
  function turn(way: () => Promise<unknown>) {
    offer()
    return way()
  }
  const acts = {
    undo: () => turn(edits.handleUndo),
    redo: () => turn(edits.handleRedo),
    close,
  }
  return {
    owner,
    isShown,
    /** Shows the bar until it is closed. */
    show() {
      shownOwner.value = owner
      hiding.cancel()
    },
    acts,
    /** Of a bar that offers nothing else. */
    act: (name: string) => void acts[name as keyof typeof acts](),
  }
}
