/*
 * Builds the menu for a key in a spiral, whose circles are the rows of the first layer: cell 0 of
 * a row is the circle itself, the cells behind it are its petals. Petal entries and the dialog for
 * the number of petals meet in `resize`, which checks the limits and hands the edit to `change` or
 * `remove`.
 */
import { askText, toast } from '@/platform/dialogs'
import { findCell, newCell, placeOf } from '@/sheets/core/cells'
import type { Row, SheetEdit } from '@/sheets/core/model'
import {
  addRows,
  changeRow,
  inTurn,
  movableRows,
  moveRow,
  removeRows,
  setPetals,
} from '@/sheets/core/ops'
import { numberPetals } from '@/sheets/core/petalNumbers'
import { isWritten } from '@/sheets/fill/sheetFill'
import { menuItem, moveItems, type Item } from './menus'
import { DELETE, type GridEditor } from './sheetEditor'
import { isBlankHtml } from '@/text/html'
import type { CellLinks } from './useCellLinks'
import type { useSheetEdits } from './useSheetEdits'

/** Gives the menu of the pressed circle or petal of a spiral. */
export function useCircleMenu(
  editor: GridEditor,
  { change, remove }: Pick<ReturnType<typeof useSheetEdits>, 'change' | 'remove'>,
  { linkItems, unionItems }: CellLinks,
  color: () => string,
) {
  const { least, most, numbered } = editor.ways.petals

  /** Why a circle can't have so many petals. */
  const refusalOf = (count: number) =>
    count > most ? `最多${most}个旋瓣` : count >= least ? '' : '最少两个旋瓣'

  /** Gives a circle another number of petals, if it can have so many. */
  function resize(circle: Row, count: number, edit: SheetEdit, question = '') {
    const refusal = refusalOf(count)
    if (refusal) return toast(refusal)
    // Where petals are numbered, the new numbers belong to the same edit as the resizing.
    const whole = numbered ? inTurn(edit, numberPetals(circle[0]!.key)) : edit
    // `circle` includes the circle's own cell: with 6 petals its length is 7, so a count of 7 is a
    // plain change and 5 is a removal that may ask first.
    return count >= circle.length ? change(whole) : remove(whole, question)
  }

  async function setBanNum(circle: Row) {
    const count = circle.length - 1
    const wanted = await askText({
      title: '设置瓣数',
      value: String(count),
      check: (text) => refusalOf(Math.round(Number(text))),
    }).catch(() => '')
    // A cancelled dialog gives '', which Number would turn into 0, so `wanted` itself is tested
    // below. Fractions are rounded as in the check: 5.4 counts as 5.
    const petals = Math.round(Number(wanted))
    if (!wanted || petals === count) return
    // The last one stays, so the number alone doesn't tell which go.
    const takesTexts = circle.slice(petals, -1).some(isWritten)
    // From 6 petals to 4, slice(4, -1) covers petals 4 and 5, while 1 to 3 and 6 stay. For a
    // higher number the slice is empty and nothing is asked.
    const question = takesTexts ? '去掉的旋瓣里有写好的内容，删除后不可恢复，确定吗？' : ''
    await resize(circle, petals, setPetals(circle[0]!.key, petals), question)
  }

  function petalMenu(circle: Row, key: string): Item[] {
    const count = circle.length - 1
    // The new petal goes right behind the pressed one.
    const add = changeRow(key, (row, at) => row.toSpliced(at + 1, 0, newCell({ html: '内容' })))
    const take = changeRow(key, (row, at) => row.toSpliced(at, 1))
    const petal = findCell(editor.sheet(), key)!
    const question = isWritten(petal) ? DELETE : ''
    return [
      ...(isBlankHtml(petal.html) ? [] : linkItems(key)),
      menuItem('增加旋瓣', 'add1', () => resize(circle, count + 1, add)),
      menuItem('删除旋瓣', 'del1', () => resize(circle, count - 1, take, question)),
    ]
  }

  // The key must have a place in the sheet, as the assertions below rely on it; useGridMenus looks
  // that up before it calls this.
  return (key: string): Item[] => {
    const sheet = editor.sheet()
    const { row, col } = placeOf(sheet, key)!
    const circle = sheet.layers[0]!.rows[row]!
    if (col > 0) return petalMenu(circle, key)
    const { first, last } = movableRows(sheet, 0)
    return [
      ...unionItems(key),
      menuItem('增加圈', 'add1', () => change(addRows(key, 1, color()), '已添加')),
      menuItem('删除圈', 'del1', () => remove(removeRows(key))),
      ...moveItems(
        ['前移', '后移'],
        { isFirst: row === first, isLast: row === last },
        (step) => () => change(moveRow(key, step)),
      ),
      menuItem('设置瓣数', 'rename1', () => setBanNum(circle)),
    ]
  }
}
