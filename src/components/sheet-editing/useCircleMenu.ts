import { askText, toast } from '@/platform/dialogs'
import { newCell, placeOf } from '@/sheets/core/cells'
import type { SheetEdit } from '@/sheets/core/model'
import { addRows, changeRow, movableRows, moveRow, removeRows, setPetals } from '@/sheets/core/ops'
import { linkItems, menuItem, moveItems, type Item } from './menus'
import type { GridEditor } from './sheetEditor'
import type { useSheetEdits } from './useSheetEdits'

/** Gives the menu of the pressed circle or petal of a spiral. */
export function useCircleMenu(
  editor: GridEditor,
  { change, remove }: Pick<ReturnType<typeof useSheetEdits>, 'change' | 'remove'>,
  color: () => string,
) {
  const { least, most } = editor.ways.petals

  /** Gives a circle another number of petals, if it can have so many. */
  function resize(count: number, edit: SheetEdit, isMore: boolean) {
    if (count > most) return toast(`最多${most}个旋瓣`)
    if (!(count >= least)) return toast('最少两个旋瓣')
    return isMore ? change(edit) : remove(edit, '')
  }

  async function setBanNum(key: string, count: number) {
    const wanted = await askText({ title: '设置瓣数', value: String(count) }).catch(() => '')
    const petals = Math.round(Number(wanted))
    if (wanted && petals !== count) await resize(petals, setPetals(key, petals), petals > count)
  }

  function petalMenu(key: string, count: number): Item[] {
    const add = changeRow(key, (row, at) => row.toSpliced(at + 1, 0, newCell({ html: '内容' })))
    const take = changeRow(key, (row, at) => row.toSpliced(at, 1))
    return [
      ...linkItems(editor.sheet(), key),
      menuItem('增加旋瓣', 'add1', () => resize(count + 1, add, true)),
      menuItem('删除旋瓣', 'del1', () => resize(count - 1, take, false)),
    ]
  }

  return (key: string): Item[] => {
    const sheet = editor.sheet()
    const { row, col } = placeOf(sheet, key)!
    const count = sheet.layers[0]!.rows[row]!.length - 1
    if (col > 0) return petalMenu(key, count)
    const { first, last } = movableRows(sheet, 0)
    return [
      menuItem('增加圈', 'add1', () => change(addRows(key, 1, color()), '已添加')),
      menuItem('删除圈', 'del1', () => remove(removeRows(key))),
      ...moveItems(
        ['前移', '后移'],
        { isFirst: row === first, isLast: row === last },
        (step) => () => change(moveRow(key, step)),
      ),
      menuItem('设置瓣数', 'rename1', () => setBanNum(key, count)),
    ]
  }
}
