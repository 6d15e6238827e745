import { isGrid } from '@/sheets/core/cells'
import { textCell } from '@/sheets/core/cellHtml'
import type { Cell, CellChange, Sheet } from '@/sheets/core/model'
import { extractTextFromHTML } from '@/text/html'
import type { SheetContent } from './sheetContent'

// What games write into the first sheet of their document.

/** Where an answer of the AI belongs that a game hands over: under the second head of a flow. */
export const answerCell = (sheet: Sheet | undefined): Cell | undefined =>
  sheet && !isGrid(sheet) ? sheet.columns[1]?.flow : undefined

/** The empty cells below the heads of a radar's table take the numbers after the largest one there. */
export function radarNumbers(sheet: Sheet | undefined): Map<string, CellChange> {
  const row = (sheet && isGrid(sheet) && sheet.layers[0]?.rows[1]) || []
  const texts = row.map(({ html }) => extractTextFromHTML(html).trim())
  let last = Math.max(0, ...texts.map((text) => Number.parseInt(text, 10) || 0))
  const empty = row.filter((_, at) => !texts[at])
  return new Map(empty.map(({ key }) => [key, { html: textCell(String(++last)), bg: '#e2f2fd' }]))
}

/** The sheets of a radar get their numbers whenever they are saved. */
export function numbered(content: SheetContent): SheetContent {
  const { store, write } = content
  content.write = () => {
    for (const [key, change] of radarNumbers(store.groups[0]?.[0])) store.edit(key, change)
    return write()
  }
  return content
}
