import { chainLabels, flowLabels, isGrid } from '@/sheets/core/cells'
import type { Cell, ColumnSheet, GridSheet, Row, Sheet } from '@/sheets/core/model'
import { linesOf } from '@/text/html'

export type CellStyle = 'group' | 'head' | 'title' | 'body' | 'summary' | 'total'

/** A cell of a spreadsheet; it covers one column and one row unless it says otherwise. */
export interface SpreadsheetCell {
  readonly text: string
  readonly style: CellStyle
  readonly columns?: number
  readonly rows?: number
}

export type SpreadsheetRow = readonly SpreadsheetCell[]

const cellOf =
  (style: CellStyle) =>
  ({ html }: Cell): SpreadsheetCell => ({ text: linesOf(html), style })

/** The names at the start of rows cover two columns, as the two layers of a table do. */
const label = (text: string, columns = 2): SpreadsheetCell => ({ text, style: 'head', columns })

const wide = (
  name: string,
  cell: Cell,
  style: CellStyle,
  columns: number,
  labels = 2,
): SpreadsheetRow => [
  label(name, labels),
  { ...cellOf(style)(cell), columns: Math.max(1, columns) },
]

function columnRows(
  { kind, title, summary, golden, columns }: ColumnSheet,
  labels?: number,
): SpreadsheetRow[] {
  const width = columns.length
  const names = kind === 'lian' ? chainLabels : flowLabels
  const named = (at: number, cells: SpreadsheetRow) => [label(names[at]!, labels), ...cells]
  return [
    wide(names[0]!, title, 'title', width, labels),
    named(
      1,
      columns.map(({ head }) => cellOf('head')(head)),
    ),
    named(
      2,
      columns.map(({ flow }) => cellOf('body')(flow)),
    ),
    named(
      3,
      columns.map((column) => cellOf('summary')(column.summary)),
    ),
    wide(names[4]!, summary, 'total', width, labels),
    wide(names[5]!, golden, 'total', width, labels),
  ]
}

const bodyRow = ([first, ...cells]: Row, style: CellStyle): SpreadsheetRow => [
  ...(first ? [label(linesOf(first.html))] : []),
  ...cells.map(cellOf(style)),
]

/** The rows between title and summaries, and how many columns stand beside the names. */
function tableOf({ kind, layers, groups, heads, totals }: GridSheet): [SpreadsheetRow[], number] {
  if (kind === 'shuang') {
    const rows = layers.flatMap(({ head, rows: lines }) =>
      lines.map(([first, ...cells], at): SpreadsheetRow => [
        ...(at === 0 && head ? [{ ...cellOf('head')(head), rows: lines.length }] : []),
        ...(first ? [cellOf('head')(first)] : []),
        ...cells.map(cellOf('body')),
      ]),
    )
    const sums = [label('单列总结'), ...totals.map(cellOf('head'))]
    return [[heads.map(cellOf('head')), ...rows, sums], heads.length - 2]
  }
  const rows = layers[0]?.rows ?? []
  const last = rows.length - 1
  if (kind === 'dan2') {
    const columns = groups.flatMap((group) => group.columns)
    const outer = groups.map((group) => ({
      ...cellOf('head')(group.head),
      columns: group.columns.length,
    }))
    const body = rows.map((row, at) => bodyRow(row, at === last ? 'summary' : 'body'))
    const names = [{ ...label('标题'), rows: 2 }, ...outer]
    return [[names, columns.map(cellOf('head')), ...body], columns.length]
  }
  // Circles may have more petals than the first.
  const width = Math.max(0, ...rows.map((row) => row.length - 1))
  const styleAt = (at: number) => (at === 0 ? 'head' : at === last ? 'summary' : 'body')
  return [rows.map((row, at) => bodyRow(row, styleAt(at))), width]
}

/** A sheet of any kind as rows of a spreadsheet. `labels`: how many columns the names of a flow sheet cover. */
export function sheetRows(sheet: Sheet, labels?: number): SpreadsheetRow[] {
  const { title, summary, golden, circles } = sheet
  if (circles)
    return [
      [{ ...cellOf('group')(title), columns: 4 }],
      ...circles.flatMap((circle) => sheetRows(circle)),
    ]
  if (!isGrid(sheet)) {
    if (sheet.kind !== 'write') return columnRows(sheet, labels)
    const text = sheet.columns[0]?.flow ?? title
    return [wide('主题', title, 'title', 9), wide('正文', text, 'body', 9)]
  }
  const [rows, width] = tableOf(sheet)
  return [
    wide('主题', title, 'title', width),
    ...rows,
    wide('一句总结', summary, 'total', width),
    wide('九行金句', golden, 'total', width),
  ]
}

export interface SheetSection {
  readonly title: string
  readonly sheets: readonly Sheet[]
  /** Its title stands there without any sheet, too. */
  readonly isNamedAlways?: boolean
  readonly labels?: number
}

/** All sheets one below the other, with an empty row around each. */
export const sectionRows = (sections: readonly SheetSection[]): SpreadsheetRow[] => [
  [],
  ...sections
    .filter(({ sheets, isNamedAlways }) => isNamedAlways || sheets.length > 0)
    .flatMap(({ title, sheets, labels }) => [
      [{ text: title, style: 'group', columns: 4 } as const],
      ...sheets.flatMap((sheet) => [...sheetRows(sheet, labels), []]),
    ]),
]
