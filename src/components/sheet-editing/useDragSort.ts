import { onBeforeUnmount, onMounted, shallowRef, type Ref } from 'vue'
import { windowSize } from '@/platform/system'
import { cellKeyAt } from '@/sheets/ui/tap'
import type { SheetEditor } from './sheetEditor'
import { canDrag, dropEdit } from './sortable'
import type { useSheetEdits } from './useSheetEdits'

const WIDE = 1050
/** Where everything can be dragged, a window is this much wider than high. */
const LANDSCAPE = 1.3

/** On wide screens a mouse drags rows, layers and columns by their heads to another place. */
export function useDragSort(
  { sheet, ways: { dragsAll = false } }: SheetEditor,
  { change }: ReturnType<typeof useSheetEdits>,
  { root, mayEdit }: { root: Readonly<Ref<HTMLElement | null>>; mayEdit: () => boolean },
) {
  /** Class names of the head that is dragged and of the one whose place it would take. */
  const marks = shallowRef<ReadonlyMap<string, string>>(new Map())
  let key = ''
  let target = ''

  const canStart = (event: PointerEvent) =>
    event.pointerType === 'mouse' &&
    event.button === 0 &&
    windowSize.width >= WIDE &&
    (!dragsAll || windowSize.width >= LANDSCAPE * windowSize.height) &&
    mayEdit() &&
    !(event.target as Element).closest('[contenteditable="true"]')

  function press(event: PointerEvent) {
    const pressed = cellKeyAt(event.target)
    key = pressed && canStart(event) && canDrag(sheet(), pressed, dragsAll) ? pressed : ''
  }

  function drag(event: PointerEvent) {
    if (!key) return
    const over = cellKeyAt(event.target)
    if (over === target || (!target && over === key)) return
    target = over
    const isPlace = !!dropEdit(sheet(), key, over, dragsAll)
    marks.value = new Map([[key, 'dragged'], ...(isPlace ? ([[over, 'place']] as const) : [])])
  }

  function drop() {
    const edit = key && target ? dropEdit(sheet(), key, target, dragsAll) : undefined
    key = ''
    target = ''
    if (marks.value.size) marks.value = new Map()
    if (edit) void change(edit)
  }

  onMounted(() => {
    root.value!.addEventListener('pointerdown', press)
    root.value!.addEventListener('pointermove', drag)
    addEventListener('pointerup', drop)
  })
  onBeforeUnmount(() => removeEventListener('pointerup', drop))

  return { marks, isDragging: () => key !== '' }
}
