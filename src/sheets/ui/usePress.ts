import { onMounted, type Ref } from 'vue'
import { onLongPress } from '@/ui/longPress'
import { cellKeyAt, type CellTap } from './tap'

/**
 * Half a second on a cell, with a finger or the mouse. Moving sideways ends it, and so does a page
 * that scrolls; inside the open editor the phone selects text as everywhere.
 */
export function usePress(
  sheet: Readonly<Ref<HTMLElement | null | undefined>>,
  pressed: (tap: CellTap) => void,
) {
  onMounted(() => {
    const press = ({ x, y, target }: { x: number; y: number; target: Element }) => {
      const key = cellKeyAt(target)
      if (key) pressed({ key, x, y })
    }
    onLongPress(sheet.value!, press, { mouse: true, drift: true })
  })
}
