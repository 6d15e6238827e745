import type { CellChange, CellChanges, ColumnSheet, GridSheet, Sheet } from '@/sheets/core/model'
import { isGrid } from '@/sheets/core/cells'
import { isBlankHtml, isEditedHtml } from '@/text/html'

// What was thought through in eight steps comes back into the circle that led there.

/** Which flow sheets of that document hold what: its sixth to eighth. */
const SOURCES = [5, 6, 7]
const heads = ['基础代码', '编织原理', '本质', '人脑']

/** A text of numbered points falls apart into them. */
function pieces(html = ''): string[] {
  const [, ...points] = html.split('<strong>')
  const all = points.length ? points.map((point) => `<p><strong>${point}`) : [html]
  return all.filter((text) => !isBlankHtml(text))
}

/** Whether a circle still has no summary. */
export const isUnwritten = ({ summary }: Sheet) => isBlankHtml(summary.html)

/** The cells of a table that are for texts: neither heads nor names of rows. */
const textsOf = (sheet: Sheet) =>
  isGrid(sheet) ? (sheet.layers[0]?.rows ?? []).slice(1).flatMap(([, ...cells]) => cells) : []

/** Whether nothing at all stands in it. */
export const isEmptyCircle = (circle: Sheet) =>
  isUnwritten(circle) && textsOf(circle).every(({ html }) => isBlankHtml(html))

/**
 * The new texts of the circle's table; undefined while the document has nothing to give. It is given as the
 * first sheet of each of its groups. What doesn't fit into a row stands together in its last cell. A row
 * in which something stands already is left as it is.
 */
export function objectiveView(
  circle: GridSheet,
  groups: readonly (Sheet | undefined)[],
): CellChanges | undefined {
  const flows = SOURCES.map((at) => groups[at])
  if (!flows.every((sheet): sheet is ColumnSheet => !!sheet && !isGrid(sheet))) return undefined
  const [codes, nature, mind] = flows as [ColumnSheet, ColumnSheet, ColumnSheet]
  const flow = ({ columns }: ColumnSheet, at: number) => pieces(columns[at]?.flow.html)
  const texts = [
    flow(codes, 0),
    flow(codes, 1),
    [0, 1, 2].flatMap((at) => flow(nature, at)),
    mind.columns.slice(1).map(({ summary }) => summary.html),
  ]
  if (!texts.flat().some((text) => !isBlankHtml(text))) return undefined

  const changes = new Map<string, CellChange>()
  const rows = circle.layers[0]?.rows ?? []
  texts.forEach((found, at) => {
    const [head, ...cells] = rows[at + 1] ?? []
    if (!head || !cells.every(({ html }) => isBlankHtml(html))) return
    if (!isEditedHtml(head.html)) changes.set(head.key, { html: heads[at]! })
    cells.forEach(({ key }, place) => {
      const isLast = place === cells.length - 1
      const html = isLast ? found.slice(place).join('') : found[place]
      if (html) changes.set(key, { html })
    })
  })
  if (!changes.size && isBlankHtml(mind.summary.html)) return undefined
  return changes.set(circle.summary.key, { html: mind.summary.html })
}
