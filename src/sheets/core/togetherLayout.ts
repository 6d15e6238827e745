/*
 * Keeps tables of columns as one record per cell, under keys that name section, table, part and
 * column. Reading groups the records in use by table, sorts tables by number and columns by y, and
 * rebuilds the sheets; changes compares an edited sheet with the records and tells what to create
 * and edit. Nothing is deleted: a cell goes by isuse false, so its key stays taken. Adding and
 * replacing return planners that can run again on newer records. Numbers of new columns are
 * remembered per layout, so planning a change again must go through the same layout.
 */
import { lookChange, type FieldEdit, type FieldPlan, type FieldRecords } from './fieldChanges'
import { cellOf, missing } from './fieldLayout'
import { placeNumber, splitKey, type FieldContent, type FieldRecord, type NewField } from './fields'
import { isGrid } from './cells'
import type { DocumentLayout } from './documentLayout'
import type { Cell, Column, Sheet } from './model'
import { arrange, STEP, type Random } from './orderKeys'

/** The parts of a document that people write together, in the order they are shown. */
export const sections = ['jipo', 'juece', 'wulian', 'luodi', 'five', 'six', 'seven'] as const
export type Section = (typeof sections)[number]

const columnParts = { head: 'cateinfo', flow: 'td1', summary: 'td2' } as const
const parts = Object.entries(columnParts) as [keyof Column, string][]

/** "jipo_0_td1_3": section, table, part, and for the three cells of a column its number. */
function placeOf(key: string) {
  const [section = '', tabid, part = '', column = ''] = key.split('_')
  return { group: sections.indexOf(section as Section), tabid: placeNumber(tabid), part, column }
}

/** The cell beside a column's head. */
const beside = (head: string, part: keyof Column) =>
  head.replace(`_${columnParts.head}_`, `_${columnParts[part]}_`)

function readTable(title: FieldRecord, fields: ReadonlyMap<string, FieldRecord>): Sheet {
  const { sheet } = splitKey(title.k)
  const cell = (key: string): Cell => {
    const field = fields.get(key)
    return field ? cellOf(field) : missing(key)
  }
  // Columns stand in the order of y, not of their key numbers. Two heads with the same y are
  // ordered by key, so the result doesn't depend on the order of the records.
  const heads = [...fields.values()]
    .filter(({ k }) => placeOf(k).part === columnParts.head)
    .sort(
      (one, other) => (one.content.y ?? 0) - (other.content.y ?? 0) || (one.k < other.k ? -1 : 1),
    )
  return {
    kind: 'liushui',
    title: cellOf(title),
    summary: cell(`${sheet}_onezong`),
    golden: cell(`${sheet}_jinju`),
    columns: heads.map((head) => ({
      head: cellOf(head),
      flow: cell(beside(head.k, 'flow')),
      summary: cell(beside(head.k, 'summary')),
    })),
  }
}

/** A table lives while its title does, a column while its head does. */
function read(records: Iterable<FieldRecord>): Sheet[][] {
  const tables = new Map<string, Map<string, FieldRecord>>()
  const titles: FieldRecord[][] = sections.map(() => [])
  for (const field of records) {
    if (field.content.isuse !== true) continue
    const { group, part } = placeOf(field.k)
    // An unknown section has group -1, for which titles holds no list, so its title is passed over
    // and its table never shows.
    if (part === 'biaoti') titles[group]?.push(field)
    const { sheet } = splitKey(field.k)
    const table = tables.get(sheet) ?? new Map<string, FieldRecord>()
    tables.set(sheet, table.set(field.k, field))
  }
  return titles.map((group) =>
    group
      .sort((one, other) => placeOf(one.k).tabid - placeOf(other.k).tabid)
      .map((title) => readTable(title, tables.get(splitKey(title.k).sheet)!)),
  )
}

/** All records of a new table. */
export function tableFields(section: Section, tabid: number, sheet: Sheet): NewField[] {
  if (isGrid(sheet)) return []
  const field = (part: string, { html }: Cell, y?: number): NewField => ({
    k: `${section}_${tabid}_${part}`,
    content: { isuse: true, ...(y && { y }), tabid, data: html },
  })
  // Column numbers count from 1 and y is STEP times that number, which leaves room to put columns
  // between two others later.
  const columnFields = (names: readonly (keyof Column)[]) =>
    sheet.columns.flatMap((column, at) =>
      names.map((name) => field(`${columnParts[name]}_${at + 1}`, column[name], STEP * (at + 1))),
    )
  return [
    field('biaoti', sheet.title),
    field('onezong', sheet.summary),
    field('jinju', sheet.golden),
    ...columnFields(['head']),
    ...columnFields(['flow', 'summary']),
  ]
}

/** Whole numbers wherever there is room for them. */
const whole = (places: readonly number[]) =>
  places.map((place, at) => (Math.trunc(place) > (places[at - 1] ?? 0) ? Math.trunc(place) : place))

/** The layout of documents that people write together: tables of columns in seven sections. */
export function togetherLayout(random: Random): DocumentLayout {
  /** The numbers of new columns: a change that is planned anew must find its cells again. */
  const numbers = new Map<string, number>()

  function changes(
    records: FieldRecords,
    before: Sheet,
    after: Sheet,
    { stamp }: { stamp: string },
  ): FieldPlan {
    const created: NewField[] = []
    const edits: FieldEdit[] = []
    if (isGrid(before) || isGrid(after)) return { created, edits }
    const { sheet } = splitKey(before.title.key)
    const { tabid } = placeOf(before.title.key)

    function put(key: string, cell: Cell, y?: number) {
      const record = records.get(key)
      // Cells of a new column have no key yet and are created even when empty; only an existing
      // cell without a record waits for its first text.
      if (!record) {
        // A cell that older documents lack is made by its first text.
        if (cell.key && !cell.html) return
        created.push({ k: key, content: { isuse: true, ...(y && { y }), tabid, data: cell.html } })
        return
      }
      const change: FieldContent = {
        ...(y !== undefined && record.content.y !== y && { y }),
        ...lookChange(cellOf(record), cell),
      }
      if (Object.keys(change).length) edits.push({ k: key, change })
    }

    function newHead(at: number, y: number): string {
      const name = `${sheet} ${stamp} ${at}`
      let number = numbers.get(name) ?? y
      const keyOf = () => `${sheet}_${columnParts.head}_${number}`
      // Counts past taken keys only the first time. When the change is planned again, the number
      // stays even if its record exists by now, and put then edits that record instead of making a
      // second column.
      if (!numbers.has(name)) while (records.has(keyOf())) number++
      numbers.set(name, number)
      return keyOf()
    }

    for (const cell of [after.title, after.summary, after.golden]) put(cell.key, cell)
    // Takes the present y of each column in its new order, undefined for new ones. The result
    // serves as y and, for a new column, as the number in its key, hence the preference for whole
    // numbers.
    const places = whole(
      arrange(
        after.columns.map(({ head }) => records.get(head.key)?.content.y),
        random,
      ),
    )
    let added = 0
    after.columns.forEach((column, at) => {
      const y = places[at]!
      const head = column.head.key || newHead(added++, y)
      // All three cells of a column get the same y, though reading sorts by that of the head.
      for (const [name] of parts) put(beside(head, name), column[name], y)
    })
    const left = new Set(after.columns.map(({ head }) => head.key))
    for (const { head } of before.columns) {
      if (left.has(head.key)) continue
      for (const [name] of parts) {
        const k = beside(head.key, name)
        if (records.has(k)) edits.push({ k, change: { isuse: false } })
      }
    }
    return { created, edits }
  }

  /** Records of a table behind those before `at`, under a number that none in its section has or had. */
  function newTable(records: FieldRecords, group: number, at: number, sheet: Sheet, share: number) {
    const section = sections[group]!
    const shown = read(records.values())[group]!.map(({ title }) => placeOf(title.key).tabid)
    // Hidden records count too, so a removed table's number isn't given out again and its old
    // cells can't turn up in a new table.
    const used = new Set(
      [...records.keys()]
        .map(placeOf)
        .flatMap((place) => (place.group === group ? place.tabid : [])),
    )
    const lower = shown[at - 1] ?? 0
    // Behind the last table there is at least one STEP of room. With STEP at 100000, tables 0 and
    // 50000 and a share of 0.5, the bounds are 50000 and 200000, which gives 125000. The first
    // table of a section gets 0.
    const upper = shown[at] ?? Math.max(STEP * shown.length, lower + STEP)
    let tabid = used.size ? Math.trunc(lower + share * (upper - lower)) : 0
    while (used.has(tabid)) tabid++
    return tableFields(section, tabid, sheet)
  }

  return {
    read,
    changes,
    place(key) {
      const { tabid, column } = placeOf(key)
      // Columns 1 to 9 come from tableFields, so 3 stands for three STEPs; a larger number such as
      // 150000 was taken from y and is used as it is.
      const y = Number(column) < 10 ? STEP * Number(column) : Number(column)
      return { isuse: true, ...(column && { y }), tabid }
    },
    add(group, at, sheet) {
      // Drawn once, outside the planner, so that planning again aims at the same share of the gap.
      const share = random()
      return (records) => ({ created: newTable(records, group, at, sheet, share), edits: [] })
    },
    replace(title, sheet) {
      const share = random()
      const { group } = placeOf(title)
      // The closing underscore keeps table 1 from matching the keys of table 10.
      const start = `${splitKey(title).sheet}_`
      return (records) => {
        const at = read(records.values())[group]!.findIndex((one) => one.title.key === title)
        if (at < 0) return undefined
        const gone = [...records.values()].filter(
          ({ k, content }) => k.startsWith(start) && content.isuse,
        )
        // The old table still counts as shown while this is planned, so at + 1 puts the new one
        // right behind it.
        return {
          created: sheet ? newTable(records, group, at + 1, sheet, share) : [],
          edits: gone.map(({ k }) => ({ k, change: { isuse: false } })),
        }
      }
    },
    // Tables stay in the order in which they were added.
    move: () => () => undefined,
  }
}
