import { findCell, isGrid } from '@/sheets/core/cells'
import type { Cell, GridSheet, Sheet, SheetEdit } from '@/sheets/core/model'
import { addColumn, removeColumn } from '@/sheets/core/ops'
import { textCell } from '@/sheets/core/cellHtml'
import { extractTextFromHTML } from '@/text/html'

// What the diagrams above a project draw: rings or series out of its first sheet.

export interface SeriesLabel {
  readonly text: string
  readonly color: string
}

export interface SeriesPoint {
  readonly id: number
  readonly color: string
  readonly inner: string | readonly SeriesLabel[]
  readonly outer: string | readonly SeriesLabel[]
}

export interface Series {
  readonly name: string
  readonly color: string
  readonly data: readonly SeriesPoint[]
}

/** Names for the two lines of a series, or of several: then they are lists with commas. */
export interface SeriesTemplate {
  readonly name: string
  readonly inner: string
  readonly outer: string
  readonly name2?: string
  readonly inner2?: string
  readonly outer2?: string
}

const textOf = (cell: Cell | undefined | null) => extractTextFromHTML(cell?.html ?? '').trim()

/** Each row between the heads and the summaries is a ring: its name, and what stands beside it. */
export function ringsOf(sheet: Sheet | undefined) {
  if (!sheet || !isGrid(sheet)) return []
  const rows = sheet.layers[0]?.rows ?? []
  return rows.slice(1, -1).flatMap(([head, ...cells], at) => {
    const nodes = cells.flatMap((cell, place) => {
      const text = textOf(cell)
      return text ? [{ id: `c${place + 1}`, text }] : []
    })
    return nodes.length ? [{ id: `r${at + 1}`, name: textOf(head), nodes }] : []
  })
}

const colours = '#FF5252 #FF9800 #FFC107 #4CAF50 #2196F3 #3F51B5 #9C27B0 #795548 #607D8B'.split(' ')
const colourOf = (row: number) => colours[row % colours.length]!

/** The texts of all series, number by number. */
function mergeData(all: readonly Series[]): Series {
  const numbers = [...new Set(all.flatMap(({ data }) => data.map(({ id }) => id)))]
  const data = numbers
    .toSorted((one, other) => one - other)
    .map((id) => {
      const points = all.flatMap((series) => series.data.filter((point) => point.id === id))
      const labels = (side: 'inner' | 'outer') =>
        points.flatMap(({ color, [side]: text }) =>
          typeof text === 'string' && text ? [{ text, color }] : [],
        )
      return { id, color: points[0]!.color, inner: labels('inner'), outer: labels('outer') }
    })
  return { name: '合并数据', color: '#666666', data }
}

/** Each big layer is a series with an inner and an outer line; the last one joins them all. */
export function seriesOf(sheet: Sheet | undefined): Series[] {
  if (!sheet || !isGrid(sheet) || sheet.kind !== 'shuang') return []
  const all = sheet.layers.map(({ head, rows: [inner = [], outer = []] }, row): Series => {
    const color = colourOf(row)
    const data = inner.slice(1).map((cell, at) => ({
      id: at + 1,
      color,
      inner: textOf(cell),
      outer: textOf(outer[at + 1]),
    }))
    return { name: textOf(head), color, data }
  })
  return all.length ? [...all, mergeData(all)] : []
}

// ---- periods: the columns behind the two of names ----

const NAMES = 2

/** Whether something is written in the columns that so many periods leave over. */
export const hidesTexts = (sheet: GridSheet, count: number) =>
  sheet.layers
    .flatMap(({ rows }) => rows.flatMap((row) => row.slice(count + 1)))
    .concat(sheet.totals.slice(count))
    .some((cell) => textOf(cell) !== '')

/** What the mode or the choice of periods called them. */
const givenName =
  /^(第\d+期|\d{4}-\d\d-\d\d( \(\d\d:00-\d\d:00\))?|\d{4}年(\d+月|第\d+周 \([-\d~]+\)))$/

/** Whether somebody called a period by a name of their own, which new periods replace. */
export const hasOwnPeriods = (sheet: GridSheet) =>
  sheet.heads.slice(NAMES).some((head) => textOf(head) !== '' && !givenName.test(textOf(head)))

/** A column for each period, under its name. */
export const setPeriod =
  (labels: readonly string[], color: string): SheetEdit =>
  (before) => {
    let sheet: Sheet = before
    const heads = () => (isGrid(sheet) ? sheet.heads : [])
    while (heads().length > NAMES + labels.length) {
      const now: Sheet = removeColumn(heads().at(-1)!.key)(sheet)
      if (now === sheet) break
      sheet = now
    }
    while (heads().length > NAMES && heads().length < NAMES + labels.length)
      sheet = addColumn(heads().at(-1)!.key, color)(sheet)
    if (!isGrid(sheet)) return before
    const named = sheet.heads.map((head, at) =>
      at < NAMES ? head : { ...head, html: textCell(labels[at - NAMES] ?? '') },
    )
    return { ...sheet, heads: named }
  }

const listOf = (text = '') => text.split(/[,，]/)

/** The texts that a template puts into the names of series and lines, from this series on. */
export function templateTexts(sheet: GridSheet, from: number, template: SeriesTemplate) {
  const isMany = !!template.name2
  const [names, inners, outers] = isMany
    ? [listOf(template.name2), listOf(template.inner2), listOf(template.outer2)]
    : [[template.name], [template.inner], [template.outer]]
  return new Map(
    inners!.flatMap((inner, at): [string, { html: string }][] => {
      const { head, rows: [first, second] = [] } = sheet.layers[from + at] ?? {}
      const entries: [Cell | null | undefined, string][] = [
        [head, names![at] ?? ''],
        [first?.[0], `内：${inner}`],
        [second?.[0], `外：${outers![at] ?? ''}`],
      ]
      return entries.flatMap(([cell, text]) => (cell ? [[cell.key, { html: textCell(text) }]] : []))
    }),
  )
}

/** Whether these take the place of a name that isn't one of the given: somebody typed it. */
export function replacesOwnNames(
  sheet: GridSheet,
  texts: ReadonlyMap<string, unknown>,
  given: string,
) {
  const names = new Set(given.split(/[",，]|[内外]：/))
  return [...texts.keys()].some((key) => {
    const name = textOf(findCell(sheet, key)).replace(/^[内外]：/, '')
    return !!name && !listOf(name).every((part) => names.has(part))
  })
}
