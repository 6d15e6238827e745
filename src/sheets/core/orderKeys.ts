// Sheets, rows and columns are ordered by numbers, so that one of them moves without renumbering
// the others. New ones start a step apart; what comes between two neighbours gets a fraction.

export const STEP = 100000
const SMALLEST = 0.00001

export type Random = () => number

export const between = (lower: number, upper: number) => lower + (upper - lower) / 2

export const before = (first: number) => (first > 0 ? first / 2 : first - STEP)

export const after = (last: number) => Math.trunc(last) + STEP

export function getRandomFloat(min: number, max: number, random: Random): number {
  return min + random() * (max - min)
}

export function constrainDecimals(value: number, digits: number): number {
  const small = Math.abs(value) < SMALLEST
  return Number(small ? value.toExponential(digits) : value.toFixed(digits))
}

/** The sort key of a sheet put in front of, between or behind others. */
export function generateTabId(
  prevSort: number,
  nextSort: number,
  position: string,
  random: Random,
): number {
  if (position === 'beginning') {
    if (!nextSort) throw new Error('需要提供nextSort')
    const key = nextSort > 10 ? nextSort * getRandomFloat(0.85, 0.95, random) : nextSort - 0.00007
    return constrainDecimals(Math.max(SMALLEST, key), 5)
  }
  if (position === 'middle') {
    if (!prevSort || !nextSort) throw new Error('需要提供参考prevSort、nextSort')
    const gap = nextSort - prevSort
    if (gap > 2 * STEP) return constrainDecimals(prevSort + STEP, 5)
    return constrainDecimals(gap > 1e-10 ? between(prevSort, nextSort) : prevSort + SMALLEST, 5)
  }
  if (position === 'end') {
    if (!prevSort) throw new Error('需要提供prevSort')
    return prevSort + STEP
  }
  throw new Error('无效的插入位置')
}

/** A whole number from 1001 on that is not in use yet. */
export function generateUniqueRandom(used: Iterable<number>, random: Random): number {
  const taken = new Set(used)
  let largest = 1001
  for (const id of taken) largest = Math.max(largest, id)
  const upper = Math.min(largest + 10000, 1000000)
  for (;;) {
    const id = Math.floor(getRandomFloat(1001, upper + 1, random))
    if (!taken.has(id)) return id
  }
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
