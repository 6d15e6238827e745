import { allCells, isGrid } from './cells'
import { cellName, keyOf, sheetOf } from './contentLayout'
import type { Cell, Row, Sheet } from './model'

/**
 * Gives the new cells of a sheet inside a document's content their names. `name` is asked with what
 * tells a new cell from the others: its row and its column. So an edit that is done again, on a sheet
 * that others changed meanwhile, gives each cell the name that it had.
 */
export function nameCells(sheet: Sheet, name: (cell: string) => string): Sheet {
  if (allCells(sheet).every(({ key }) => key)) return sheet
  const own = sheet.title.key ? sheetOf(sheet.title.key) : name('sheet')
  let count = 0
  const named = (cell: Cell, find: () => string) =>
    cell.key ? cell : { ...cell, key: keyOf(own, find()) }
  const columnName = (head: Cell) =>
    head.key ? cellName(head).slice('th'.length) : name(`column ${++count}`)

  const frame = {
    title: named(sheet.title, () => 'biaoti'),
    summary: named(sheet.summary, () => 'zong'),
    golden: named(sheet.golden, () => 'jinju'),
    ...(sheet.circles && {
      circles: sheet.circles.map((circle, at) =>
        nameCells(circle, (cell) => name(`circle ${at} ${cell}`)),
      ),
    }),
  }
  if (!isGrid(sheet)) {
    const columns = sheet.columns.map(({ head, flow, summary }) => {
      const column = columnName(head)
      return {
        head: named(head, () => `th${column}`),
        flow: named(flow, () => `td1${column}`),
        summary: named(summary, () => `td2${column}`),
      }
    })
    return { ...sheet, ...frame, columns }
  }

  const columns = sheet.heads.map(columnName)
  const heads = sheet.heads.map((head, at) => named(head, () => `th${columns[at]}`))
  const totals = sheet.totals.map((total, at) => named(total, () => `td2${columns[at + 2]}`))
  const layers = sheet.layers.map((layer) => {
    const rows: Row[] = []
    for (const row of layer.rows) {
      const above = sheet.kind === 'shuang' ? heads.slice(1) : rows[0]
      const label = row[0] && named(row[0], () => name(`row ${++count}`))
      const place = (at: number) =>
        above ? `${label?.key} ${above[at]?.key ?? at}` : `column ${++count}`
      rows.push(row.map((cell, at) => (at && label ? named(cell, () => name(place(at))) : label!)))
    }
    return { head: layer.head && named(layer.head, () => name(`layer ${++count}`)), rows }
  })
  return { ...sheet, ...frame, heads, totals, layers }
}
