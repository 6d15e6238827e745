import { pastedCells } from './pastedCells'
import { copy, readable, type FlowEditor } from './sheetEditor'
import { useSheetClipboard } from './useSheetClipboard'
import type { useSheetEdits } from './useSheetEdits'
import { readClipboard, type ClipContent } from '@/platform/clipboard'
import { toast } from '@/platform/dialogs'
import { findCell } from '@/sheets/core/cells'
import { flowClipText } from '@/sheets/core/clipText'
import type { CellChanges } from '@/sheets/core/model'

/** Copying and pasting whole flow sheets, their rows and single cells. */
export function useFlowClipboard(editor: FlowEditor, { write }: ReturnType<typeof useSheetEdits>) {
  /** Flow sheets take texts only: their colours belong to the template. */
  const fill = (changes: CellChanges, done = '已粘贴') =>
    write(new Map([...changes].map(([key, { html }]) => [key, { html }])), done, true)

  const copyCell = (key: string) => copy(flowClipText(findCell(readable(editor), key)!))

  async function pasteCell(key: string, given?: ClipContent) {
    const pasted = pastedCells(editor.sheet(), key, given ?? (await readClipboard()))
    if (pasted) await fill(pasted.cells, pasted.done)
    else toast('无可粘贴内容')
  }

  return { ...useSheetClipboard(editor, { fill }), copyCell, pasteCell }
}
