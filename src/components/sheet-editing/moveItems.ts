import type { MenuItem } from '@/components/contextmenu/menuItem'
import type { Cell } from '@/sheets/core/model'
import { menuItem, type Act } from './sheetEditor'

export const among = (cells: readonly (Cell | null)[], key: string) => ({
  isFirst: cells[0]?.key === key,
  isLast: cells.at(-1)?.key === key,
})

/** The entries that move something one place; without a neighbour there is nothing to pass. */
export function moveItems(
  names: readonly [string, string],
  at: { isFirst: boolean; isLast: boolean },
  move: (step: -1 | 1) => Act,
): MenuItem<Act>[] {
  const isUp = names[0] === '上移'
  return [
    ...(at.isFirst ? [] : [menuItem(names[0], isUp ? 'up1' : 'left2', move(-1))]),
    ...(at.isLast ? [] : [menuItem(names[1], isUp ? 'down1' : 'right1', move(1))]),
  ]
}
