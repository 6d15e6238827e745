import type { MenuItem } from '@/components/contextmenu/menuItem'
import { moveItems } from './moveItems'
import { linkItems, menuItem, type Act, type GridEditor } from './sheetEditor'
import type { useSheetEdits } from './useSheetEdits'
import { askText, toast } from '@/platform/dialogs'
import { newCell, placeOf } from '@/sheets/core/cells'
import type { Cell } from '@/sheets/core/model'
import { addRows, changeRow, movableRows, moveRow, removeRows, setPetals } from '@/sheets/core/ops'

type Item = MenuItem<Act>

const LEAST = 2
const MOST = 9

/** Gives the menu of the pressed circle or petal of a spiral. */
export function useCircleMenu(
  editor: GridEditor,
  { change, remove }: Pick<ReturnType<typeof useSheetEdits>, 'change' | 'remove'>,
  color: () => string,
) {
  /** Gives a circle another number of petals, if it can have so many. */
  function resize(count: number, edit: () => unknown) {
    if (count > MOST) toast('最多9个旋瓣')
    else if (!(count >= LEAST)) toast('最少两个旋瓣')
    else return edit()
  }

  async function setBanNum(key: string, count: number) {
    const wanted = await askText({ title: '设置瓣数', value: String(count) }).catch(() => '')
    const petals = Math.round(Number(wanted))
    if (wanted && petals !== count) await resize(petals, () => change(setPetals(key, petals)))
  }

  function petalMenu(petal: Cell, count: number): Item[] {
    const add = changeRow(petal.key, (row, at) =>
      row.toSpliced(at + 1, 0, newCell({ html: '内容' })),
    )
    const take = changeRow(petal.key, (row, at) => row.toSpliced(at, 1))
    return [
      ...linkItems(petal),
      menuItem('增加旋瓣', 'add1', () => resize(count + 1, () => change(add))),
      menuItem('删除旋瓣', 'del1', () => resize(count - 1, () => change(take, '已删除'))),
    ]
  }

  return (key: string): Item[] => {
    const sheet = editor.sheet()
    const { row, col } = placeOf(sheet, key)!
    const circle = sheet.layers[0]!.rows[row]!
    const count = circle.length - 1
    if (col > 0) return petalMenu(circle[col]!, count)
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
