import { nextTick, shallowRef, watch } from 'vue'
import { showActionSheet } from '@/platform/dialogs'
import { ownTenant, studyEdition } from '@/settings/settings'
import { isGrid } from '@/sheets/core/cells'
import type { SheetParam } from '@/sheets/ui/sheetParam'
import type { CellTap } from '@/sheets/ui/tap'
import { useMentions } from '@/sheets/ui/useMentions'
import { closeOpenCell, type OpenCell } from '@/sheets/ui/useOpenCell'
import { useSheetPicture } from '@/sheets/ui/useSheetPicture'
import { holdInPlace } from '@/sheets/ui/useVisibleCaret'
import type { Item } from './menus'
import type { SheetEditor } from './sheetEditor'
import type { useCellPictures } from './useCellPictures'
import type { useSheetEdits } from './useSheetEdits'
import { useSheetReading } from './useSheetReading'

interface ContextMenu {
  showCustomMenu(at: {
    menuCount: number
    clientX: number
    clientY: number
    hasChildren: boolean
  }): Promise<void>
  closeMenu(): void
}

interface Surroundings {
  editor: SheetEditor
  cell: OpenCell
  edits: ReturnType<typeof useSheetEdits>
  pictures: ReturnType<typeof useCellPictures>
  props: { readonly param: SheetParam; readonly biaoId: string; readonly loc: string }
  summaryName?: () => string
  menuOpened: () => void
}

/** What lies around the sheet of every editor; `SheetFrame` draws it. */
export function useSheetFrame(around: Surroundings) {
  const { editor, cell, edits, pictures, props, summaryName, menuOpened } = around
  const root = shallowRef<HTMLElement | null>(null)
  /** Where a second sheet is drawn while a picture is made. */
  const stage = shallowRef<HTMLElement | null>(null)
  const contextMenu = shallowRef<ContextMenu | null>(null)
  const menuItems = shallowRef<Item[]>([])

  // Where others add or move columns, the open cell may be put elsewhere, and the phone takes that for
  // the end of writing.
  watch(editor.sheet, async () => {
    const open = document.activeElement?.closest('.cell.open')
    if (!open || !root.value?.contains(open)) return
    const putBack = holdInPlace(open)
    await nextTick()
    putBack()
    if (!cell.editor.value) cell.close() // somebody deleted it
    else if (!open.contains(document.activeElement)) cell.editor.value.focus()
  })

  function showCustomMenu({ x, y }: { x: number; y: number }, items: Item[]) {
    if (!items.length) return
    closeOpenCell() // also one of another sheet
    menuItems.value = items
    const hasChildren = items.some(({ children }) => !!children?.length)
    void contextMenu.value!.showCustomMenu({
      menuCount: items.length,
      clientX: x,
      clientY: y,
      hasChildren,
    })
    menuOpened()
  }

  /** A menu at the bottom of the screen; an entry with more of them opens the next. */
  async function showActions(items: Item[], title = ''): Promise<unknown> {
    const labels = items.map(({ label }) => label)
    const item = items[await showActionSheet(labels, title).catch(() => -1)]
    return item?.children ? showActions(item.children, item.label) : item?.handler?.()
  }

  function showCellMenu(tap: CellTap, items: Item[]) {
    if (!items.length || !editor.ways.lowMenus.includes(editor.sheet().kind)) {
      return showCustomMenu(tap, items)
    }
    closeOpenCell()
    void showActions(items)
  }

  return {
    asksAi: editor.ways.tells.includes('onAskAi'),
    hasSymbols: ownTenant === studyEdition || (!!props.param.isEdu && isGrid(editor.sheet())),
    isPlain: !!editor.ways.isPlain,
    /** Pictures are put in by a menu of its own. */
    hasPictureMenu: !!editor.ways.pictures,
    cell,
    selectPhoto: pictures.selectPhoto,
    root,
    stage,
    contextMenu,
    menuItems,
    showCustomMenu,
    showCellMenu,
    closeCustomMenu: () => contextMenu.value?.closeMenu(),
    mentions: useMentions(cell, isGrid(editor.sheet()) ? 'fc' : 'ls', () => props.param),
    picture: useSheetPicture(stage),
    reading: useSheetReading(editor, {
      root,
      name: () => props.biaoId,
      summaryName,
      loc: () => props.loc,
    }),
    undo: () => cell.editor.value?.undo() || edits.handleUndo(),
    redo: () => cell.editor.value?.redo() || edits.handleRedo(),
  }
}

export type SheetFrame = ReturnType<typeof useSheetFrame>
