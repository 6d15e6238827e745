import { mergeLists } from './mergeLists'

const isObject = (value: unknown): value is Record<string, unknown> =>
  !!value && typeof value === 'object' && !Array.isArray(value)
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** Entries with a name keep it as `k`; others are known by what they are. */
const nameOf = (entry: unknown) =>
  isObject(entry) && typeof entry.k === 'string' ? entry.k : JSON.stringify(entry)

/** Both texts stay; one that the other grew from is in it already. */
function mergeWords(mine: string, theirs: string) {
  if (mine.includes(theirs)) return mine
  return theirs.includes(mine) ? theirs : `${theirs} ${mine}`
}

/**
 * What two phones made of the same stored value, with the changes of both. Where both wrote in one text,
 * both texts stay; of other values mine does.
 */
export function mergeValues<T>(before: T, mine: T, theirs: T): T
export function mergeValues(before: unknown, mine: unknown, theirs: unknown): unknown {
  if (isSame(mine, before) || isSame(mine, theirs)) return theirs
  if (isSame(theirs, before)) return mine
  if (typeof mine === 'string' && typeof theirs === 'string') return mergeWords(mine, theirs)
  if (isObject(mine) && isObject(theirs)) {
    const old = isObject(before) ? before : {}
    const names = new Set([...Object.keys(theirs), ...Object.keys(mine)])
    const merged = [...names].map((name) => [
      name,
      mergeValues(old[name], mine[name], theirs[name]),
    ])
    return Object.fromEntries(merged.filter(([, value]) => value !== undefined))
  }
  if (!Array.isArray(mine) || !Array.isArray(theirs)) return mine
  const old: unknown[] = Array.isArray(before) ? before : []
  if (mine.length === old.length && theirs.length === old.length)
    return old.map((entry, at) => mergeValues(entry, mine[at] as unknown, theirs[at] as unknown))
  const named = (list: unknown[], entry: unknown) =>
    list.find((one) => nameOf(one) === nameOf(entry))
  return mergeLists(old, mine, theirs, nameOf).map((entry) => {
    const [first, own, other] = [old, mine, theirs].map((list) => named(list, entry))
    return own !== undefined && other !== undefined ? mergeValues(first, own, other) : entry
  })
}
