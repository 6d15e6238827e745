import type { Cell, CellChanges, GridSheet, Layer, Place, Row, Sheet } from './model'

export const TEXT_COLOR = '#333'

/** What stands beside the rows of a flow sheet, until its template names them otherwise. */
export const flowLabels = ['主题', '标题', '流水', '单列总结', '一句总结', '九行金句']

/** What a chain calls the same cells. */
export const chainLabels = ['主题', '创新增量', '变量', '补充增量', '存量', '九行金句']

/** A cell that is not stored yet: it gets its key from the store that takes it in. */
export const newCell = (look: Partial<Cell> = {}): Cell => ({
  key: '',
  html: '',
  link: '',
  bg: '#fff',
  color: TEXT_COLOR,
  weight: 'normal',
  ...look,
})

export const headCell = (html: string, bg: string): Cell => newCell({ html, bg, weight: 'bold' })

export const isGrid = (sheet: Sheet): sheet is GridSheet => 'layers' in sheet

// Gives back the very same list when nothing in it changed, so that views can compare by identity.
function mapSame<T>(list: readonly T[], change: (item: T, at: number) => T): readonly T[] {
  let result: T[] | null = null
  list.forEach((item, at) => {
    const next = change(item, at)
    if (next !== item) (result ??= [...list])[at] = next
  })
  return result ?? list
}

function patch<T extends object>(target: T, change: Partial<T>): T {
  const names = Object.keys(change) as (keyof T)[]
  return names.every((name) => target[name] === change[name]) ? target : { ...target, ...change }
}

function changeParts(sheet: Sheet, change: (cell: Cell) => Cell): Sheet {
  const frame = {
    title: change(sheet.title),
    summary: change(sheet.summary),
    golden: change(sheet.golden),
    ...(sheet.circles && {
      circles: mapSame(sheet.circles, (circle) => changeParts(circle, change)),
    }),
  }
  if (!isGrid(sheet)) {
    const columns = mapSame(sheet.columns, (column) =>
      patch(column, {
        head: change(column.head),
        flow: change(column.flow),
        summary: change(column.summary),
      }),
    )
    return patch(sheet, { ...frame, columns })
  }
  const mapLayer = (layer: Layer) =>
    patch(layer, {
      head: layer.head && change(layer.head),
      rows: mapSame(layer.rows, (row) => mapSame(row, change)),
    })
  return patch(sheet, {
    ...frame,
    layers: mapSame(sheet.layers, mapLayer),
    groups: mapSame(sheet.groups, (group) =>
      patch(group, { head: change(group.head), columns: mapSame(group.columns, change) }),
    ),
    heads: mapSame(sheet.heads, change),
    totals: mapSame(sheet.totals, change),
  })
}

/** The sheet with `change` applied to every cell; whatever stays the same keeps its identity. */
export const mapCells = <S extends Sheet>(sheet: S, change: (cell: Cell) => Cell): S =>
  changeParts(sheet, change) as S

/** Gives the cells with these keys new texts, links or colours. */
export const changeCells = <S extends Sheet>(sheet: S, changes: CellChanges): S =>
  mapCells(sheet, (cell) => {
    const change = changes.get(cell.key)
    return change ? patch<Cell>(cell, change) : cell
  })

export function allCells(sheet: Sheet): Cell[] {
  const cells: Cell[] = []
  mapCells(sheet, (cell) => {
    cells.push(cell)
    return cell
  })
  return cells
}

/**
 * The cells that the Tab key goes through from this one: those that people fill, or else heads and labels.
 * Whoever has named a row goes on in that row.
 */
export function cellsLike(sheet: Sheet, key: string): Cell[] {
  const inRow = (row: Row) => (row[0]?.key === key ? row : row.slice(1))
  const body = isGrid(sheet)
    ? [...sheet.layers.flatMap(({ rows }) => rows.flatMap(inRow)), ...sheet.totals]
    : [...sheet.columns.map(({ flow }) => flow), ...sheet.columns.map(({ summary }) => summary)]
  const filled = new Set([sheet.title, ...body, sheet.summary, sheet.golden])
  const isFilled = [...filled].some((cell) => cell.key === key)
  return isFilled ? [...filled] : allCells(sheet).filter((cell) => !filled.has(cell))
}

export const findCell = (sheet: Sheet, key: string): Cell | undefined =>
  allCells(sheet).find((cell) => cell.key === key)

/** The body cell at a place; in a flow sheet row 0 is the flow cell and row 1 the summary. */
export function cellAt(sheet: Sheet, { layer, row, col }: Place): Cell | undefined {
  if (isGrid(sheet)) return sheet.layers[layer]?.rows[row]?.[col]
  const column = sheet.columns[col]
  return row === 0 ? column?.flow : row === 1 ? column?.summary : undefined
}

/** Where a body cell stands now. Places shift when others add or move something: keep the key. */
export function placeOf(sheet: Sheet, key: string): Place | undefined {
  if (!isGrid(sheet)) {
    for (const [col, column] of sheet.columns.entries()) {
      if (column.flow.key === key) return { layer: 0, row: 0, col }
      if (column.summary.key === key) return { layer: 0, row: 1, col }
    }
    return undefined
  }
  for (const [layer, { rows }] of sheet.layers.entries()) {
    for (const [row, cells] of rows.entries()) {
      const col = cells.findIndex((cell) => cell.key === key)
      if (col >= 0) return { layer, row, col }
    }
  }
  return undefined
}

export const lastRow = (sheet: Sheet, layer: number): number =>
  isGrid(sheet) ? (sheet.layers[layer]?.rows.length ?? 0) - 1 : 1

/**
 * The keys of the body cells from one corner to the other. Through several layers it runs like a
 * selection of text: whole layers between the two, always the same columns.
 */
export function cellsBetween(sheet: Sheet, from: Place, to: Place): string[] {
  const [first, last] =
    from.layer < to.layer || (from.layer === to.layer && from.row <= to.row)
      ? [from, to]
      : [to, from]
  const left = Math.min(from.col, to.col)
  const right = Math.max(from.col, to.col)
  const keys: string[] = []
  for (let layer = first.layer; layer <= last.layer; layer++) {
    const start = layer === first.layer ? first.row : 0
    const end = layer === last.layer ? last.row : lastRow(sheet, layer)
    for (let row = start; row <= end; row++) {
      for (let col = left; col <= right; col++) {
        const cell = cellAt(sheet, { layer, row, col })
        if (cell) keys.push(cell.key)
      }
    }
  }
  return keys
}
