import { onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import { pastedContent, readClipboard } from '@/platform/clipboard'
import { confirmed } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { allCells, placeOf } from '@/sheets/core/cells'
import type { CellChange } from '@/sheets/core/model'
import { withoutFormats } from '@/sheets/core/ops'
import { closeOpenCell, isCellOpen, type OpenCell } from '@/sheets/ui/useOpenCell'
import { menuItem, type Item } from './menus'
import type { GridEditor } from './sheetEditor'
import type { useDragSort } from './useDragSort'
import type { useGridClipboard } from './useGridClipboard'
import { useSelection } from './useSelection'
import type { useSheetEdits } from './useSheetEdits'
import { shownOwner, useWayBack } from './useWayBack'

interface Parts {
  editor: GridEditor
  edits: ReturnType<typeof useSheetEdits>
  clipboard: ReturnType<typeof useGridClipboard>
  cell: OpenCell
  root: Readonly<Ref<HTMLElement | null>>
  sorting: ReturnType<typeof useDragSort>
  /** The colour of the sheet's labels. */
  color: () => string
}

/** Whose it was last: until somebody writes, the keys for the way back still mean that sheet. */
let lastOwner: symbol | undefined

/** What is done with several cells at once, by the bar or by keys, and how to take it back. */
export function useBatch({ editor, edits, clipboard, cell, root, sorting, color }: Parts) {
  const showcolor = ref(false)
  function unselect() {
    clear()
    showcolor.value = false
  }
  const { owner, isShown, show, acts: wayBack } = useWayBack(edits, unselect)
  const { selectedCells, begin, updateSelection, copied, clear } = useSelection(editor, root, {
    started() {
      closeOpenCell()
      show()
    },
    isBusy: sorting.isDragging,
  })

  watch(isShown, (shown) => (shown ? (lastOwner = owner) : unselect()), { flush: 'sync' })
  watch(isCellOpen, (isOpen) => isOpen && (lastOwner = undefined))
  // The palette of an open cell goes with it.
  watch(cell.key, () => selectedCells.value.size || (showcolor.value = false))

  async function handleDeleteEvent() {
    const keys = selectedCells.value
    const question = { title: '确认删除', content: '确定要删除选中内容吗？' }
    if (keys.size > 1 && !(await confirmed(question))) return
    // Colours go with the text, except that of labels.
    const emptied = allCells(editor.sheet())
      .filter(({ key }) => keys.has(key))
      .map(({ key, bg }): [string, CellChange] => [
        key,
        { html: '', link: '', bg: bg === color() ? bg : '#fff' },
      ])
    await edits.write(new Map(emptied), '删除成功')
  }

  async function paste() {
    const [first] = selectedCells.value
    if (first) await clipboard.pasteCell(first, await readClipboard(), 'selected')
  }

  /** Title, summaries, heads outside the rows and the middle of circles have no ground of their own. */
  function hasGround(key: string): boolean {
    if (!key) return false
    const sheet = editor.sheet()
    const place = placeOf(sheet, key)
    if (place) return sheet.kind !== 'luoxuan' || place.col > 0
    const is = (one: { key: string } | null) => one?.key === key
    return sheet.totals.some(is) || sheet.layers.some(({ head }) => is(head))
  }

  async function setcolor(bg: string) {
    const keys = selectedCells.value.size ? [...selectedCells.value] : [cell.key.value]
    // A single cell loses the colour of its text, which may not be readable on the new ground.
    const look: CellChange = keys.length > 1 ? { bg } : { bg, color: '' }
    showcolor.value = keys.length > 1
    await edits.restyle(new Map(keys.map((key) => [key, look])))
  }

  const acts = {
    copy() {
      copied()
      return clipboard.handleCopyEvent(selectedCells.value)
    },
    cut: () => clipboard.handleCutEvent(selectedCells.value),
    paste,
    colour: () => (showcolor.value = !showcolor.value),
    clear: () =>
      clipboard.clearCustomContent('清除格式', () =>
        withoutFormats(editor.sheet(), selectedCells.value),
      ),
    delete: handleDeleteEvent,
    ...wayBack,
  }

  function actOf(event: KeyboardEvent): keyof typeof acts | undefined {
    const key = event.key.toLowerCase()
    if (key === 'escape') return 'close'
    if (key === 'delete' || key === 'backspace') {
      return selectedCells.value.size > 1 ? 'delete' : undefined
    }
    if (!event.ctrlKey && !event.metaKey) return undefined
    if (key === 'z') return event.shiftKey ? 'redo' : 'undo'
    if (key === 'y') return 'redo'
    if (!selectedCells.value.size) return undefined
    return ({ x: 'cut', c: 'copy' } as const)[key]
  }

  /** Something happens to the selection: not inside a text, in a menu over the sheet or on another page. */
  function isForCells({ target }: Event, isWayBack = false): boolean {
    const isMeant = isShown.value || (isWayBack && !shownOwner.value && lastOwner === owner)
    if (!isMeant || root.value?.closest('[inert]')) return false
    if (!(target instanceof Element)) return true
    const dialog = target.closest('dialog')
    return (
      !target.closest('input, textarea, [contenteditable="true"]') &&
      (!dialog || dialog.contains(root.value))
    )
  }

  /** Keys for the selection. Those pressed in a text belong to it. */
  function handleKeydown(event: KeyboardEvent) {
    const name = actOf(event)
    if (!name || !isForCells(event, name === 'undo' || name === 'redo')) return
    event.preventDefault()
    void acts[name]()
  }

  /** The paste key brings the content along; nobody has to allow reading the clipboard. */
  function handlePasteText(event: ClipboardEvent) {
    const [first] = selectedCells.value
    if (!first || !isForCells(event)) return
    event.preventDefault()
    void clipboard.pasteCell(first, pastedContent(event), 'selected')
  }

  onMounted(() => {
    document.addEventListener('keydown', handleKeydown)
    document.addEventListener('paste', handlePasteText)
  })
  onBeforeUnmount(() => {
    document.removeEventListener('keydown', handleKeydown)
    document.removeEventListener('paste', handlePasteText)
  })

  return {
    selectedCells,
    isShown,
    showcolor,
    updateSelection,
    isSelecting: () => selectedCells.value.size > 0,
    hasGround,
    setbgcolor: () => (showcolor.value = !showcolor.value),
    setcolor,
    handleKeydown,
    handlePasteText,
    act: (name: keyof typeof acts) => void acts[name](),
    /** What is selected together with a cell, or the cell alone. */
    meant: (key: string): Iterable<string> =>
      selectedCells.value.has(key) ? selectedCells.value : [key],
    /** A thumb begins a selection here and taps where it ends. */
    select(key: string): Item[] {
      const place = placeOf(editor.sheet(), key)
      const isCell = place && place.col > 0 && editor.sheet().kind !== 'luoxuan'
      if (!isCell || !editor.ways.selects || !globalData.configData.batchOperate) return []
      return [menuItem('多选', 'choose1', () => begin(key))]
    },
  }
}
