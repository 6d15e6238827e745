import { isBlankHtml } from '@/text/html'
import { isGrid, newCell } from './cells'
import type { Cell, GridSheet, Layer, SheetEdit } from './model'

const TOTAL_COLOR = '#e2f2fd'

/**
 * Surplus cells leave at the end, missing ones come there; nothing is added to an empty row. What somebody
 * wrote in a surplus one stands in the last that stays.
 */
function fit(cells: readonly Cell[], width: number, bg: string): readonly Cell[] {
  if (!cells.length || cells.length === width) return cells
  const missing = Math.max(0, width - cells.length)
  const fitting = cells.slice(0, width)
  const words = cells.slice(width).filter(({ html }) => !isBlankHtml(html))
  const last = fitting.at(-1)
  if (last && words.length)
    fitting.splice(-1, 1, { ...last, html: [last, ...words].map(({ html }) => html).join('') })
  return [...fitting, ...Array.from({ length: missing }, () => newCell({ bg }))]
}

function fitRows(layer: Layer, width: number, last = '#fff'): Layer {
  const rows = layer.rows.map((row, at) => {
    return fit(row, width, at === layer.rows.length - 1 ? last : '#fff')
  })
  return rows.every((row, at) => row === layer.rows[at]) ? layer : { ...layer, rows }
}

/** How many cells the heads of a grid ask of each row; 0 when there are no heads to go by. */
export function widthOf({ kind, groups, heads, layers }: GridSheet): number {
  if (kind === 'shuang') return Math.max(0, heads.length - 1)
  if (kind !== 'dan2') return layers[0]?.rows[0]?.length ?? 0
  const columns = groups.reduce((sum, group) => sum + group.columns.length, 0)
  return columns && columns + 1
}

/**
 * Two people who add columns at the same time, or a write that was cut short, can leave rows of
 * different lengths: this brings them all to the width of the heads. Layers without rows go.
 */
export const repairColumns: SheetEdit = (sheet) => {
  if (!isGrid(sheet) || sheet.kind === 'luoxuan') return sheet
  const width = widthOf(sheet)
  if (!width) return sheet
  const isLayered = sheet.kind === 'shuang'
  const layers = sheet.layers
    .filter(({ rows }) => !isLayered || rows.length)
    .map((layer) => fitRows(layer, width, isLayered ? '#fff' : TOTAL_COLOR))
  const totals = isLayered ? fit(sheet.totals, width - 1, TOTAL_COLOR) : sheet.totals
  const isSame =
    totals === sheet.totals &&
    layers.length === sheet.layers.length &&
    layers.every((layer, at) => layer === sheet.layers[at])
  return isSame ? sheet : { ...sheet, layers, totals }
}
