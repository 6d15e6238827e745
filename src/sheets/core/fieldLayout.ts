/*
 * Translates between the flat records of a document and its sheets. For reading, getProBiaodata
 * sorts the records by sheet and part, then readSheet picks the reader for the kind named in the
 * title's key; these readers join cells by shared numbers or matching keys and order them by
 * place. For writing, writeSheet numbers a new sheet from scratch in the same scheme. Keys and
 * numbers made there must stay in step with what the readers look for.
 */
import { plainColour } from '@/text/textOn'
import { isGrid, TEXT_COLOR } from './cells'
import { splitKey, type FieldContent, type FieldRecord, type NewField } from './fields'
import type { Cell, Column, Layer, Row, Sheet } from './model'
import { STEP } from './orderKeys'

// ---- reading ----

export const linkOf = (lsid: unknown) =>
  lsid && lsid !== '0' ? String(lsid as string | number) : ''

/**
 * Keyed by the record object, so a record must be replaced and not altered: a changed one would go
 * on giving its old cell. Entries vanish with their records.
 */
const known = new WeakMap<FieldRecord, Cell>()

/** The cell of a record. The same record always gives the same cell. */
export function cellOf(field: FieldRecord): Cell {
  let cell = known.get(field)
  if (!cell) {
    const { data, lsid, bgcolor = '', color = '', weight = '', theme } = field.content
    const bg = plainColour(bgcolor)
    const look = { html: data ?? '', link: linkOf(lsid), bg, color, weight }
    // `rest` is there only when a theme is stored, so other cells don't carry an empty one.
    cell = { key: field.k, ...look, ...(theme !== undefined && { rest: { theme } }) }
    known.set(field, cell)
  }
  return cell
}

/** A cell that has no record yet. */
export const missing = (key: string): Cell => ({
  key,
  html: '',
  link: '',
  bg: '',
  color: '',
  weight: '',
})

type Place = 'paixu' | 'x' | 'y'

/**
 * Sorts the given array itself and returns it. A missing place counts as 0, and equal places are
 * ordered by key, so the result doesn't depend on the order in which records arrive.
 */
const sortBy = (fields: FieldRecord[], place: Place) =>
  fields.sort(
    (one, other) =>
      (one.content[place] ?? 0) - (other.content[place] ?? 0) || (one.k < other.k ? -1 : 1),
  )

const shown = (field: FieldRecord) => field.content.show === true

/**
 * Groups appear in the order of their first record, and records keep their order within a group.
 */
function groupBy<K>(fields: readonly FieldRecord[], keyOf: (field: FieldRecord) => K) {
  const groups = new Map<K, FieldRecord[]>()
  for (const field of fields) {
    const key = keyOf(field)
    const group = groups.get(key)
    if (group) group.push(field)
    else groups.set(key, [field])
  }
  return groups
}

// A row's head says whether the row shows. Older moves put cells in front of it: it still leads.
function rowInOrder(fields: FieldRecord[]): FieldRecord[] {
  sortBy(fields, 'y')
  // Only the head has `show`, whether true or false. With y 84375 for a moved cell and 100000 for
  // the head, sorting puts the head second and it is taken back to the front.
  const head = fields.findIndex((field) => field.content.show !== undefined)
  if (head > 0) fields.unshift(...fields.splice(head, 1))
  return fields
}

function readRows(fields: readonly FieldRecord[]): Row[] {
  // Cells with the same x are one row, whatever their keys say.
  const rows = [...groupBy(fields, (field) => field.content.x).values()].map(rowInOrder)
  // Rows are filtered and sorted by their heads alone, then each head leads back to its full row.
  const heads = new Map(rows.map((row) => [row[0]!, row]))
  return sortBy([...heads.keys()].filter(shown), 'paixu').map((head) =>
    heads.get(head)!.map(cellOf),
  )
}

type Parts = (name: string) => FieldRecord[]

function readLayers(parts: Parts): Layer[] {
  // Rows are joined by pid as well as x, because x starts again in each layer of a newly written
  // sheet.
  const rows = groupBy(parts('td1'), ({ content }) => `${content.pid}_${content.x}`)
  // newpid, found on row heads, names the layer where the row stands now; pid may still name the
  // one it came from.
  const heads = groupBy(
    parts('td1').filter((field) => field.content.newpid !== undefined && shown(field)),
    (field) => field.content.newpid,
  )
  // The group is certain to exist, since the head itself is one of its cells.
  const readRow = ({ content }: FieldRecord) =>
    rowInOrder(rows.get(`${content.pid}_${content.x}`)!).map(cellOf)
  // A layer whose number no row head names is still shown, with no rows.
  return sortBy(parts('td0').filter(shown), 'paixu').map((head) => ({
    head: cellOf(head),
    rows: sortBy(heads.get(head.content.x) ?? [], 'paixu').map(readRow),
  }))
}

function readGroups(parts: Parts) {
  // A small column belongs to the group whose head has its newpid as y.
  const columns = groupBy(parts('cate2'), (field) => field.content.newpid)
  return sortBy(parts('cate1'), 'paixu').map((head) => ({
    head: cellOf(head),
    columns: sortBy(columns.get(head.content.y) ?? [], 'paixu').map(cellOf),
  }))
}

function readColumns(parts: Parts): Column[] {
  const cells = new Map([...parts('td1'), ...parts('td2')].map((field) => [field.k, field]))
  // A cell without a record comes back empty but with the key it should have, so a text typed
  // later is stored where reading will find it.
  const cell = (key: string) => {
    const field = cells.get(key)
    return field ? cellOf(field) : missing(key)
  }
  return sortBy(parts('th').filter(shown), 'paixu').map((head) => ({
    head: cellOf(head),
    flow: cell(head.k.replace('_th', '_td1')),
    summary: cell(head.k.replace('_th', '_td2')),
  }))
}

function readSheet(title: FieldRecord, parts: Parts): Sheet | undefined {
  const { sheet } = splitKey(title.k)
  // In 100000_2_biaoti_quanjing_dan2 the fourth part is the sheet type and the fifth the kind of
  // grid.
  const [, , , sheettype, type] = title.k.split('_')
  const one = (part: string) => {
    const field = parts(part)[0]
    return field ? cellOf(field) : missing(`${sheet}_${part}`)
  }
  const frame = { title: cellOf(title), summary: one('onezong'), golden: one('jinju') }
  if (sheettype === 'liushui' || sheettype === 'lian') {
    return { kind: sheettype, ...frame, columns: readColumns(parts) }
  }
  const grid = { ...frame, layers: [], groups: [], heads: [], totals: [] }
  if (type === 'shuang') {
    const heads = sortBy(parts('th'), 'y').map(cellOf)
    const totals = sortBy(parts('td2'), 'y').map(cellOf)
    return { ...grid, kind: type, layers: readLayers(parts), heads, totals }
  }
  const layers = [{ head: null, rows: readRows(parts('td1')) }]
  if (type === 'dan2') return { ...grid, kind: type, layers, groups: readGroups(parts) }
  // A grid whose type is missing or not known is read as 'dan'.
  return { ...grid, kind: type === 'luoxuan' ? type : 'dan', layers }
}

/** The sheets of a document, group by group, in the order they are shown. */
export function getProBiaodata(fields: Iterable<FieldRecord>, groupCount: number): Sheet[][] {
  const sheets = new Map<string, Map<string, FieldRecord[]>>()
  const titles: FieldRecord[][] = Array.from({ length: groupCount }, () => [])
  for (const field of fields) {
    // Only an exact true counts, so records without the flag are left out too.
    if (field.content.isuse !== true) continue
    const { sheet, group, part } = splitKey(field.k)
    if (part === 'biaoti') {
      // A title whose group is beyond groupCount is passed over, and its sheet doesn't appear.
      if (shown(field)) titles[group]?.push(field)
      continue
    }
    let parts = sheets.get(sheet)
    if (!parts) sheets.set(sheet, (parts = new Map()))
    const list = parts.get(part)
    if (list) list.push(field)
    else parts.set(part, [field])
  }
  // Sheets are built only after all records are sorted in, so a title may come before or after its
  // cells.
  return titles.map((group) =>
    sortBy(group, 'paixu')
      .map((title) => {
        const parts = sheets.get(splitKey(title.k).sheet)
        return readSheet(title, (part) => parts?.get(part) ?? [])
      })
      .filter((sheet) => sheet !== undefined),
  )
}

// ---- writing ----

export const storedLink = (link: string): number | string =>
  link === '' ? 0 : /^\d{1,15}$/.test(link) ? Number(link) : link

export interface SheetPlace {
  /** The number that all keys of the sheet begin with; no other sheet of the document has it. */
  readonly tabid: number
  /**
   * Counted from 0; it is the second number in each key.
   */
  readonly group: number
  /** Where the sheet stands among the others of its group; by default the id. */
  readonly paixu?: number
}

/**
 * All records of a new sheet. Every new field sheet is made here: from a template, a paste, a
 * conversion or an import.
 */
export function writeSheet(sheet: Sheet, { tabid, group, paixu = tabid }: SheetPlace): NewField[] {
  const fields: NewField[] = []
  const add = (part: string, cell: Cell, content: FieldContent) =>
    fields.push({
      k: `${tabid}_${group}_${part}`,
      content: { isuse: true, tabid, ...content, data: cell.html },
    })
  // Fills in a white background, the usual text colour and normal weight, so these records always
  // state their full look.
  const addStyled = (part: string, cell: Cell, content: FieldContent) =>
    add(part, cell, {
      ...content,
      bgcolor: cell.bg || '#fff',
      color: cell.color || TEXT_COLOR,
      lsid: storedLink(cell.link),
      weight: cell.weight || 'normal',
    })

  // Becomes part of the title's key, from which readSheet later learns the kind.
  const kind = isGrid(sheet) ? `quanjing_${sheet.kind}` : sheet.kind
  const { bg } = sheet.title
  add(`biaoti_${kind}`, sheet.title, { show: true, paixu, ...(bg && { bgcolor: bg }) })
  add('onezong', sheet.summary, {})
  add('jinju', sheet.golden, {})

  if (!isGrid(sheet)) {
    sheet.columns.forEach(({ head }, at) => {
      // Places go up in steps of STEP, which leaves numbers free between neighbours.
      const y = STEP * (at + 1)
      add(`th_${at + 1}`, head, { y, paixu: y, show: true })
    })
    sheet.columns.forEach(({ flow, summary }, at) => {
      const y = STEP * (at + 1)
      // The number must equal that of the column's th key, as the three cells find each other by
      // it alone.
      add(`td1_${at + 1}`, flow, { y })
      add(`td2_${at + 1}`, summary, { y })
    })
    return fields
  }

  if (sheet.kind === 'shuang') {
    sheet.heads.forEach((cell, at) => {
      // The two label heads get 1 and 2, the third head STEP, the fourth twice STEP. That matches
      // the row cells below, whose first column after the label is also at STEP.
      const y = at < 2 ? at + 1 : STEP * (at - 1)
      add(`th_${y}`, cell, { y })
    })
    sheet.layers.forEach(({ head, rows }, layer) => {
      const pid = STEP * (layer + 1)
      const place = { x: pid, y: 1, show: true, paixu: pid }
      if (head) addStyled(`td0_${pid}_1`, head, place)
      rows.forEach((row, at) => {
        const x = STEP * (at + 1)
        row.forEach((cell, col) => {
          const y = col === 0 ? 2 : STEP * col
          const lead = col === 0 ? { show: true, newpid: pid, paixu: x } : {}
          // The layer at the end of the key keeps rows with the same x in different layers apart.
          addStyled(`td1_${x}_${y}_${STEP * layer}`, cell, { x, y, pid, ...lead })
        })
      })
    })
    sheet.totals.forEach((cell, at) => {
      // Totals have no label, so the first one stands at STEP, under the first real column.
      const y = STEP * (at + 1)
      addStyled(`td2_${y}`, cell, { y })
    })
    return fields
  }

  sheet.groups.forEach(({ head, columns }, at) => {
    const pid = STEP * (at + 1)
    addStyled(`cate1_1_${pid}`, head, { x: 1, y: pid, paixu: pid })
    // y starts again in each group, so the key names the group as well.
    columns.forEach((cell, column) => {
      const y = STEP * (column + 1)
      addStyled(`cate2_${y}_2_${pid}`, cell, { x: 2, y, pid, newpid: pid, paixu: y })
    })
  })
  // These kinds have a single layer. The label is at STEP here and the first column at twice STEP,
  // unlike in 'shuang'.
  sheet.layers[0]?.rows.forEach((row, at) => {
    const x = STEP * (at + 1)
    row.forEach((cell, col) => {
      const y = STEP * (col + 1)
      const lead = col === 0 ? { show: true, paixu: x } : {}
      addStyled(`td1_${x}_${y}`, cell, { x, y, ...lead })
    })
  })
  return fields
}
