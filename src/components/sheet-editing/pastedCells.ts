import { pastedContent, type ClipContent } from '@/platform/clipboard'
import { placeOf } from '@/sheets/core/cells'
import { readCellClip, readClip } from '@/sheets/core/clipText'
import { convertTextHtmlToArray, convertTextPlainToArray, pasteGrid } from '@/sheets/core/gridPaste'
import type { CellChanges, Sheet } from '@/sheets/core/model'
import type { OpenCell } from '@/sheets/ui/useOpenCell'

const parseHtml = (html: string) => new DOMParser().parseFromString(html, 'text/html')

/** A piece of a table, as spreadsheet programs copy it. Text with an indented line is none. */
export function isTable({ text, html }: ClipContent): boolean {
  if (!text.includes('\t') || readClip(text)) return false
  const lines = text.split(/[\r\n]+/).filter((line) => line.trim())
  const rows = lines.filter((line) => /\S.*\t/.test(line))
  return /<tr\b/i.test(html) || rows.length * 2 > lines.length
}

/**
 * What the clipboard brings into a cell: a copied cell or plain text, or a piece of a table, which
 * fills the cells from this one on. Undefined when it holds nothing for a cell.
 */
export function pastedCells(
  sheet: Sheet,
  key: string,
  content: ClipContent,
): CellChanges | undefined {
  const { text, html } = content
  const place = placeOf(sheet, key)
  if (place && isTable(content)) {
    const table = html ? convertTextHtmlToArray(html, parseHtml) : []
    return pasteGrid(sheet, place, table.length ? table : convertTextPlainToArray(text))
  }
  const cell = readCellClip(text)
  if (!cell) return undefined
  // A way to another document stays where nothing takes its place.
  const { link, ...look } = cell
  return new Map([[key, link ? cell : look]])
}

/** A piece of a table pasted into the open cell goes into the cells from there on. */
export const tablePaste =
  (
    sheet: () => Sheet,
    cell: OpenCell,
    pasteCell: (key: string, content: ClipContent) => Promise<unknown>,
  ) =>
  (event: ClipboardEvent) => {
    const key = cell.key.value
    const content = pastedContent(event)
    if (!placeOf(sheet(), key) || !isTable(content)) return
    event.preventDefault()
    event.stopPropagation()
    cell.close()
    void pasteCell(key, content)
  }
