/*
 * Turns the key of a pressed part into its menu. `menuAt` tells row labels, column heads and body
 * cells apart, and the items then act through the clipboard or through `change`, which edits the
 * sheet in the store and reports the outcome. Swapping two cells takes two menus: the first puts a
 * cell in `chosen`, and the menu of another cell then offers the exchange.
 */
import { shallowRef } from 'vue'
import type { MenuItem } from '@/components/contextmenu/menuItem'
import {
  mayDelete,
  mayWrite,
  menuItem,
  tell,
  type Act,
} from '@/components/sheet-editing/sheetEditor'
import { getFrontChars, maskPrivate } from '@/sheets/core/cellHtml'
import { findCell } from '@/sheets/core/cells'
import type { Line } from '@/sheets/core/clipText'
import type { SheetEdit } from '@/sheets/core/model'
import { addColumn, moveColumn, removeColumn, swapCells } from '@/sheets/core/ops'
import { extractTextFromHTML } from '@/text/html'
import type { FlowEditor, useFlowClipboard } from './useFlowClipboard'

/**
 * The keys of the row labels, with the line each stands for. Any other key finds nothing here, and
 * `menuAt` goes on to the columns.
 */
const rowLines: Readonly<Record<string, Line>> = {
  cateInfo0: 'heads',
  jilu0: 'flows',
  danzong: 'summaries',
}

/** What a long press on a part of a flow sheet offers. */
export function useFlowMenus(editor: FlowEditor, clipboard: ReturnType<typeof useFlowClipboard>) {
  const { sheet, store, reader } = editor
  /** The cell that waits to change places with another. */
  const chosen = shallowRef('')

  async function change(edit: SheetEdit, done = '') {
    tell(await store().change(sheet().title.key, edit), done)
  }

  // The key is that of the column's head, which also names the column in the edits. The first
  // column can't move forward nor the last one back, so a single column is offered neither.
  function columnMenu(key: string): MenuItem<Act>[] {
    const heads = sheet().columns.map((column) => column.head.key)
    const isChain = sheet().kind === 'lian'
    const remove = async () => {
      if (await mayDelete()) await change(removeColumn(key), '已删除')
    }
    return [
      menuItem(isChain ? '插入一环' : '增加列', 'add1', () => change(addColumn(key, ''))),
      menuItem(isChain ? '删除一环' : '删除列', 'del1', remove),
      ...(key === heads[0] ? [] : [menuItem('前移', 'left2', () => change(moveColumn(key, -1)))]),
      ...(key === heads.at(-1)
        ? []
        : [menuItem('后移', 'right1', () => change(moveColumn(key, 1)))]),
    ]
  }

  async function exchange(key: string) {
    const other = chosen.value
    // If writing to either cell isn't allowed, `chosen` stays as it is, and the exchange can still
    // be tried with another cell.
    if (!mayWrite(editor, [key, other])) return
    chosen.value = ''
    await change(swapCells(key, other))
  }

  function cellMenu(key: string): MenuItem<Act>[] {
    const items = [
      menuItem('复制', 'copy1', () => clipboard.copyCell(key)),
      menuItem('粘贴', 'paste', () => clipboard.pasteCell(key)),
    ]
    // Chains end here, with copying and pasting but no exchange.
    if (sheet().kind === 'lian') return items
    items.push(menuItem('单元格交换位置', 'exchange', () => (chosen.value = key)))
    // A chosen cell that has left the sheet since isn't found, and the pressed cell can't be
    // swapped with itself; both leave the exchange out.
    const other = findCell(sheet(), chosen.value)
    if (other && other.key !== key) {
      const { uid, owner } = reader()
      // Masked before the text is cut to its first 5 signs, so that the label goes by what this
      // reader may see.
      const text = extractTextFromHTML(maskPrivate(other.html, uid, owner)).trim()
      const label = `和"${getFrontChars(text, 5)}"交换位置`
      items.push(menuItem(label, 'exchange', () => exchange(key)))
    }
    return items
  }

  const rowMenu = (line: Line) => [
    menuItem('复制行', 'copy1', () => clipboard.copyOneRow(line)),
    menuItem('粘贴行', 'paste', () => clipboard.pasteOneRow(line)),
  ]

  /** The menu of the pressed cell or row label; the cells that span all columns have none. */
  function menuAt(key: string): MenuItem<Act>[] {
    const line = rowLines[key]
    if (line) return rowMenu(line)
    const { columns } = sheet()
    // A head opens the menu of its whole column; only flow and summary cells get the menu of a
    // cell.
    if (columns.some(({ head }) => head.key === key)) return columnMenu(key)
    const isBody = columns.some(({ flow, summary }) => flow.key === key || summary.key === key)
    return isBody ? cellMenu(key) : []
  }

  return { chosen, menuAt }
}
