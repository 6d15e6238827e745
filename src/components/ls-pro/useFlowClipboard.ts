/*
 * Copies flow sheets, rows and cells as text and pastes them back. What is copied comes from
 * `readable(editor)`, while a paste finds its cells in the sheet itself. A whole sheet goes in
 * through the store's `replace`; rows and cells go through `fill`, which passes on nothing but the
 * html of each change.
 */
import {
  copy,
  mayPaste,
  readable,
  tell,
  type SheetEditor,
} from '@/components/sheet-editing/sheetEditor'
import { pastedCells } from '@/components/sheet-editing/pastedCells'
import type { useSheetEdits } from '@/components/sheet-editing/useSheetEdits'
import { readClipboard, type ClipContent } from '@/platform/clipboard'
import { toast } from '@/platform/dialogs'
import { setStorage } from '@/platform/storage'
import { findCell, isGrid } from '@/sheets/core/cells'
import {
  flowClipText,
  lineOf,
  pasteLine,
  readClip,
  rowClipText,
  sheetClipText,
  type Line,
} from '@/sheets/core/clipText'
import type { CellChanges, ColumnSheet } from '@/sheets/core/model'

export type FlowEditor = SheetEditor<ColumnSheet>

/** Copying and pasting whole flow sheets, their rows and single cells. */
export function useFlowClipboard(editor: FlowEditor, { write }: ReturnType<typeof useSheetEdits>) {
  const { sheet, store } = editor

  /** Flow sheets take texts only: their colours belong to the template. */
  const fill = (changes: CellChanges, done = '已粘贴') =>
    write(new Map([...changes].map(([key, { html }]) => [key, { html }])), done, true)

  async function copyBiao() {
    const text = sheetClipText(readable(editor), 'field')
    // Sheets and rows are also put in storage under `copyData`, with the same text as on the
    // clipboard; single cells are not.
    setStorage('copyData', text)
    await copy(text)
  }

  async function pasteBiao() {
    if (!(await mayPaste())) return
    const clip = readClip((await readClipboard()).text)
    // Text that isn't a clip and a clip of a row both end here. A grid is refused next, since this
    // editor holds sheets made of columns.
    if (clip?.type !== 'sheet') return toast('无可粘贴内容')
    if (isGrid(clip.sheet)) return toast('不能粘贴分层分类表')
    tell(await store().replace(sheet().title.key, clip.sheet), '已粘贴')
  }

  async function copyOneRow(line: Line) {
    const text = rowClipText(lineOf(readable(editor), line), 'content')
    setStorage('copyData', text)
    await copy(text)
  }

  async function pasteOneRow(line: Line) {
    if (!(await mayPaste())) return
    const clip = readClip((await readClipboard()).text)
    if (clip?.type !== 'row') return toast('无可粘贴内容')
    // The pressed line decides where the cells go. The clip need not come from the same line, so
    // copied heads can be pasted into the flows.
    await fill(pasteLine(lineOf(sheet(), line), clip.cells))
  }

  // The key has to belong to a cell of the sheet, as the result of the search is used unchecked.
  const copyCell = (key: string) => copy(flowClipText(findCell(readable(editor), key)!))

  async function pasteCell(key: string, given?: ClipContent) {
    // Content that the caller hands over is used as it is, and the clipboard is then not read.
    const pasted = pastedCells(sheet(), key, given ?? (await readClipboard()))
    if (pasted) await fill(pasted.cells, pasted.done)
    else toast('无可粘贴内容')
  }

  return { copyBiao, pasteBiao, copyOneRow, pasteOneRow, copyCell, pasteCell }
}
