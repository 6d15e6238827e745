// Where the parts of an answer go in a sheet. Each layout gives the cells that read differently than
// after the outline before, so that a growing answer costs its length.
import type { AnswerOutline, OutlinePoint, OutlineTheme } from '@/ai/outline'
import { escapeHtml } from '@/text/html'
import { isGrid } from '../core/cells'
import type { Cell, ColumnSheet, GridSheet, Sheet } from '../core/model'
import { bodyRows } from '../core/ops'

/** New texts as HTML, by the key of their cell. */
export type CellTexts = Map<string, string>

const paragraph = (html: string) => `<p>${html}</p>`
const sentence = (text: string) => (/[。？！…?!]$/.test(text) ? text : `${text}。`)
/** What belongs together runs together; lines without a stop of their own get one. */
const description = ({ descriptions }: OutlinePoint) =>
  escapeHtml(
    descriptions
      .map((text, at) =>
        at < descriptions.length - 1 ? text.replace(/([^\p{P}])$/u, '$1；') : text,
      )
      .join(''),
  )

/** A point in a cell of its own. */
export const onePointDataArrange = (point: OutlinePoint, at: number) =>
  point.name
    ? paragraph(
        `<strong>${at + 1}. ${escapeHtml(sentence(point.name))}</strong>${description(point)}`,
      )
    : paragraph(description(point))

/** All points of a theme in one cell. */
export function pointsDataArrange(points: readonly OutlinePoint[]): string {
  if (points.length === 1) return paragraph(description(points[0]!) || escapeHtml(points[0]!.name))
  return points
    .map((point, at) => {
      const name = point.name && `<strong>${at + 1}. ${escapeHtml(point.name)}<br /></strong>`
      return paragraph((name || `${at + 1}. `) + description(point))
    })
    .join('')
}

/** What a stage's point is called in the layout: "变量", "补充增量2". */
const RING = /^\S{0,2}[存变增]量\s*\d*(?:[\s：:]+|$)/

/** Some models write a ring's text on its heading, behind the label or in its place. */
function withHeading(point: OutlinePoint): OutlinePoint {
  const words = point.name.replace(RING, '')
  const isLabelled = words !== point.name
  return words && (isLabelled || !point.descriptions.length)
    ? { ...point, descriptions: [words, ...point.descriptions] }
    : point
}

/** The points of a chain's stage, a paragraph each: their parts become one sentence. */
export const pointsDataArrangeLian = (points: readonly OutlinePoint[]): string[] =>
  points.map(({ descriptions }) => {
    const parts = descriptions.map((text) => escapeHtml(text.replace(/[。，；]+$/, '')))
    return paragraph(parts.length ? sentence(parts.join('，')) : '')
  })

export const poemDataArrange = (lines: readonly string[]) =>
  lines.map((line) => paragraph(escapeHtml(line))).join('')

interface Placed {
  theme: OutlineTheme
  at: number
  /** The same theme as it was before. */
  known?: OutlineTheme
  /** The last heading may be the answer's closing words; it names nothing then. */
  name: string
}

function newThemes({ themes }: AnswerOutline, before: AnswerOutline, room: number): Placed[] {
  const count = Math.min(room, themes.length)
  const placed: Placed[] = []
  for (let at = 0; at < count; at++) {
    const theme = themes[at]!
    const known = before.themes[at]
    const wasLast = at === before.themes.length - 1 && themes.length > before.themes.length
    if (theme === known && !wasLast) continue
    const isClosing = at === count - 1 && theme.name.includes('最')
    placed.push({ theme, at, known, name: isClosing ? '' : escapeHtml(theme.name) })
  }
  return placed
}

/** The closing words; the empty lines that an answer ends in don't count. */
function putClosing(
  texts: CellTexts,
  sheet: Sheet,
  { finalSummary }: AnswerOutline,
  { finalSummary: before }: AnswerOutline,
) {
  const sentence = String(finalSummary.oneSentence).replace(/(<br \/>)+$/, '')
  if (sentence && finalSummary.oneSentence !== before.oneSentence) {
    texts.set(sheet.summary.key, paragraph(sentence))
  }
  if (finalSummary.poem === before.poem) return
  const end = finalSummary.poem.findLastIndex((line) => line) + 1
  if (end) texts.set(sheet.golden.key, poemDataArrange(finalSummary.poem.slice(0, end)))
}

/** A theme for each row, a point for each of its cells. */
export function matchFCTableData(
  sheet: GridSheet,
  outline: AnswerOutline,
  before: AnswerOutline,
): CellTexts {
  const texts: CellTexts = new Map()
  const rows = bodyRows(sheet)
  for (const { theme, at, known, name } of newThemes(outline, before, rows.length)) {
    const [head, ...cells] = rows[at]!
    if (name) texts.set(head!.key, paragraph(name))
    theme.points.slice(0, 9).forEach((point, place) => {
      const cell: Cell | undefined = cells[place]
      if (cell && point !== known?.points[place]) {
        texts.set(cell.key, onePointDataArrange(point, place))
      }
    })
  }
  putClosing(texts, sheet, outline, before)
  return texts
}

/** A theme for each column: its name, all its points, its summary. */
export function matchLSTableData(
  sheet: ColumnSheet,
  outline: AnswerOutline,
  before: AnswerOutline,
): CellTexts {
  const texts: CellTexts = new Map()
  for (const { theme, at, name } of newThemes(outline, before, sheet.columns.length)) {
    const { head, flow, summary } = sheet.columns[at]!
    if (name) texts.set(head.key, paragraph(name))
    if (theme.points.length) texts.set(flow.key, pointsDataArrange(theme.points))
    if (theme.summary) texts.set(summary.key, theme.summary)
  }
  putClosing(texts, sheet, outline, before)
  return texts
}

/** The stock, then a ring for each stage: its variable, its supplement, what is new. */
export function matchLSTableDataLian(
  sheet: ColumnSheet,
  outline: AnswerOutline,
  before: AnswerOutline,
): CellTexts {
  const texts: CellTexts = new Map()
  for (const { theme, at } of newThemes(outline, before, sheet.columns.length + 1)) {
    const column = sheet.columns[at - 1]
    const cells = column ? [column.flow, column.summary, column.head] : [sheet.summary]
    pointsDataArrangeLian(theme.points.slice(0, cells.length).map(withHeading)).forEach(
      (html, place) => texts.set(cells[place]!.key, html),
    )
  }
  return texts
}

const nothing: AnswerOutline = {
  themes: [],
  thinkSummary: {},
  finalSummary: { oneSentence: [], poem: [] },
}

/** The cells to write for an outline; `chain` lays a flow sheet's answer out in stages. */
export function answerCells(
  sheet: Sheet,
  outline: AnswerOutline,
  before = nothing,
  chain = sheet.kind === 'lian',
): CellTexts {
  if (isGrid(sheet)) return matchFCTableData(sheet, outline, before)
  return (chain ? matchLSTableDataLian : matchLSTableData)(sheet, outline, before)
}
