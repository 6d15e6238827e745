import { ref, shallowRef } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { nextRegion, province, type Region } from '@/backend/operations'

/** A region as the picker gives it. */
export interface RegionEntry {
  label: string
  value: number
}

const entryOf = ({ id, name }: Region): RegionEntry => ({ label: name, value: id })

/** The columns of the picker, from the provinces down, and what is chosen in each. */
export function useRegions(level: () => number, done: (chosen: RegionEntry[]) => void) {
  const columns = shallowRef<RegionEntry[][]>([])
  const chosen = shallowRef<RegionEntry[]>([])
  const tab = ref(0)
  let asked = 0

  /** Chooses an entry and opens the column below it; the last level ends the choice. */
  async function choose(at: number, entry: RegionEntry, isQuiet = false) {
    const own = ++asked
    chosen.value = [...chosen.value.slice(0, at), entry]
    columns.value = columns.value.slice(0, at + 1)
    if (at + 1 === level()) {
      if (!isQuiet) done(chosen.value)
      return
    }
    const answer = await answered(nextRegion(entry.value))
    if (own !== asked) return
    const below = isOk(answer) ? answer.data.map(entryOf) : []
    columns.value = [...columns.value, below]
    tab.value = at + 1
    // Some districts have nothing below them: then they are the end.
    if (!below.length && isOk(answer) && !isQuiet) done(chosen.value)
  }

  /** Reads the provinces, and chooses what is known already, by number or else by name. */
  async function start(areaCode: (number | string)[], names: string[]) {
    const answer = await answered(province())
    columns.value = [isOk(answer) ? answer.data.map(entryOf) : []]
    chosen.value = []
    tab.value = 0
    const byCode = areaCode.filter(Boolean).length >= level()
    if (!byCode && names.length < level()) return
    for (let at = 0; at < level(); at++) {
      const known = columns.value[at]?.find(({ label, value }) =>
        byCode ? value === Number(areaCode[at]) : label === names[at],
      )
      if (!known) return
      await choose(at, known, true)
    }
  }

  /** A tap on a tab chooses its entry again, or the first one. */
  function chooseAgain(at: number) {
    const entry = chosen.value[at] ?? columns.value[at]?.[0]
    if (entry) void choose(at, entry, at === 1 && level() === 2)
  }

  return { columns, chosen, tab, choose, chooseAgain, start }
}
