/*
 * Sorts a pressed key into row label, column head or body cell, in that order, and builds the
 * matching menu; other keys get an empty one. Structural entries send edits through `change` and
 * `remove`, copying and pasting go through the clipboard, and `ways` decides which rows and cells
 * have a menu at all.
 */
import { among, menuItem, moveItems, type Item } from './menus'
import type { FlowEditor } from './sheetEditor'
import { useExchange } from './useExchange'
import type { useSheetEdits } from './useSheetEdits'
import { lineOf, type Line } from '@/sheets/core/clipText'
import { addColumn, columnHeads, moveColumn, removeColumn } from '@/sheets/core/ops'
import type { useFlowClipboard } from './useFlowClipboard'

/**
 * Maps the fixed keys of the row labels to the names by which lineOf finds the cells of that row.
 */
const rowLines: Readonly<Record<string, Line>> = {
  cateInfo0: 'heads',
  jilu0: 'flows',
  danzong: 'summaries',
}

/** Gives the menu of the pressed cell or row label; cells that span all columns have none. */
export function useFlowMenus(
  editor: FlowEditor,
  edits: ReturnType<typeof useSheetEdits>,
  clipboard: ReturnType<typeof useFlowClipboard>,
) {
  const { sheet, ways } = editor
  const { change, remove } = edits
  const exchangeItems = useExchange(editor, edits)

  // A chain calls its columns links, so the names differ while the edits are the same.
  function columnMenu(key: string): Item[] {
    const names = sheet().kind === 'lian' ? ['插入一环', '删除一环'] : ['增加列', '删除列']
    return [
      menuItem(names[0]!, 'add1', () => change(addColumn(key, ''))),
      menuItem(names[1]!, 'del1', () => remove(removeColumn(key))),
      ...moveItems(
        ['前移', '后移'],
        among(columnHeads(sheet(), key), key),
        (step) => () => change(moveColumn(key, step)),
      ),
    ]
  }

  // Cells of a chain can be copied and pasted but not exchanged.
  const cellMenu = (key: string): Item[] => [
    menuItem('复制', 'copy1', () => clipboard.copyCell(key)),
    menuItem('粘贴', 'paste', () => clipboard.pasteCell(key)),
    ...(sheet().kind === 'lian' ? [] : exchangeItems(key)),
  ]

  // The row is looked up when an entry is pressed, so it includes what changed while the menu was
  // open.
  const rowMenu = (line: Line): Item[] => [
    menuItem('复制行', 'copy1', () => clipboard.copyOneRow(lineOf(sheet(), line))),
    menuItem('粘贴行', 'paste', () => clipboard.pasteOneRow(lineOf(sheet(), line))),
  ]

  return (key: string): Item[] => {
    const line = rowLines[key]
    // A known label ends the search here, even when its row has no menu in this editor.
    if (line) return ways.rows.includes(line) ? rowMenu(line) : []
    const { columns } = sheet()
    if (columns.some(({ head }) => head.key === key)) return columnMenu(key)
    const isBody =
      ways.cellMenu && columns.some(({ flow, summary }) => flow.key === key || summary.key === key)
    return isBody ? cellMenu(key) : []
  }
}
