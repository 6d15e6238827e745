import type { GoodsAddition, GoodsDetail } from '@/backend/operations'

type Property = NonNullable<GoodsDetail['properties']>[number]

/** The chosen value of each property, by the property's id, and the chosen add-ons. */
export interface SkuChoice {
  values: Record<number, number>
  addOns: number[]
}

export const noChoice = (): SkuChoice => ({ values: {}, addOns: [] })

/** Chooses a value. What was chosen of the properties after this one may not exist with it. */
export function chooseValue(choice: SkuChoice, properties: Property[], at: number, value: number) {
  const kept = properties.slice(0, at).filter(({ id }) => choice.values[id])
  const values = Object.fromEntries(kept.map(({ id }) => [id, choice.values[id]!]))
  return { ...choice, values: { ...values, [properties[at]!.id]: value } }
}

/** Chooses an add-on, or leaves it out again; of some groups only one can be had. */
export function toggleAddOn(choice: SkuChoice, group: GoodsAddition, item: number): SkuChoice {
  if (choice.addOns.includes(item)) {
    return { ...choice, addOns: choice.addOns.filter((id) => id !== item) }
  }
  const others = group.type === 0 ? new Set(group.items.map(({ id }) => id)) : new Set<number>()
  return { ...choice, addOns: [...choice.addOns.filter((id) => !others.has(id)), item] }
}

/** "11:111,12:121" once every property has a value. */
export function variantOf({ values }: SkuChoice, properties: Property[]): string | undefined {
  const pairs = properties.map(({ id }) => values[id] && `${id}:${values[id]}`)
  return pairs.length && pairs.every(Boolean) ? pairs.join() : undefined
}

export const isComplete = (
  choice: SkuChoice,
  properties: Property[],
  additions: GoodsAddition[],
): boolean =>
  (!properties.length || variantOf(choice, properties) !== undefined) &&
  additions.every(
    ({ required, items }) => !required || items.some(({ id }) => choice.addOns.includes(id)),
  )

/** The price of a variant with its add-ons, to the cent. */
export function priceWith(price: number, choice: SkuChoice, additions: GoodsAddition[]): number {
  const chosen = additions
    .flatMap(({ items }) => items)
    .filter(({ id }) => choice.addOns.includes(id))
  const cents = chosen.reduce((sum, item) => sum + Math.round(item.price * 100), 0)
  return (Math.round(price * 100) + cents) / 100
}
