import { computed, onMounted, provide, watch, watchPostEffect } from 'vue'
import { toast } from '@/platform/dialogs'
import { store as session } from '@/session/store'
import { isPlaceholder } from '@/sheets/core/cellHtml'
import { cellsLike, findCell } from '@/sheets/core/cells'
import type { Sheet } from '@/sheets/core/model'
import type { SheetStore } from '@/sheets/store/sheetStore'
import { loadCellEditor } from '@/sheets/ui/cellEditor'
import type { Reader } from '@/sheets/ui/cellLook'
import type { Formats, Typed } from '@/sheets/ui/RichCell.vue'
import type { SheetParam } from '@/sheets/ui/sheetParam'
import type { CellTap } from '@/sheets/ui/tap'
import { openCellLink, sheetParamKey } from '@/sheets/ui/useCellTaps'
import { closeOpenCell, useOpenCell } from '@/sheets/ui/useOpenCell'
import type { EditorWays } from './editorWays'
import type { Item } from './menus'
import {
  FOREIGN_PICTURE,
  mayWrite,
  notePictures,
  REFUSED,
  takesPicture,
  type SheetEditor,
} from './sheetEditor'
import { useCellPictures } from './useCellPictures'
import { useSheetEdits } from './useSheetEdits'
import { useSheetFrame } from './useSheetFrame'

/** What every editor gets from its host. */
export interface EditorProps<S extends Sheet = Sheet> {
  readonly sheet: S
  readonly store: SheetStore
  readonly param: SheetParam
  readonly biaoId: string
  readonly loc: string
  readonly fromGame?: boolean
}

/** What grids and flow sheets do in their own way. */
interface Uses {
  /** Stores what was typed into a cell; by default its text alone. */
  write?: (key: string, typed: Typed) => void
  /** Formats that new text in a cell begins with. */
  begin?: (key: string) => Formats | undefined
  /** What a long press on a cell or label offers while the sheet may be edited. */
  menuAt: (key: string) => Item[]
  summaryName?: () => string
  /** Why a cell stays closed, in words; by default everybody who may edit can open it. */
  closed?: (key: string) => string
  opened: (tap: CellTap) => void
  menuOpened: () => void
}

/** What all editors of sheets do alike: who may write where, typing, and what lies around the sheet. */
export function useSheetEditor<S extends Sheet, W extends EditorWays>(
  props: EditorProps<S>,
  ways: W,
  own: Uses,
) {
  const reader = computed<Reader>(() => ({ uid: session.uid, owner: props.param.owner }))
  const editor: SheetEditor<S, W> = {
    ways,
    mayEdit: () => props.param.editEnable,
    sheet: () => props.sheet,
    store: () => props.store,
    reader: () => reader.value,
    isOwnersToDelete: ways.ownerDeletes,
    closed: (key) => own.closed?.(key) || (props.store.isTaken?.(key) ? REFUSED : ''),
  }
  const { write = (key, { html }) => props.store.edit(key, { html }) } = own
  const menusOf = (key: string) => (props.param.editEnable ? own.menuAt(key) : [])

  const cell = useOpenCell({
    typed(key, typed) {
      // The text of the template stays until something takes its place.
      const isUntouched = () => isPlaceholder(findCell(props.sheet, key)?.html ?? '')
      if (typed.text === '\n' && isUntouched()) return
      write(key, typed)
      if (ways.mentions) void frame.mentions.look()
    },
    files: (files) => void pictures.insertPicture(files),
    // The words beside it stay.
    takesPicture(address) {
      const isTaken = takesPicture(editor, address)
      if (!isTaken) toast(FOREIGN_PICTURE)
      return isTaken
    },
    hasMenu: (key) => menusOf(key).length > 0,
    begin: own.begin,
  })
  const pictures = useCellPictures(editor, () => cell)
  const edits = useSheetEdits(editor)
  const frame = useSheetFrame({ ...own, editor, cell, edits, pictures, props })
  provide(sheetParamKey, () => props.param)

  watchPostEffect(() => void (editor.mayEdit() && loadCellEditor().catch(() => {})))

  // Whoever was slower in an empty cell goes on in another one.
  watch(
    () => !!props.sheet && !!cell.key.value && !!props.store.isTaken?.(cell.key.value),
    (isTaken) => {
      if (!isTaken) return
      cell.close()
      toast('其他人正在修改，请在别的单元格输入')
    },
  )

  function mayEdit() {
    if (!props.param.editEnable)
      toast(ways.refusal ?? '请打开编辑', { icon: 'fail', duration: 1000 })
    return props.param.editEnable
  }

  /** Opens a cell that this person may write in. */
  function modify(tap: CellTap) {
    const tapped = findCell(props.sheet, tap.key)
    if (!tapped) return closeOpenCell() // the label of a row
    if (!props.param.editEnable && ways.readerTap === 'follows') {
      if (tapped.link) openCellLink(props.param, tapped)
      return
    }
    if (!mayEdit()) return
    const reason = editor.closed(tap.key)
    if (reason) return toast(reason)
    if (!mayWrite(editor, [tap.key])) return
    loadCellEditor().catch(() => toast('没有连上，请稍后再试'))
    notePictures(editor, [tapped])
    own.opened(tap)
    cell.open(tap)
  }

  /** Tab leads to the next cell, as in any table, and Escape out of it. */
  function leaveByKey(event: KeyboardEvent) {
    const { key, shiftKey, target } = event
    const isPlain = !event.ctrlKey && !event.altKey && !event.metaKey
    if (!isPlain || !cell.key.value || !(target as Element).closest('.cell.open')) return
    if (key === 'Escape') return cell.close()
    if (key !== 'Tab') return
    const elementOf = (next: string) =>
      next && frame.root.value!.querySelector(`[data-k="${CSS.escape(next)}"]`)
    const keys = cellsLike(props.sheet, cell.key.value).map((one) => one.key)
    const shown = keys.filter((one) => elementOf(one) && !editor.closed(one))
    event.preventDefault()
    event.stopPropagation()
    // A text for itself gets an indent; a tab would be stored as a mere blank.
    if (shown.length < 2) return shiftKey || cell.editor.value?.insertText('\u3000\u3000')
    const next = shown[shown.indexOf(cell.key.value) + (shiftKey ? -1 : 1)]
    if (!next) return
    const { right, bottom, top } = (elementOf(next) as Element).getBoundingClientRect()
    modify({ key: next, x: right - 2, y: bottom - 2, top })
  }
  onMounted(() => frame.root.value!.addEventListener('keydown', leaveByKey, true))

  return { editor, reader, cell, edits, frame, menusOf, mayEdit, modify }
}
