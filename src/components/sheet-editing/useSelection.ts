import type { GridEditor } from './sheetEditor'
import { onMounted, shallowRef, type Ref } from 'vue'
import { globalData } from '@/settings/globalData'
import { cellsBetween, placeOf } from '@/sheets/core/cells'
import { cellKeyAt } from '@/sheets/ui/tap'

interface Listener {
  started: () => void
  /** The mouse does something else. */
  isBusy: () => boolean
}

/**
 * Several cells at once. A mouse drags over them; a thumb begins in the menu of a cell and taps where
 * the selection ends. Once that was copied, it taps where to paste.
 */
export function useSelection(
  { sheet, ways }: GridEditor,
  root: Readonly<Ref<HTMLElement | null>>,
  { started, isBusy }: Listener,
) {
  const selectedCells = shallowRef<ReadonlySet<string>>(new Set())
  let startCell = ''
  /** What clicks move in a selection that was begun in a menu. */
  let moves: 'end' | 'all' | undefined

  function select(keys: readonly string[]) {
    selectedCells.value = new Set(keys)
    if (keys.length) started()
  }

  /** Selects from where it began to this cell. */
  function updateSelection(key: string) {
    if (moves === 'all') startCell = key
    const from = placeOf(sheet(), startCell)
    const to = placeOf(sheet(), key)
    const keys = from && to ? cellsBetween(sheet(), from, to) : []
    if (keys.length) select(keys)
  }

  function begin(key: string) {
    moves = 'end'
    startCell = key
    updateSelection(key)
  }

  /** What was selected is copied: the next click chooses the cell to paste into. */
  function copied() {
    if (moves) moves = 'all'
  }

  function clear() {
    moves = undefined
    select([])
  }

  let pressed = ''
  function drag(event: PointerEvent) {
    if (!(event.buttons & 1) || !pressed || isBusy()) return
    const key = cellKeyAt(event.target)
    if (!key || moves || (key === pressed && !selectedCells.value.size)) return
    startCell = pressed
    updateSelection(key)
  }

  onMounted(() => {
    if (!ways.selects || !globalData.configData.batchOperate) return
    root.value!.addEventListener('pointerdown', ({ pointerType, button, target }) => {
      const isText = target instanceof Element && target.closest('[contenteditable="true"]')
      pressed = pointerType === 'mouse' && !isText ? cellKeyAt(target) : ''
      // The right button opens a menu for what is selected.
      if (pressed && !moves && !(button === 2 && selectedCells.value.has(pressed))) select([])
    })
    root.value!.addEventListener('pointermove', drag)
  })

  return { selectedCells, begin, updateSelection, copied, clear }
}
