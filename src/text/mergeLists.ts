/** Names the entries of a list; equal ones are told apart by how many came before. */
function named<T>(list: readonly T[], nameOf: (entry: T) => string): Map<string, T> {
  const counts = new Map<string, number>()
  return new Map(
    list.map((entry) => {
      const name = nameOf(entry)
      const count = counts.get(name) ?? 0
      counts.set(name, count + 1)
      return [`${count}|${name}`, entry]
    }),
  )
}

/**
 * What two people made of the same list, with the changes of both: entries added, taken out, changed
 * and moved. Where both wrote on at the end, theirs come first. An entry is the same one when `nameOf`
 * says so; where both changed it, mine stands. What one changed and the other took out stays.
 */
export function mergeLists<T>(
  before: readonly T[],
  mine: readonly T[],
  theirs: readonly T[],
  nameOf: (entry: T) => string = (entry) => JSON.stringify(entry),
): T[] {
  const [old, own, other] = [before, mine, theirs].map((list) => named(list, nameOf)) as [
    Map<string, T>,
    Map<string, T>,
    Map<string, T>,
  ]
  const isChanged = (list: Map<string, T>, name: string) =>
    list.has(name) &&
    (!old.has(name) || JSON.stringify(list.get(name)) !== JSON.stringify(old.get(name)))
  const orderOf = (first: Map<string, T>, second: Map<string, T>) =>
    [...first.keys()].filter((name) => second.has(name)).join('\n')
  // Who moved entries decides on the order, and the other's changes go into it.
  const isMoved = orderOf(old, own) !== orderOf(own, old)
  const [base, added] = isMoved ? [own, other] : [other, own]
  const names = [...base.keys()]
  const oldNames = [...old.keys()]
  let place = oldNames.length ? 0 : names.length
  for (const name of added.keys()) {
    const at = names.indexOf(name)
    if (at >= 0) place = at + 1
    else if (isChanged(added, name)) names.splice(place++, 0, name)
    else {
      // Taken out by the other one: what stood behind it here still stands before what followed it.
      const next = oldNames.slice(oldNames.indexOf(name)).find((one) => names.includes(one))
      if (next !== undefined) place = names.indexOf(next)
    }
    if (name === oldNames.at(-1)) place = names.length
  }

  const isLeft = (name: string) =>
    (own.has(name) && other.has(name)) || isChanged(own, name) || isChanged(other, name)
  return names
    .filter(isLeft)
    .map((name) => (isChanged(own, name) ? own : other).get(name) ?? own.get(name)!)
}
