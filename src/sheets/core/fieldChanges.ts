/*
 * Works out which records to write when a sheet changes, and applies such a plan to a set of
 * records. fieldChanges first sends each cell of the new sheet through put, which creates a record
 * or notes the differing fields, and then goes through the old sheet to hide or drop what is gone.
 * The plan functions for rows, layers, groups and columns differ in which fields hold place and
 * membership. They share the lists of created records and edits, and the numbers already taken.
 * applyPlan gives the resulting records without touching the old ones.
 */
import { allCells, isGrid } from './cells'
import { cellOf, storedLink } from './fieldLayout'
import { splitKey, type FieldContent, type FieldRecord, type NewField } from './fields'
import { shortHash } from '@/text/ids'
import type { Cell, Column, GridSheet, Row, Sheet } from './model'
import { arrange, type Random } from './orderKeys'

export interface FieldEdit {
  readonly k: string
  readonly change: FieldContent
}

export interface FieldPlan {
  readonly created: readonly NewField[]
  readonly edits: readonly FieldEdit[]
}

export type FieldRecords = ReadonlyMap<string, FieldRecord>

export interface KeySource {
  readonly random: Random
  /** Makes the keys of new cells unlike all others; the same stamp gives the same keys again. */
  readonly stamp: string
}

/** What differs between how a cell looks and what is stored of it. */
export function lookChange(stored: Cell, cell: Partial<Cell>): FieldContent {
  // A field left out of `cell` counts as unchanged. If only the text went from 'a' to 'b', the
  // result is { data: 'b' }.
  return {
    ...(cell.html !== undefined && cell.html !== stored.html && { data: cell.html }),
    ...(cell.link !== undefined && cell.link !== stored.link && { lsid: storedLink(cell.link) }),
    ...(cell.bg !== undefined && cell.bg !== stored.bg && { bgcolor: cell.bg }),
    ...(cell.color !== undefined && cell.color !== stored.color && { color: cell.color }),
    ...(cell.weight !== undefined && cell.weight !== stored.weight && { weight: cell.weight }),
  }
}

const isEmpty = (change: object) => Object.keys(change).length === 0

type Identity = 'x' | 'y'

/**
 * The records to write so that reading the document gives `after` instead of `before`. Cells keep
 * their records: what moves or disappears changes place and visibility only.
 */
export function fieldChanges(
  records: FieldRecords,
  before: Sheet,
  after: Sheet,
  { random, stamp }: KeySource,
): FieldPlan {
  const created: NewField[] = []
  const edits: FieldEdit[] = []
  // For a title key that starts with 100000_2_ the sheet key is 100000_2 and the tabid 100000.
  const { sheet: sheetKey } = splitKey(before.title.key)
  const tabid = Number(sheetKey.slice(0, sheetKey.indexOf('_')))
  // The count of created records grows with each one, so keys within a plan differ; the stamp sets
  // plans apart.
  const newKey = (part: string) => `${sheetKey}_${part}_${stamp}_${created.length}`

  const contentOf = (cell: Cell | null | undefined) =>
    cell ? records.get(cell.key)?.content : undefined

  // `fixed` is what a new record says of itself and never changes.
  function put(
    cell: Cell,
    part: string,
    place: FieldContent,
    fixed?: FieldContent,
    key = cell.key,
  ) {
    const record = records.get(key)
    if (!record) {
      // Reading fills gaps with empty cells that have a key but no record. They stay unwritten
      // until they get a text or a link, unless the caller passes `fixed`, even an empty one.
      if (key && !fixed && !cell.html && !cell.link) return
      const { html: data, bg: bgcolor, color, weight } = cell
      const look = {
        ...(bgcolor && { bgcolor }),
        ...(color && { color }),
        ...(weight && { weight }),
      }
      const lsid = storedLink(cell.link)
      const content = { isuse: true, tabid, ...fixed, ...place, ...look, lsid, data }
      created.push({ k: key || newKey(part), content })
      return
    }
    // Only the places that differ are written, so a cell that stayed where it was adds nothing to
    // the plan.
    const names = Object.keys(place) as (keyof FieldContent)[]
    const moved = names.filter((name) => record.content[name] !== place[name])
    const stored = cellOf(record)
    // cellOf returns the same object for the same record, so an identical cell has an unchanged
    // look and needs no comparison by field.
    if (!moved.length && stored === cell) return
    const change = {
      ...Object.fromEntries(moved.map((name) => [name, place[name]])),
      ...lookChange(stored, cell),
    }
    if (!isEmpty(change)) edits.push({ k: key, change })
  }

  const remains = new Set(allCells(after).map((cell) => cell.key))
  const gone = (cell: Cell | null): cell is Cell => cell !== null && !remains.has(cell.key)
  // A hidden record is still read and keeps its place in the data; one with isuse false is skipped
  // when the document is read.
  const hide = (cell: Cell) => edits.push({ k: cell.key, change: { show: false } })
  const drop = (cells: readonly Cell[]) => {
    for (const cell of cells) {
      if (gone(cell) && records.has(cell.key)) edits.push({ k: cell.key, change: { isuse: false } })
    }
  }

  // Passes the stored places in their new order, with undefined for cells that have none yet.
  const order = (cells: readonly (Cell | null | undefined)[], by: 'paixu' | 'y') =>
    arrange(
      cells.map((cell) => contentOf(cell)?.[by]),
      random,
    )

  // Rows, layers and column groups are named by a number that hidden ones keep for good.
  const taken = new Map<string, Set<number | undefined>>()
  // Gives `wanted` or the next free number after it: with 200000 and 200001 taken, 200000 becomes
  // 200002. The set is kept by part alone, so a part must be asked for with the same `by`
  // throughout a plan.
  function identity(part: string, by: Identity, wanted: number): number {
    let used = taken.get(part)
    if (!used) {
      used = new Set()
      const start = `${sheetKey}_${part}_`
      // All records count here, also deleted ones, since their numbers must not come back to life
      // in a new row.
      for (const { k, content } of records.values()) if (k.startsWith(start)) used.add(content[by])
      taken.set(part, used)
    }
    let free = wanted
    while (used.has(free)) free++
    // Noted at once, so that two new rows in one plan can't get the same number.
    used.add(free)
    return free
  }

  // A new cell of a grid is named after its row and its column: what is typed into it stays there when
  // the plan is made anew for a document that others have changed.
  const rows = isGrid(after) ? after.layers.flatMap((layer) => layer.rows) : []
  // A stored cell is named by a hash of its key, a new one by how many new ones stand before it:
  // the second new row is 1.
  const nameOf = (cell: Cell | undefined, among: readonly (Cell | undefined)[]) =>
    cell?.key
      ? shortHash(cell.key)
      : among.slice(0, among.indexOf(cell)).filter((one) => !one?.key).length
  const rowHeads = rows.map((row) => row[0])
  // The first row with a stored head names the columns; without one, they are named by position.
  const columnHeads = rows.find((row) => contentOf(row[0])) ?? []

  function putRow(row: Row, place: FieldContent, lead: FieldContent) {
    const places = order(row, 'y')
    const name = nameOf(row[0], rowHeads)
    row.forEach((cell, col) => {
      // A circle may have more petals than the heads' row has columns.
      const column = col in columnHeads ? nameOf(columnHeads[col], columnHeads) : `p${col}`
      const start = `${sheetKey}_td1_`
      // One that is only missing has the same name for whoever adds it.
      const plain = `${start}${name}-${column}`
      const isMissing = row[0]?.key && columnHeads[col]?.key && !records.has(plain)
      // The stamp goes into the name when the row or the column is new, or when the plain name is
      // already taken.
      const key = cell.key || (isMissing ? plain : `${start}${stamp}_${name}-${column}`)
      // The row's first cell alone carries `lead`, which says where the row stands and that it
      // shows. The empty `fixed` makes put write cells without text too.
      put(cell, 'td1', { ...place, y: places[col], ...(col === 0 && lead) }, {}, key)
    })
  }

  function planRows(rows: readonly Row[]) {
    const places = order(
      rows.map((row) => row[0]),
      'paixu',
    )
    rows.forEach((row, at) => {
      const paixu = places[at]
      // x joins the cells of a row and never changes; paixu orders the rows. A new row takes its
      // place as x if that is free.
      const x = contentOf(row[0])?.x ?? identity('td1', 'x', paixu!)
      putRow(row, { x }, { paixu, show: true })
    })
  }

  function planLayers(sheet: GridSheet) {
    const places = order(
      sheet.layers.map((layer) => layer.head),
      'paixu',
    )
    sheet.layers.forEach(({ head, rows }, at) => {
      const paixu = places[at]
      const layer = contentOf(head)?.x ?? identity('td0', 'x', paixu!)
      if (head) put(head, 'td0', { paixu }, { x: layer, y: 1, show: true })
      const rowPlaces = order(
        rows.map((row) => row[0]),
        'paixu',
      )
      rows.forEach((row, index) => {
        const stored = contentOf(row[0])
        // Numbers are kept unique over all layers, as rows can move between them.
        const x = stored?.x ?? identity('td1', 'x', rowPlaces[index]!)
        const lead = { newpid: layer, paixu: rowPlaces[index], show: true }
        // pid stays the layer the row was made in, because reading joins its cells by pid and x. A
        // row moved to another layer changes newpid in its head only, and its other cells need no
        // edit.
        putRow(row, { pid: stored?.pid ?? layer, x }, lead)
      })
    })
    for (const [cells, part] of [
      [sheet.heads, 'th'],
      [sheet.totals, 'td2'],
    ] as const) {
      const ys = order(cells, 'y')
      cells.forEach((cell, at) => put(cell, part, { y: ys[at] }, {}))
    }
  }

  function planGroups(sheet: GridSheet) {
    const places = order(
      sheet.groups.map((group) => group.head),
      'paixu',
    )
    sheet.groups.forEach(({ head, columns }, at) => {
      const paixu = places[at]
      const y = contentOf(head)?.y ?? identity('cate1', 'y', paixu!)
      put(head, 'cate1', { paixu }, { x: 1, y })
      const columnPlaces = order(columns, 'paixu')
      columns.forEach((cell, index) => {
        // A new small column takes its place as y and its group as pid for good; later moves
        // change paixu and newpid.
        const key = columnPlaces[index]
        put(cell, 'cate2', { newpid: y, paixu: key }, { x: 2, y: key, pid: y })
      })
    })
  }

  function planColumns(columns: readonly Column[]) {
    const places = order(
      columns.map((column) => column.head),
      'paixu',
    )
    columns.forEach(({ head, flow, summary }, at) => {
      const paixu = places[at]
      // A column's cells are found by the key of its head.
      const key = head.key || newKey('th')
      // A new column gets all three records, even if empty. For a stored one, an empty flow or
      // summary cell without a record stays unwritten.
      const fixed = records.has(key) ? undefined : { y: paixu }
      put(head, 'th', { paixu }, { y: paixu, show: true }, key)
      // A head 1_0_th_3 has its flow cell in 1_0_td1_3, which is how reading finds it.
      put(flow, 'td1', {}, fixed, key.replace('_th', '_td1'))
      put(summary, 'td2', {}, fixed, key.replace('_th', '_td2'))
    })
  }

  const theme = after.title.rest?.theme
  put(after.title, '', typeof theme === 'string' ? { theme } : {})
  put(after.summary, '', {})
  put(after.golden, '', {})
  if (!isGrid(after) || !isGrid(before)) {
    if (!isGrid(after)) planColumns(after.columns)
    // Hiding the head is enough: the flow and summary cells are looked up from heads that show.
    if (!isGrid(before)) before.columns.forEach(({ head }) => gone(head) && hide(head))
    return { created, edits }
  }

  if (after.kind === 'shuang') planLayers(after)
  else planRows(after.layers[0]?.rows ?? [])
  planGroups(after)

  for (const { head, rows } of before.layers) {
    if (gone(head)) hide(head)
    for (const row of rows) {
      // In a row that stays, single cells may have gone with a column or petal. A row that went is
      // hidden by its head, unless its layer went too and already takes it out of view.
      if (!gone(row[0]!)) drop(row)
      else if (!gone(head)) hide(row[0])
    }
  }
  for (const group of before.groups) drop([group.head, ...group.columns])
  drop(before.heads)
  drop(before.totals)
  return { created, edits }
}

/** The records as they are once the plan is accepted. */
export function applyPlan(records: FieldRecords, plan: FieldPlan): Map<string, FieldRecord> {
  // The map is copied and changed records are replaced, never altered, because cellOf remembers
  // cells by record object.
  const result = new Map(records)
  for (const { k, content } of plan.created) result.set(k, { k, version: 1, uidLast: '', content })
  for (const { k, change } of plan.edits) {
    // An edit whose key has no record is passed over.
    const record = result.get(k)
    if (record) result.set(k, { ...record, content: { ...record.content, ...change } })
  }
  return result
}
