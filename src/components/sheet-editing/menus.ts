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

/** An entry of a menu: its name and icon, when it is offered, and what it does where the menu opened. */
export interface Entry<At> {
  readonly name: string | ((at: At) => string)
  readonly icon?: string
  /** By default always. */
  readonly when?: (at: At) => boolean
  readonly act?: (at: At) => unknown
  /** It opens these instead. */
  readonly more?: readonly Entry<At>[]
}
/** All that a menu can hold, by the names that the editors' lists use; some is made when it opens. */
export type Entries<At> = Readonly<Record<string, Entry<At> | ((at: At) => Item[])>>

/** An entry by its name, with a label where an editor calls it otherwise. */
export type Offer<Name extends string> = Name | readonly [name: Name, label: string]
/** What a menu of one editor offers, in this order. */
export type Offers<Name extends string> = readonly Offer<Name>[]

function itemsOf<At>(entry: Entry<At>, at: At, label?: string): Item[] {
  const { name, icon = '', when, act, more } = entry
  if (when && !when(at)) return []
  const text = label ?? (typeof name === 'string' ? name : name(at))
  if (!more) return [menuItem(text, icon, () => act?.(at))]
  const items = more.flatMap((one) => itemsOf(one, at))
  return [menuGroup(text, icon, items)]
}

/** The entries that an editor names, as far as there is something for them to do. */
export const offered = <At, Name extends string>(
  entries: Readonly<Record<Name, Entry<At> | ((at: At) => Item[])>>,
  offers: Offers<Name>,
  at: At,
): Item[] =>
  offers.flatMap((offer) => {
    const [name, label] = typeof offer === 'string' ? [offer] : offer
    const entry = entries[name]
    if (typeof entry !== 'function') return itemsOf(entry, at, label)
    return entry(at).map((item) => (label ? { ...item, label } : item))
  })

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
