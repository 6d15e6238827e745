import { holdsAdded, mergeLines, sourceOf } from './mergeTexts'
import { mergeLists } from '@/text/mergeLists'

const isObject = (value: unknown): value is Record<string, unknown> =>
  !!value && typeof value === 'object' && !Array.isArray(value)
/** Whether both are stored as the same text. */
export const isSame = (one: unknown, other: unknown) =>
  JSON.stringify(one) === JSON.stringify(other)

/** Entries with a name keep it as `k`; others are known by what they are. */
const hasName = (entry: unknown): entry is { k: string } =>
  isObject(entry) && typeof entry.k === 'string'
const nameOf = (entry: unknown) => (hasName(entry) ? entry.k : JSON.stringify(entry))

const known = (values: readonly unknown[]) => values.filter((value) => value !== undefined)

/** The changes of both to the same words; one text that the other grew from is in it already. */
function mergeWords(before: string, mine: string, theirs: string) {
  if (mine.includes(theirs)) return mine
  if (theirs.includes(mine)) return theirs
  return (before && mergeLines(before, theirs, mine)) || `${theirs} ${mine}`
}

/**
 * What two phones made of the same stored value, with the changes of both. Where both wrote in one text,
 * the words of both stay; of other values mine does. `sent` is all that went from here without an
 * answer: any of it may have arrived, and the other phone may have gone on from that.
 */
export function mergeValues<T>(before: T, mine: T, theirs: T, sent?: readonly T[]): T
export function mergeValues(
  before: unknown,
  mine: unknown,
  theirs: unknown,
  sent: readonly unknown[] = [],
): unknown {
  const seen = [before, ...sent]
  if (seen.some((one) => isSame(theirs, one))) return mine
  if (isSame(mine, before) || isSame(mine, theirs)) return theirs
  if (typeof mine === 'string' && typeof theirs === 'string') {
    const was = typeof before === 'string' ? before : ''
    // What never arrived may still be like theirs: then theirs would seem to have replaced it.
    const arrived = sent.filter((text) => typeof text === 'string' && holdsAdded(theirs, was, text))
    const source = sourceOf(theirs, [was, ...(arrived as string[])])
    return mine === source ? theirs : mergeWords(source, mine, theirs)
  }
  if (isObject(mine) && isObject(theirs)) {
    const old = isObject(before) ? before : {}
    const gone = sent.filter(isObject)
    const names = new Set([...Object.keys(theirs), ...Object.keys(mine)])
    const merged = [...names].map((name) => [
      name,
      mergeValues(old[name], mine[name], theirs[name], known(gone.map((one) => one[name]))),
    ])
    return Object.fromEntries(merged.filter(([, value]) => value !== undefined))
  }
  if (!Array.isArray(mine) || !Array.isArray(theirs)) return mine
  const old: unknown[] = Array.isArray(before) ? before : []
  const gone = sent.filter((list): list is unknown[] => Array.isArray(list))
  const lists = [mine, theirs, ...gone]
  // Where nothing was taken out, entries without names keep their places.
  if (!lists.flat().some(hasName) && lists.every(({ length }) => length >= old.length)) {
    const count = Math.max(old.length, ...gone.map(({ length }) => length))
    const placed = Array.from({ length: count }, (_, at) =>
      mergeValues(old[at], mine[at] as unknown, theirs[at], known(gone.map((list) => list[at]))),
    )
    return [...known(placed), ...theirs.slice(count), ...mine.slice(count)]
  }
  const named = (list: unknown[], entry: unknown) =>
    list.find((one) => nameOf(one) === nameOf(entry))
  return mergeLists(old, mine, theirs, nameOf).map((entry) => {
    const [first, own, other, ...late] = [old, mine, theirs, ...gone].map((list) =>
      named(list, entry),
    )
    const isInBoth = own !== undefined && other !== undefined
    return isInBoth ? mergeValues(first, own, other, known(late)) : entry
  })
}
