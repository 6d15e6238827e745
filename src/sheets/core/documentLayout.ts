import { fieldChanges, type FieldPlan, type FieldRecords, type KeySource } from './fieldChanges'
import { getProBiaodata } from './fieldLayout'
import type { FieldContent, FieldRecord } from './fields'
import type { Sheet } from './model'
import type { Random } from './orderKeys'
import { addPlan, movePlan, replacePlan, type Planner } from './sheetPlans'

/** How the sheets of a document lie in its records: their keys, and what these say of place and order. */
export interface DocumentLayout {
  /** The sheets, group by group, in the order they are shown. */
  read(records: Iterable<FieldRecord>): Sheet[][]
  /** The fewest records to write so that reading the document gives `after` instead of `before`. */
  changes(records: FieldRecords, before: Sheet, after: Sheet, source: KeySource): FieldPlan
  /** What a cell's record says beside its text, when the first text makes it. */
  place(key: string): FieldContent
  add(group: number, at: number, sheet: Sheet): Planner
  /** Puts a sheet in the place of another, or none. */
  replace(title: string, sheet: Sheet | null): Planner
  move(title: string, step: -1 | 1): Planner
}

/** The layout of documents that are made of any sheets, in a fixed number of groups. */
export const sheetLayout = (groupCount: number, random: Random = Math.random): DocumentLayout => ({
  read: (records) => getProBiaodata(records, groupCount),
  changes: fieldChanges,
  place: (key) => ({ isuse: true, tabid: Number.parseFloat(key) }),
  add: (group, at, sheet) => addPlan(group, at, sheet, random()),
  replace: replacePlan,
  move: movePlan,
})
