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
 * says so; where both changed it, mine stands.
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
  const orderOf = (first: Map<string, T>, second: Map<string, T>) =>
    [...first.keys()].filter((name) => second.has(name)).join('\n')
  // Who moved entries decides on the order, and the other's changes go into it.
  const isMoved = orderOf(old, own) !== orderOf(own, old)
  const [base, added] = isMoved ? [own, other] : [other, own]
  const names = [...base.keys()].filter((name) => !old.has(name) || added.has(name))
  const last = [...old.keys()].at(-1)
  let place = last === undefined ? names.length : 0
  for (const name of added.keys()) {
    const found = names.indexOf(name)
    if (found >= 0) place = found + 1
    else if (!old.has(name)) names.splice(place++, 0, name)
    if (name === last) place = names.length
  }

  const isChanged = (name: string) =>
    !old.has(name) || JSON.stringify(own.get(name)) !== JSON.stringify(old.get(name))
  return names.map(
    (name) => (own.has(name) && isChanged(name) ? own : other).get(name) ?? own.get(name)!,
  )
}
