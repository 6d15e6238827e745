// What the editors of all kinds of sheets have in common.
import type { MenuItem } from '@/components/contextmenu/menuItem'
import { copyText } from '@/platform/clipboard'
import { confirmed, toast } from '@/platform/dialogs'
import { hasOthersPrivate, maskSheet } from '@/sheets/core/cellHtml'
import { allCells } from '@/sheets/core/cells'
import type { Cell, ColumnSheet, GridSheet, Sheet } from '@/sheets/core/model'
import type { Outcome, SheetStore } from '@/sheets/store/sheetStore'
import type { Reader } from '@/sheets/ui/cellLook'
import { openLink } from '@/sheets/ui/useCellTaps'

export interface SheetEditor<S extends Sheet = Sheet> {
  sheet: () => S
  store: () => SheetStore
  reader: () => Reader
}

export type GridEditor = SheetEditor<GridSheet>
export type FlowEditor = SheetEditor<ColumnSheet>

export type Act = () => unknown

export const menuItem = (label: string, icon: string, handler: Act): MenuItem<Act> => ({
  label,
  icon: icon && `/static/image/${icon}.png`,
  enable: true,
  handler,
})

/** The way to what a cell is linked with. */
export const linkItems = ({ link }: Cell): MenuItem<Act>[] =>
  link ? [menuItem('打开思考', 'think', () => openLink(link))] : []

/** Says that something is done, or why not. */
export function tell({ ok, msg }: Outcome, text: string) {
  if (ok ? text : msg) toast(ok ? text : msg)
}

export const mayDelete = (content = '删除后不可恢复，确定要删除吗？') =>
  confirmed({ title: '提示', content, confirmColor: '#ff0000' })

export const mayPaste = (content = '确认要粘贴吗？') =>
  confirmed({ title: '提示', content, confirmColor: '#ff0000' })

export async function copy(text: string, html = '') {
  toast((await copyText(text, html)) ? '已复制' : '复制失败')
}

/** The sheet as this person may see it: nobody copies what others keep private. */
export const readable = <S extends Sheet>({ sheet, reader }: SheetEditor<S>): S =>
  maskSheet(sheet(), reader().uid, reader().owner)

/** False, with a word on it, when one of the cells holds private text of somebody else. */
export function mayWrite({ sheet, reader }: SheetEditor, keys: Iterable<string>): boolean {
  const { uid, owner } = reader()
  const wanted = new Set(keys)
  const isLocked = ({ key, html }: Cell) => wanted.has(key) && hasOthersPrivate(html, uid, owner)
  if (!allCells(sheet()).some(isLocked)) return true
  toast('不能修改其他人的内容')
  return false
}
