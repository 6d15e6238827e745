import { textCell } from './cellHtml'
import { headCell, newCell } from './cells'
import type { Cell, GridKind, GridSheet } from './model'
import { newColumn, newGridSheet } from './newSheet'

/** The first worksheet of a file: its rows from the top, "" for empty cells. */
export type Worksheet = readonly (readonly unknown[])[]

const textOf = (value: unknown) => String(value ?? '').replaceAll('<p>', '\n')

const between = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, at) => from + at)

/**
 * Makes a sheet of a worksheet that follows one of the import templates: "主题" marks its title
 * column and "一句总结" ends its table. Undefined when those can't be found.
 */
export function importSheet(worksheet: Worksheet, color: string): GridSheet | undefined {
  const grid = worksheet.map((row) => row.map(textOf))
  const at = (row: number, col: number) => grid[row]?.[col] ?? ''
  const find = (...labels: string[]) =>
    grid.flatMap((row, rowAt) =>
      row.flatMap((text, col) => (labels.includes(text) ? [{ row: rowAt, col }] : [])),
    )

  const topic = find('主题')[0]
  const end = find('一句总结', '一句话总结')[0]
  if (!topic || !end || end.row < 1) return undefined
  const { col: first, row: top } = { col: topic.col, row: topic.row + 1 }
  const closing = end.row - 1
  const widths = grid.slice(0, closing).map((row) => row.findLastIndex((text) => text !== ''))
  const last = Math.max(0, ...widths)
  if (closing <= top || last === 0) return undefined

  const empty = (cells: string[]) => cells.filter((text) => text === '').length >= 2
  const named = (['dan', 'dan2', 'shuang'] as GridKind[]).find((kind) => kind === at(0, 0))
  const kind =
    named ??
    (empty(between(first, last - 1).map((col) => at(top, col)))
      ? 'dan2'
      : empty(between(top, closing - 1).map((row) => at(row, first)))
        ? 'shuang'
        : 'dan')

  const plain = (text: string) => ({ ...newColumn().head, html: textCell(text) })
  const head = (row: number, col: number) => headCell(textCell(at(row, col)), color)
  const body = (row: number, col: number): Cell => newCell({ html: textCell(at(row, col)) })
  const row = (index: number, isHead: boolean) => [
    head(index, first),
    ...between(first + 1, last).map((col) => (isHead ? head(index, col) : body(index, col))),
  ]
  const titled = between(top, closing).filter((index) => at(index, first) !== '')

  const golden = find('九行金句', '九句金句').at(-1)
  // In a double-layer table the labels are two columns wide.
  const next = kind === 'shuang' ? 2 : 1
  const frame = {
    title: plain(at(topic.row, first + next)),
    summary: plain(at(end.row, end.col + next)),
    golden: plain(golden ? at(golden.row, golden.col + next) : ''),
  }

  if (kind === 'dan2') {
    const starts = between(first + 1, last).filter((col) => at(top, col) !== '')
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
