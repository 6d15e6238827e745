// What to write when whole sheets of a document come, go or move.
import type { FieldPlan, FieldRecords } from './fieldChanges'
import { getProBiaodata, writeSheet } from './fieldLayout'
import { splitKey, type FieldRecord } from './fields'
import type { Sheet } from './model'
import { after, before, between } from './orderKeys'

/** Finds what to write in the document as it is then; nothing when the change has lost its sense. */
export type Planner = (records: FieldRecords) => FieldPlan | undefined

const titlesOf = (records: FieldRecords, group: number) =>
  getProBiaodata(records.values(), group + 1)[group]!.map((sheet) => records.get(sheet.title.key)!)

const placeOf = (title: FieldRecord | undefined) => title?.content.paixu ?? 0

/** Records of a new sheet between two others, under an id that no other sheet has or had. */
function newFields(
  records: FieldRecords,
  sheet: Sheet,
  group: number,
  previous: FieldRecord | undefined,
  next: FieldRecord | undefined,
  wanted: number,
) {
  const used = new Set([...records.keys()].map((k) => splitKey(k).sheet))
  let tabid = Math.max(1, Math.trunc(wanted))
  while (used.has(`${tabid}_${group}`)) tabid++
  const fits = tabid > placeOf(previous) && (!next || tabid < placeOf(next))
  const paixu = fits ? tabid : between(placeOf(previous), placeOf(next))
  return writeSheet(sheet, { tabid, group, paixu })
}

/** Puts a sheet behind another and hides that one. */
export const replacePlan =
  (title: string, sheet: Sheet | null): Planner =>
  (records) => {
    const { group } = splitKey(title)
    const titles = titlesOf(records, group)
    const at = titles.findIndex((field) => field.k === title)
    if (at < 0) return undefined
    const [old, next] = [titles[at], titles[at + 1]]
    const created = sheet ? newFields(records, sheet, group, old, next, placeOf(old) + 1) : []
    return { created, edits: [{ k: title, change: { show: false } }] }
  }

/** `share` says how far between its neighbours: two people who add at the same place don't meet. */
export const addPlan =
  (group: number, at: number, sheet: Sheet, share: number): Planner =>
  (records) => {
    const titles = titlesOf(records, group)
    const [previous, next] = [titles[at - 1], titles[at]]
    const lower = placeOf(previous)
    const upper = next ? placeOf(next) : after(lower)
    const wanted = lower + (upper - lower) * (0.25 + share / 2)
    return { created: newFields(records, sheet, group, previous, next, wanted), edits: [] }
  }

/** Moves a sheet past its neighbour. */
export const movePlan =
  (title: string, step: -1 | 1): Planner =>
  (records) => {
    const titles = titlesOf(records, splitKey(title).group)
    const at = titles.findIndex((field) => field.k === title)
    const passed = titles[at + step]
    if (at < 0 || !passed) return undefined
    const beyond = titles[at + 2 * step]
    const [lower, upper] = step < 0 ? [beyond, passed] : [passed, beyond]
    const paixu = between(
      lower ? placeOf(lower) : before(placeOf(upper)),
      upper ? placeOf(upper) : after(placeOf(lower)),
    )
    return { created: [], edits: [{ k: title, change: { paixu } }] }
  }
