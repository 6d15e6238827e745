/*
 * Works in two presses that share one remembered key: the first entry stores its cell, and the
 * menu of a different cell then has a second entry that swaps the two.
 */
import { shallowRef } from 'vue'
import { toast } from '@/platform/dialogs'
import { getFrontChars } from '@/sheets/core/cellHtml'
import { findCell } from '@/sheets/core/cells'
import { extractTextFromHTML } from '@/text/html'
import { menuItem, type Item } from './menus'
import { mayWrite, readable, type ShownSheet } from './sheetEditor'
import type { useSheetEdits } from './useSheetEdits'

/** Menu entries with which two cells change places: choose one, then press the other. */
export function useExchange(
  editor: ShownSheet,
  edits: Pick<ReturnType<typeof useSheetEdits>, 'exchange'>,
) {
  const chosen = shallowRef('')

  // A refusal leaves the choice standing, so another cell can still be tried. Where the store can
  // refresh, that is awaited first, so that the exchange starts from what others have written.
  async function exchange(key: string) {
    const other = chosen.value
    if (!mayWrite(editor, [key, other])) return
    chosen.value = ''
    await editor.store().refresh?.()
    await edits.exchange(key, other)
  }

  return (key: string): Item[] => {
    const choose = () => {
      chosen.value = key
      toast('再长按另一格，选择和它交换')
    }
    const items = [menuItem('单元格交换位置', 'exchange', choose)]
    // Looked up anew for each menu: a chosen cell that has since been removed gets no second
    // entry, nor does the pressed cell itself.
    const other = findCell(readable(editor), chosen.value)
    if (other && other.key !== key) {
      const text = getFrontChars(extractTextFromHTML(other.html).trim(), 5)
      items.push(menuItem(`和"${text}"交换位置`, 'exchange', () => exchange(key)))
    }
    return items
  }
}
