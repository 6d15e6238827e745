import { textCell } from './cellHtml'
import { chainLabels, headCell, newCell } from './cells'
import type { Cell, GridKind, GridSheet } from './model'
import { newColumn, newGridSheet } from './newSheet'

/** Cells that were joined into the first of them, which holds their text. */
export interface Merge {
  readonly row: number
  readonly col: number
  readonly rows: number
  readonly columns: number
}

/** The first worksheet of a file: its rows from the top, "" for empty cells. */
export interface Worksheet {
  readonly rows: readonly (readonly unknown[])[]
  readonly merges?: readonly Merge[]
}

/** The rows of one table, from its "主题" on. */
interface Block {
  readonly grid: readonly (readonly string[])[]
  readonly merges: readonly Merge[]
  /** The column of its labels. */
  readonly first: number
  /** The row of "一句总结". */
  readonly end: number
}

const textOf = (value: unknown) => String(value ?? '').replaceAll('<p>', '\n')

const between = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, at) => from + at)

const topic = '主题'
const isEnd = (text: string) => text === '一句总结' || text === '一句话总结'

/** Finds the joined cells at a place. A workbook may hold very many: each is looked at once. */
function joinedAt(merges: readonly Merge[]) {
  const grid: Merge[][] = []
  for (const merge of merges) {
    for (const row of between(merge.row, merge.row + merge.rows - 1)) {
      const line = (grid[row] ??= [])
      for (const col of between(merge.col, merge.col + merge.columns - 1)) line[col] ??= merge
    }
  }
  return (row: number, col: number): Merge | undefined => grid[row]?.[col]
}

/** Columns that only lengthen the cells on their left hold nothing of their own. */
function withoutCoveredColumns(block: Block): Block {
  const { grid, merges } = block
  const mergeAt = joinedAt(merges)
  const isCovered = (col: number) =>
    between(0, block.end).every((row) => (mergeAt(row, col)?.col ?? col) < col)
  const widest = merges.reduce((most, { col, columns }) => Math.max(most, col + columns), 0)
  const gone = new Set(between(0, widest).filter(isCovered))
  /** How many columns stay before each. */
  const staying = [0]
  for (const col of between(0, widest)) staying.push(staying[col]! + (gone.has(col) ? 0 : 1))
  const left = (from: number, count: number) => staying[from + count]! - staying[from]!
  return {
    ...block,
    grid: grid.map((row) => row.filter((_, col) => !gone.has(col))),
    merges: merges.map((merge) => ({
      ...merge,
      col: left(0, merge.col),
      columns: left(merge.col, merge.columns),
    })),
  }
}

/** Chains have no "一句总结": theirs is the stock. */
const isChain = (rows: readonly (readonly string[])[], first: number, top = 0) =>
  chainLabels.every((name, at) => rows[top + at]?.[first] === name)

/** For each row the next one behind it that fits; -1 for none. */
function nextRows<Row>(rows: readonly Row[], fits: (row: Row) => boolean): number[] {
  const next = rows.map(() => -1)
  for (let at = rows.length - 1; at > 0; at--) next[at - 1] = fits(rows[at]!) ? at : next[at]!
  return next
}

/** Cuts a worksheet into its tables: each begins with "主题" and ends before the next one. */
function blocksOf({ rows, merges = [] }: Worksheet): Block[] {
  const grid = rows.map((row) => row.map(textOf))
  const ends = nextRows(grid, (row) => row.some(isEnd))
  const tops = nextRows(grid, (row) => row.includes(topic))
  const joined: Merge[][] = []
  for (const merge of merges) (joined[merge.row] ??= []).push(merge)
  const blocks: Block[] = []
  for (let top = 0; top < grid.length; top++) {
    const first = grid[top]!.indexOf(topic)
    if (first < 0) continue
    // Rows may be called that too, so the end of the table comes first.
    const end = isChain(grid, first, top) ? top + 4 : ends[top]!
    if (end < 0) continue
    const next = tops[end] ?? -1
    const rest = grid.slice(top, next < 0 ? undefined : next)
    blocks.push(
      withoutCoveredColumns({
        grid: rest,
        merges: rest.flatMap((_, at) =>
          (joined[top + at] ?? []).map((merge) => ({ ...merge, row: at })),
        ),
        first,
        end: end - top,
      }),
    )
    top = end
  }
  return blocks
}

/** What kind of table people drew who joined no cells. */
function guessedKind({ grid, first, end }: Block, closing: number, last: number): GridKind {
  const isGappy = (cells: (string | undefined)[]) => cells.filter((text) => !text).length >= 2
  if (isGappy(between(first, last - 1).map((col) => grid[1]?.[col]))) return 'dan2'
  // Two columns of labels: topic and summary stand behind both.
  const isWide = [0, end].some((row) => !grid[row]?.[first + 1] && grid[row]?.[first + 2])
  // A total in the second column says that no labels stand there; empty rows say nothing.
  const rows = grid.slice(1, closing).filter((row) => row.some(Boolean))
  const isLayered =
    isWide || (!grid[closing]?.[first + 1] && isGappy(rows.map((row) => row[first])))
  return isLayered ? 'shuang' : 'dan'
}

function readTable(block: Block, color: string, named: GridKind | undefined) {
  const { grid, merges, first, end } = block
  const at = (row: number, col: number) => grid[row]?.[col] ?? ''
  const mergeAt = joinedAt(merges)
  const closing = end - 1
  const top = 1
  if (closing <= top) return undefined

  // In our own workbooks the labels are two columns wide, so joined cells say where everything begins.
  const isJoined = merges.some(({ row, col }) => row === 0 && col === first)
  const begins = (row: number, col: number) => {
    const merge = mergeAt(row, col)
    if (merge) return merge.row === row && merge.col === col
    return at(row, col) !== '' || (isJoined && grid[row]!.some(Boolean))
  }
  const label = mergeAt(0, first)?.columns ?? 1
  const widths = grid.slice(0, closing).map((row) => row.findLastIndex((text) => text !== ''))
  const last = isJoined
    ? first + label + (mergeAt(0, first + label)?.columns ?? 1) - 1
    : Math.max(0, ...widths)
  if (last <= 0) return undefined

  const joinedKind = () =>
    label > 1 ? 'shuang' : (mergeAt(top, first)?.rows ?? 1) > 1 ? 'dan2' : 'dan'
  const kind = named ?? (isJoined ? joinedKind() : guessedKind(block, closing, last))

  const plain = (text: string) => ({ ...newColumn().head, html: textCell(text) })
  const head = (row: number, col: number) => headCell(textCell(at(row, col)), color)
  const body = (row: number, col: number): Cell => newCell({ html: textCell(at(row, col)) })
  const row = (index: number, isHead: boolean) => [
    head(index, first),
    ...between(first + 1, last).map((col) => (isHead ? head(index, col) : body(index, col))),
  ]
  // Only in layers does a row without a name go on with what stands above it.
  const titled = between(top, closing).filter(
    (index) => begins(index, first) || (kind !== 'shuang' && grid[index]!.some(Boolean)),
  )

  const golden = grid.findLastIndex((line) => line.some((text) => /^九[行句]金句$/.test(text)))
  // In a double-layer table the labels are two columns wide, and some people write into the second.
  const next = first + (kind === 'shuang' ? 2 : 1)
  const valueOf = (line: readonly string[]) => line[next] || line[first + 1] || ''
  /** What stands beside a label, and in the rows below it that have none. */
  const beside = (row: number) => {
    const after = grid.slice(row + 1)
    const count = after.findIndex((line) => line[first] || !valueOf(line))
    const lines = [grid[row]!, ...after.slice(0, count < 0 ? undefined : count)]
    return lines.map(valueOf).filter(Boolean).join('\n')
  }
  const frame = {
    title: plain(valueOf(grid[0]!)),
    summary: plain(beside(end)),
    golden: plain(golden < 0 ? '' : beside(golden)),
  }

  if (kind === 'dan2') {
    const starts = between(first + 1, last).filter((col) => begins(top, col))
    const groups = starts.map((start, index) => ({
      head: head(top, start),
      columns: between(start, (starts[index + 1] ?? last + 1) - 1).map((col) => head(top + 1, col)),
    }))
    const rows = titled
      .filter((index) => index > top + 1)
      .map((index) => row(index, index === closing))
    return newGridSheet(kind, '', { ...frame, groups, layers: [{ head: null, rows }] })
  }
  if (kind === 'shuang') {
    const starts = titled.filter((index) => index > top && index < closing)
    const layers = starts.map((start, index) => ({
      head: head(start, first),
      rows: between(start, (starts[index + 1] ?? closing) - 1).map((line) => [
        head(line, first + 1),
        ...between(first + 2, last).map((col) => body(line, col)),
      ]),
    }))
    const heads = between(first, last).map((col) => plain(at(top, col)))
    const totals = between(first + 2, last).map((col) => body(closing, col))
    return newGridSheet(kind, '', { ...frame, heads, layers, totals })
  }
  const rows = titled.map((index) => row(index, index === top || index === closing))
  return newGridSheet('dan', '', { ...frame, layers: [{ head: null, rows }] })
}

const isFlow = ({ grid, first }: Block) => grid[2]?.[first] === '流水' || isChain(grid, first)

/**
 * Makes sheets of the tables in a worksheet: of a workbook that the app wrote, or of one that follows an
 * import template. Flows are left out where there are classifications too.
 */
export function importSheets(worksheet: Worksheet, color: string): GridSheet[] {
  const blocks = blocksOf(worksheet)
  const grids = blocks.filter((block) => !isFlow(block))
  const named = (['dan', 'dan2', 'shuang'] as const).find((kind) => kind === worksheet.rows[0]?.[0])
  return (grids.length ? grids : blocks).flatMap((block) => readTable(block, color, named) ?? [])
}
