import { headCell, mapCells, newCell } from './cells'
import type { GridKind, GridSheet, Layer, Row } from './model'
import { newColumn } from './newSheet'

const GROUP = 3

/**
 * Seven items give lists of three, three and one; an empty list gives none.
 */
const chunks = <T>(list: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(list.length / GROUP) }, (_, at) =>
    list.slice(at * GROUP, (at + 1) * GROUP),
  )

const oneLayer = (rows: readonly Row[]): Layer[] => [{ head: null, rows }]

/**
 * Spread after the old sheet and before the new parts, so that nothing of the former kind stays
 * behind.
 */
const bare = { layers: [], groups: [], heads: [], totals: [] }

const head = (html: string) => ({ ...newColumn(html).head })

function toSingle(sheet: GridSheet, color: string): GridSheet {
  const corner = headCell('分层分类', color)
  if (sheet.kind === 'dan2') {
    const header = [corner, ...sheet.groups.flatMap((group) => group.columns)]
    const rows = sheet.layers[0]?.rows ?? []
    return { ...sheet, ...bare, kind: 'dan', layers: oneLayer([header, ...rows]) }
  }
  // The first two heads name the layer and the row; one corner cell replaces both.
  const header = [corner, ...sheet.heads.slice(2).map((cell) => headCell(cell.html, color))]
  const body = sheet.layers.flatMap((layer) => layer.rows)
  const totals = sheet.totals.map((cell) => newCell({ html: cell.html, bg: color }))
  // Totals have no label of their own, so one goes in front to keep them under their columns.
  const closing = [headCell('单列总结', color), ...totals]
  return { ...sheet, ...bare, kind: 'dan', layers: oneLayer([header, ...body, closing]) }
}

function toDouble(sheet: GridSheet, color: string): GridSheet {
  const rows = sheet.layers[0]?.rows ?? []
  // The first row becomes the heads and the last the totals; five rows between them make layers of
  // three and two.
  const layers = chunks(rows.slice(1, -1)).map((group, at) => ({
    head: headCell(`大层${at + 1}`, color),
    rows: group,
  }))
  const columns = (rows[0] ?? []).slice(1).map((cell) => head(cell.html))
  const totals = (rows.at(-1) ?? []).slice(1).map((cell) => newCell({ html: cell.html }))
  const heads = [head('大层'), head('小层'), ...columns]
  return { ...sheet, ...bare, kind: 'shuang', layers, heads, totals }
}

function toTwoLevel(sheet: GridSheet, color: string): GridSheet {
  const [header = [], ...rows] = sheet.layers[0]?.rows ?? []
  const groups = chunks(header.slice(1)).map((columns, at) => ({
    head: headCell(`大标题${at + 1}`, color),
    columns,
  }))
  return { ...sheet, ...bare, kind: 'dan2', layers: oneLayer(rows), groups }
}

/** A copy of a sheet whose cells are not stored anywhere yet. */
const copyOf = (sheet: GridSheet): GridSheet =>
  mapCells(sheet, (cell) => (cell.key ? { ...cell, key: '' } : cell))

/** The sheet as another kind of grid, with all its texts; names of layers or groups may be lost. */
export function convertSheet(sheet: GridSheet, kind: GridKind, color: string): GridSheet {
  // These cases return the very same sheet, with its keys.
  if (sheet.kind === kind || sheet.kind === 'luoxuan' || kind === 'luoxuan') return sheet
  const single = sheet.kind === 'dan' ? sheet : toSingle(sheet, color)
  if (kind === 'shuang') return copyOf(toDouble(single, color))
  return copyOf(kind === 'dan2' ? toTwoLevel(single, color) : single)
}

/** A sheet from elsewhere with its heads, labels and closing row in another colour. */
export function inColor(sheet: GridSheet, color: string): GridSheet {
  const old = sheet.layers.at(-1)?.rows.at(-1)?.[0]?.bg
  // Replacing the default background would recolour the ordinary cells too.
  if (!old || old === newCell().bg) return sheet
  return mapCells(sheet, (cell) => (cell.bg === old ? { ...cell, bg: color } : cell))
}
