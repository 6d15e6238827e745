import { pastedWithLook, type PasteWay } from './pastedCells'
import { copy, pasteSheet, readable, type FlowEditor } from './sheetEditor'
import { useSheetClipboard } from './useSheetClipboard'
import type { useSheetEdits } from './useSheetEdits'
import { readClipboard, type ClipContent } from '@/platform/clipboard'
import { toast } from '@/platform/dialogs'
import { allCells, findCell, isGrid } from '@/sheets/core/cells'
import { flowClipText } from '@/sheets/core/clipText'
import type { CellChanges, Sheet } from '@/sheets/core/model'

/** Copying and pasting whole flow sheets, their rows and single cells. */
export function useFlowClipboard(editor: FlowEditor, { write }: ReturnType<typeof useSheetEdits>) {
  /** Flow sheets take texts only: their colours belong to the template. */
  async function fill(changes: CellChanges, done = '已粘贴') {
    const reason = [...changes.keys()].map(editor.closed).find(Boolean)
    if (reason) return toast(reason)
    await write(new Map([...changes].map(([key, { html }]) => [key, { html }])), done, true)
  }

  /** Puts the texts of a copied sheet into this one, but not over what only others may change. */
  async function putTexts(copied: Sheet) {
    const sheet = editor.sheet()
    if (isGrid(copied)) return toast('无可粘贴内容')
    if (copied.columns.length !== sheet.columns.length) return toast('列数必须相同才能粘贴')
    const texts = allCells(copied)
    const cells = allCells(sheet).map(({ key }, at) => [key, { html: texts[at]!.html }] as const)
    const open = cells.filter(([key]) => !editor.closed(key))
    const done = open.length < cells.length ? '已粘贴，其他人写的内容没有动' : '已粘贴'
    await write(new Map(open), done, true)
  }

  /** The words of a copied sheet; this one stays the flow sheet or the chain that it is. */
  const putWords = async (copied: Sheet) =>
    isGrid(copied)
      ? toast('不能粘贴分层分类表')
      : pasteSheet(editor, { ...copied, kind: editor.sheet().kind })

  const puts = { texts: putTexts, words: putWords }

  const copyCell = (key: string) => copy(flowClipText(findCell(readable(editor), key)!))

  async function pasteCell(key: string, given?: ClipContent, way: PasteWay = 'menu') {
    const content = given ?? (await readClipboard())
    const pasted = await pastedWithLook(editor.sheet(), key, content, way)
    if (pasted) await fill(pasted.cells, pasted.done)
    else toast('无可粘贴内容')
  }

  return {
    ...useSheetClipboard(editor, {
      fill,
      put: editor.ways.paste && puts[editor.ways.paste],
    }),
    copyCell,
    pasteCell,
  }
}
