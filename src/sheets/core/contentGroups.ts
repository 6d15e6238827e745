// All sheets of a document that keeps them in its content, group by group.
import { readContentSheet, sheetOf, writeContentSheet } from './contentLayout'
import type { Rest, Sheet } from './model'

/** The groups as they are stored: records of sheets. */
export type StoredGroups = readonly (readonly unknown[])[]

/** What can't be read keeps its place, and is stored as it was. */
interface Unread {
  readonly record: unknown
}
export type Entry = Sheet | Unread
type Entries = readonly Entry[]
export type Groups = readonly Entries[]

export const isSheet = (entry: Entry): entry is Sheet => 'title' in entry

const placeName = (group: number, at: number) => `s${group}-${at}`

export function readGroups(stored: StoredGroups): Groups {
  const taken = new Set<string>()
  const claim = (name: string) => {
    let free = name
    while (taken.has(free)) free += '+'
    taken.add(free)
    return free
  }
  return stored.map((records, group) =>
    records.map(
      (record, at) => readContentSheet(record, placeName(group, at), claim) ?? { record },
    ),
  )
}

const written = new WeakMap<Sheet, { readonly place: string; readonly record: Rest }>()

/** A sheet that didn't change since gives the very same record. */
function writeSheet(sheet: Sheet, place: string): Rest {
  const known = written.get(sheet)
  if (known?.place === place) return known.record
  const record = writeContentSheet(sheet, place)
  written.set(sheet, { place, record })
  return record
}

export const writeGroups = (groups: Groups): StoredGroups =>
  groups.map((entries, group) =>
    entries.map((entry, at) =>
      isSheet(entry) ? writeSheet(entry, placeName(group, at)) : entry.record,
    ),
  )

export const sheetsOf = (groups: Groups): Sheet[][] => groups.map((group) => group.filter(isSheet))

export const mapSheets = (groups: Groups, change: (sheet: Sheet) => Sheet): Groups =>
  groups.map((group) => group.map((entry) => (isSheet(entry) ? change(entry) : entry)))

const placeIn = (list: Entries, name: string) =>
  list.findIndex((entry) => isSheet(entry) && sheetOf(entry.title.key) === name)

/** Finds the sheet of a cell, also among the circles of an energy chain. */
export function findSheet(groups: Groups, key: string): Sheet | undefined {
  const sheets = sheetsOf(groups)
    .flat()
    .flatMap((sheet) => [sheet, ...(sheet.circles ?? [])])
  return sheets[placeIn(sheets, sheetOf(key))]
}

/** Changes the list that the sheet of a cell stands in: a group, or the circles of an energy chain. */
export function changeAround(
  groups: Groups,
  key: string,
  change: <E extends Entry>(list: readonly (E | Sheet)[], at: number) => readonly (E | Sheet)[],
): Groups {
  const name = sheetOf(key)
  return groups.map((group) => {
    const at = placeIn(group, name)
    if (at >= 0) return change(group, at)
    const chain = group.findIndex(
      (entry) => isSheet(entry) && placeIn(entry.circles ?? [], name) >= 0,
    )
    if (chain < 0) return group
    const sheet = group[chain] as Sheet
    const circles = change(sheet.circles!, placeIn(sheet.circles!, name))
    return group.with(chain, { ...sheet, circles })
  })
}
