/*
 * Builds fresh sheets from a template. The path runs from firstSheets through newSheet, which
 * picks columns or a grid by the sheet type, to newGrid, which lays out cells by the template's
 * own type. An unknown sheet type gives undefined from newSheet and so an empty list from
 * firstSheets.
 */
import { headCell, newCell } from './cells'
import type {
  Cell,
  Column,
  ColumnKind,
  ColumnSheet,
  GridKind,
  GridSheet,
  Row,
  Sheet,
  SheetTemplate,
} from './model'
import { onSide } from './sides'

/** The title of a spiral until somebody names it. */
export const UNNAMED_SPIRAL = '螺旋线标题'

const plain = (html = ''): Cell => newCell({ html, bg: '', color: '', weight: '' })

const frame = (title: string) => ({ title: plain(title), summary: plain(), golden: plain() })

export const newColumn = (head = ''): Column => ({
  head: plain(head),
  flow: plain(),
  summary: plain(),
})

const newColumnSheet = (
  kind: ColumnKind,
  title: string,
  columns: readonly Column[],
): ColumnSheet => ({ kind, ...frame(title), columns })

/**
 * The parts are spread last, so they replace the empty lists; a caller names only the lists that
 * its kind fills.
 */
export const newGridSheet = (
  kind: GridKind,
  title: string,
  parts: Partial<GridSheet>,
): GridSheet => ({
  kind,
  ...frame(title),
  layers: [],
  groups: [],
  heads: [],
  totals: [],
  ...parts,
})

const split = (texts: readonly string[] = []) => texts.map((text) => text.split(','))

/**
 * A count below zero gives an empty list, as when a 'shuang' template has no row texts and its
 * width is -2.
 */
const fill = (count: number, make: () => Cell) => Array.from({ length: Math.max(0, count) }, make)

/**
 * The first text of `row` is the corner above the row labels, so the body skips it: 4 row texts
 * and 3 col texts give 4 rows of 4 cells. Only the last row's body takes the template's color.
 */
function gridRows(template: SheetTemplate, color: string): Row[] {
  const { row = [], col = [], type, namesPetals } = template
  const hint = (head: string) => (type !== 'luoxuan' ? '' : namesPetals ? head : '内容')
  const rows = col.map((text, at) => {
    const bg = at === col.length - 1 ? color : '#fff'
    const body = row.slice(1).map((head) => newCell({ html: hint(head), bg }))
    return [headCell(text, color), ...body]
  })
  return [row.map((text) => headCell(text, color)), ...rows]
}

function newGrid(template: SheetTemplate, title: string): GridSheet {
  const { row = [], col = [], color = '#fff' } = template
  if (template.type === 'dan2') {
    const groups = split(row).map(([head = '', ...columns]) => ({
      head: headCell(head, color),
      columns: columns.map((text) => headCell(text, color)),
    }))
    // Group heads span their columns and add no width: '甲,乙,丙' and '丁,戊' make 2 + 1 = 3 cells
    // beside each row label.
    const width = groups.reduce((sum, group) => sum + group.columns.length, 0)
    const rows = col.map((html, at) => {
      const bg = at === col.length - 1 ? color : '#fff'
      return [newCell({ html, bg: color }), ...fill(width, () => newCell({ bg }))]
    })
    return newGridSheet('dan2', title, { groups, layers: [{ head: null, rows }] })
  }
  if (template.type === 'shuang') {
    // Two heads stand over the layer heads and row labels, so 6 row texts leave 4 cells in each
    // row and 4 totals.
    const width = row.length - 2
    const layers = split(col).map(([head = '', ...rows]) => ({
      head: headCell(head, color),
      rows: rows.map((text) => [headCell(text, color), ...fill(width, newCell)]),
    }))
    const totals = fill(width, newCell)
    return newGridSheet('shuang', title, { heads: row.map(plain), layers, totals })
  }
  const kind = template.type === 'luoxuan' ? 'luoxuan' : 'dan'
  return newGridSheet(kind, title, { layers: [{ head: null, rows: gridRows(template, color) }] })
}

/** A fresh sheet as a mode's template describes it; undefined for an unknown kind. */
export function newSheet(
  template: SheetTemplate,
  sheettype: string,
  title = '',
): Sheet | undefined {
  if (sheettype === 'quanjing') return newGrid(template, title)
  if (sheettype === 'write') return newColumnSheet('write', title, [newColumn()])
  if (sheettype !== 'liushui' && sheettype !== 'lian') return undefined
  const names = template.biaoti?.split(',') ?? []
  // There are nine columns whatever the template names: three names leave six heads empty, and a
  // tenth name is dropped.
  const columns = Array.from({ length: 9 }, (_, at) => newColumn(names[at]))
  return newColumnSheet(sheettype, title, columns)
}

/** The sheets with which a group of a new document begins; circles take the sides of a matter in turn. */
export function firstSheets(template: SheetTemplate, sheettype: string, title: string): Sheet[] {
  const sheet = newSheet(template, sheettype, title)
  if (!sheet) return []
  // Outside "energy" the list repeats one and the same sheet object, so it must be replaced on
  // edit, not changed in place. A `begins` of 0 gives no sheets.
  return Array.from({ length: template.begins ?? 1 }, (_, at) =>
    template.type1 === 'energy' ? onSide(sheet, at) : sheet,
  )
}
