import type { MenuItem } from '@/platform/dialogs'
import type { Cell } from '@/sheets/core/model'

export type Act = () => unknown
export type Item = MenuItem<Act>

export const menuItem = (label: string, icon: string, handler: Act): Item => ({
  label,
  icon: icon && `/static/image/${icon}.png`,
  enable: true,
  handler,
})

/** An entry that opens more of them. */
export const menuGroup = (label: string, icon: string, children: Item[]): Item => ({
  ...menuItem(label, icon, () => {}),
  handler: undefined,
  children,
})

/** An entry by its name, with a label where an editor calls it otherwise. */
export type Offer<Name extends string> = Name | readonly [name: Name, label: string]
/** What a menu of one editor offers, in this order. */
export type Offers<Name extends string> = readonly Offer<Name>[]

/** Takes the entries that an editor offers out of all that there are; some have nothing to do just now. */
export function offered<Name extends string>(
  entries: Readonly<Record<Name, Item | readonly Item[]>>,
  offers: Offers<Name>,
): Item[] {
  return offers.flatMap((offer) => {
    const [name, label] = typeof offer === 'string' ? [offer] : offer
    const items = [entries[name]].flat() as Item[]
    return label ? items.map((item) => ({ ...item, label })) : items
  })
}

export const among = (cells: readonly (Cell | null)[], key: string) => ({
  isFirst: cells[0]?.key === key,
  isLast: cells.at(-1)?.key === key,
})

/** The entries that move something one place; without a neighbour there is nothing to pass. */
export function moveItems(
  names: readonly [string, string],
  at: { isFirst: boolean; isLast: boolean },
  move: (step: -1 | 1) => Act,
): Item[] {
  const isUp = names[0] === '上移'
  return [
    ...(at.isFirst ? [] : [menuItem(names[0], isUp ? 'up1' : 'left2', move(-1))]),
    ...(at.isLast ? [] : [menuItem(names[1], isUp ? 'down1' : 'right1', move(1))]),
  ]
}
