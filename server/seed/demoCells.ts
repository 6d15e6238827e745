import { isGrid } from '../../src/sheets/core/cells.ts'
import { writeContentSheet } from '../../src/sheets/core/contentLayout.ts'
import { writeSheet } from '../../src/sheets/core/fieldLayout.ts'
import type { Cell, Sheet, SheetTemplate } from '../../src/sheets/core/model.ts'
import { firstSheets, newSheet } from '../../src/sheets/core/newSheet.ts'
import { textToHtml } from '../../src/text/html.ts'
import { writeStored } from '../../src/text/storedText.ts'

/**
 * What somebody wrote into a sheet: a text for each column, or rows of texts with their heads. A text may
 * lead to something: "[名字](3906121)".
 */
export interface Writing {
  texts: (string | string[])[]
  summary?: string
  /** Of columns: their heads, where they aren't those of the template, and what stands below them. */
  heads?: string[]
  ends?: string[]
  /** The head row, where it isn't that of the template. */
  row?: string[]
  /** What stands in the circles of an energy chain. */
  circles?: Writing[]
}

export interface Template {
  /** What the circles of an energy chain stand for. */
  milestones?: string[]
  switch: Record<string, SheetTemplate | string>[]
}

function write(cell: Cell, text: unknown): Cell {
  if (typeof text !== 'string' || !text) return cell
  const [, name = text, link] = /^\[(.+)\]\((\d+)\)$/.exec(text) ?? []
  return { ...cell, html: `<p>${textToHtml(name)}</p>`, ...(link && { link }) }
}

function fill(sheet: Sheet, { texts, summary, heads, ends }: Writing): Sheet {
  const frame = { summary: write(sheet.summary, summary) }
  if (!isGrid(sheet)) {
    const columns = sheet.columns.map((column, at) => ({
      ...column,
      head: write(column.head, heads?.[at]),
      flow: write(column.flow, texts[at]),
      summary: write(column.summary, ends?.[at]),
    }))
    return { ...sheet, ...frame, columns }
  }
  // Heads are no rows of a table with two layers.
  let line = sheet.kind === 'shuang' ? 0 : -1
  const layers = sheet.layers.map((layer) => ({
    ...layer,
    rows: layer.rows.map((row) => {
      const words = texts[line++]
      return row.map((cell, column) => write(cell, words?.[column]))
    }),
  }))
  return { ...sheet, ...frame, layers }
}

const entriesOf = (template: Template) =>
  Object.values(template.switch[0] ?? {}).filter(
    (entry): entry is SheetTemplate => typeof entry === 'object',
  )

/** The text of a document that keeps its sheets there, with these texts in them. */
export const demoText = (template: Template, title: string, writings: Writing[]): string =>
  entriesOf(template)
    .map((entry, group) => {
      const { row: _, col: _c, biaoti: _b, type: _t, sheettype = 'liushui', ...rest } = entry
      const made = (writing: Writing = { texts: [] }, more = {}) => {
        const own = writing.row ? { ...entry, row: writing.row } : entry
        return { ...fill(newSheet(own, sheettype, title)!, writing), rest: { ...rest, ...more } }
      }
      const { circles, ...writing } = writings[group] ?? { texts: [] }
      const chain = entry.type1 === 'energy' ? template.milestones : undefined
      const sheet = made(writing)
      const all = chain?.map((milestone, at) => made(circles?.[at], { milestone }))
      return writeStored([writeContentSheet(all ? { ...sheet, circles: all } : sheet)], '|')
    })
    .join('||||')

/** The stored cells of a document made from a mode's template, with these texts in its sheets. */
export function demoCells(
  template: Template,
  title: string,
  writings: Writing[],
): Record<string, unknown> {
  let next = 0
  const fields = entriesOf(template).flatMap((entry, group) => {
    const row = writings[next]?.row
    const own = row ? { ...entry, row } : entry
    return firstSheets(own, entry.sheettype ?? 'liushui', title).flatMap((sheet, at) =>
      writeSheet(fill(sheet, writings[next++] ?? { texts: [] }), {
        tabid: 100000 * (at + 1),
        group,
      }),
    )
  })
  return Object.fromEntries(fields.map(({ k, content }) => [k, content]))
}
