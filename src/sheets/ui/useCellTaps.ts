import { onMounted, type Ref } from 'vue'
import { openTarget } from '@/platform/pages'
import { cellKeyAt, type CellTap } from './tap'
import { usePress } from './usePress'

export interface TapListener {
  tap: (tap: CellTap) => void
  press: (tap: CellTap) => void
  /** The mark of a linked cell was tapped. */
  link?: (key: string) => void
}

/** Tells apart what a finger on a sheet means. Gives the listener for its clicks. */
export function useCellTaps(
  sheet: Readonly<Ref<HTMLElement | null | undefined>>,
  { tap, press, link }: TapListener,
) {
  usePress(sheet, press)
  // The open cell keeps the focus until the next one takes it: in between a phone would close its keyboard.
  const keepFocus = (event: MouseEvent) => {
    const target = event.target as Element
    const isWriting = document.activeElement?.closest('.cell.open')
    if (isWriting && cellKeyAt(target) && !target.closest('[contenteditable]')) {
      event.preventDefault()
    }
  }
  onMounted(() => sheet.value!.addEventListener('mousedown', keepFocus))
  return (event: MouseEvent) => {
    const target = event.target as Element
    const key = cellKeyAt(target)
    if (!key || target.closest('[contenteditable]')) return
    const place = { key, x: event.clientX, y: event.clientY }
    const anchor = target.closest('a')
    if (target.closest('.cell-menu')) press(place)
    else if (anchor) {
      event.preventDefault()
      openTarget(anchor.getAttribute('href') ?? '')
    } else if (target.closest('.opens')) link?.(key)
    else tap(place)
  }
}
