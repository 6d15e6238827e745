/*
 * Translates the key of a cell into a name built from its position, trying the parts of the sheet
 * in turn until one holds the key. Keys must therefore differ: where several cells share one, the
 * first part tried wins. A key found nowhere gives undefined.
 */
import { isGrid, placeOf } from './cells'
import type { Cell, Sheet } from './model'

/** The name of a cell's part of the sheet ("biaoti", "th3", "td10-2" ...). */
export function cellId(sheet: Sheet, key: string): string | undefined {
  if (sheet.title.key === key) return 'biaoti'
  if (sheet.summary.key === key) return 'zong'
  if (sheet.golden.key === key) return 'jinju'
  if (!isGrid(sheet)) {
    for (const [at, column] of sheet.columns.entries()) {
      if (column.head.key === key) return `th${at + 1}`
      if (column.flow.key === key) return `td1${at + 1}`
      if (column.summary.key === key) return `td2${at + 1}`
    }
    return undefined
  }
  // Rows, columns and layers count from 0 here: row 0, column 2 gives "td10-2", and in layer 1 of
  // a `shuang` sheet "td11-0-2".
  const place = placeOf(sheet, key)
  if (place) {
    const within = `${place.row}-${place.col}`
    return sheet.kind === 'shuang' ? `td1${place.layer}-${within}` : `td1${within}`
  }
  const at = (cells: readonly (Cell | null)[]) => cells.findIndex((cell) => cell?.key === key)
  const head = at(sheet.heads)
  if (head >= 0) return `th${head + 1}`
  const total = at(sheet.totals)
  if (total >= 0) return `td2${total + 1}`
  // Layers without a head give null, which `at` passes over, so the index remains that of the
  // layer.
  const layer = at(sheet.layers.map((layer) => layer.head))
  if (layer >= 0) return `td0${layer}`
  // Group heads count from 1, but the columns within them use the group's index from 0: the first
  // group gives "cate11" and "cate20-0".
  for (const [index, group] of sheet.groups.entries()) {
    if (group.head.key === key) return `cate1${index + 1}`
    const column = at(group.columns)
    if (column >= 0) return `cate2${index}-${column}`
  }
  return undefined
}
