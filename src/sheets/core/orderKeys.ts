// Sheets, rows and columns are ordered by numbers, so that one of them moves without renumbering
// the others. New ones start a step apart; what comes between two neighbours gets a fraction.

export const STEP = 100000

export type Random = () => number

export const between = (lower: number, upper: number) => lower + (upper - lower) / 2

export const before = (first: number) => (first > 0 ? first / 2 : first - STEP)

export const after = (last: number) => Math.trunc(last) + STEP

export function getRandomFloat(min: number, max: number, random: Random): number {
  return min + random() * (max - min)
}

// The places of a longest run of items that already stand in rising order.
function risingRun(keys: readonly (number | undefined)[]): Set<number> {
  const ends: number[] = []
  const previous: number[] = []
  keys.forEach((key, at) => {
    if (key === undefined) return
    let low = 0
    let high = ends.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (keys[ends[middle]!]! < key) low = middle + 1
      else high = middle
    }
    previous[at] = ends[low - 1] ?? -1
    ends[low] = at
  })
  const run = new Set<number>()
  for (let at = ends.at(-1) ?? -1; at >= 0; at = previous[at]!) run.add(at)
  return run
}

const rises = (keys: readonly (number | undefined)[]) =>
  keys.every((key, at) => key !== undefined && (at === 0 || keys[at - 1]! < key))

/**
 * Order keys for items in their wanted order. `keys` holds what they have now, undefined for new
 * ones. As few as possible change: what stands right stays, the others go between their new
 * neighbours, new ones at random there, so that two people who add at the same place don't meet.
 */
export function arrange(keys: readonly (number | undefined)[], random: Random): number[] {
  if (rises(keys)) return keys as number[]
  const keep = risingRun(keys)
  const result = keys.map((key, at) => (keep.has(at) ? key! : Number.NaN))
  for (let start = 0; start < keys.length; start++) {
    if (keep.has(start)) continue
    let end = start
    while (end < keys.length && !keep.has(end)) end++
    const next = end < keys.length ? result[end] : undefined
    const lower = result[start - 1] ?? (next === undefined ? 0 : before(next))
    const upper = next ?? (start > 0 ? after(lower) : (end - start + 1) * STEP)
    const share = (upper - lower) / (end - start)
    for (let at = start; at < end; at++) {
      const inside = keys[at] === undefined ? getRandomFloat(0.1, 0.9, random) : 0.5
      result[at] = lower + share * (at - start + inside)
    }
    start = end
  }
  if (rises(result)) return result
  // No room is left between two neighbours: start again in whole steps behind the first.
  return result.map((_, at) => result[0]! + at * STEP)
}
