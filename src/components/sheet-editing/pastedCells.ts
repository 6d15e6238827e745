import { pastedContent, type ClipContent } from '@/platform/clipboard'
import { globalData } from '@/settings/globalData'
import { placeOf } from '@/sheets/core/cells'
import { readCellClip, readClip } from '@/sheets/core/clipText'
import { convertTextHtmlToArray, convertTextPlainToArray, pasteGrid } from '@/sheets/core/gridPaste'
import type { CellChange, CellChanges, Sheet } from '@/sheets/core/model'
import type { OpenCell } from '@/sheets/ui/useOpenCell'
import { isBlankHtml } from '@/text/html'

const parseHtml = (html: string) => new DOMParser().parseFromString(html, 'text/html')

/** By the menu of a cell, by a key while one writes in a cell, or by a key while cells are selected. */
export type PasteWay = 'menu' | 'writing' | 'selected'

/** Whether HTML is a table and nothing else: the words around one in an article would get lost. */
function isBareTable(html: string): boolean {
  if (!/<tr\b/i.test(html)) return false
  const { body } = parseHtml(html)
  for (const part of body.querySelectorAll('table, style')) part.remove()
  return !body.textContent.trim()
}

/** A piece of a table, as spreadsheet programs copy it. Text with an indented line is none. */
function isTable({ text, html }: ClipContent, way: PasteWay): boolean {
  if (readClip(text)) return false
  const isBare = isBareTable(html)
  // The menu fills one cell with a text that has no columns.
  if (way !== 'menu' && isBare) return true
  if (!text.includes('\t')) return way === 'selected' && text.trim().includes('\n')
  const lines = text.split(/[\r\n]+/).filter((line) => line.trim())
  const rows = lines.filter((line) => /\S.*\t/.test(line))
  return isBare || rows.length * 2 > lines.length
}

const textsIn = (cells: Iterable<CellChange>) => [...cells].filter(({ html }) => html).length

interface Pasted {
  cells: CellChanges
  done: string
  /** A text that was no cell of a sheet. */
  isForeign?: boolean
}

/**
 * What the clipboard brings into a cell: a copied cell or plain text, or a piece of a table, which
 * fills the cells from this one on; `done` says how that went. Undefined when it holds nothing for a cell.
 */
export function pastedCells(
  sheet: Sheet,
  key: string,
  content: ClipContent,
  way: PasteWay,
  /** A way to another document stays where nothing takes its place. */
  keepsLink = true,
): Pasted | undefined {
  const { text, html } = content
  const place = placeOf(sheet, key)
  if (place && isTable(content, way)) {
    const formatted = isBareTable(html)
      ? convertTextHtmlToArray(html, parseHtml, globalData.h5Domain)
      : []
    const table = formatted.length ? formatted : convertTextPlainToArray(text)
    const cells = pasteGrid(sheet, place, table)
    const isWhole = textsIn(cells.values()) === textsIn(table.flat())
    return { cells, done: isWhole ? '已粘贴' : '已粘贴，放不下的没有粘贴' }
  }
  const cell = readCellClip(text)
  if (!cell) return undefined
  const { link, ...look } = cell
  const cells = new Map([[key, link || !keepsLink ? cell : look]])
  return { cells, done: '已粘贴', isForeign: !readClip(text) }
}

/** As `pastedCells`; a text from elsewhere comes with its look, as it does into an open cell. */
export async function pastedWithLook(
  ...given: Parameters<typeof pastedCells>
): Promise<Pasted | undefined> {
  const pasted = pastedCells(...given)
  const [, key, content] = given
  const isPicture = !pasted && !content.text.trim()
  if (!content.html || !(isPicture || pasted?.isForeign)) return pasted
  const { pastedHtml } = await import('@/sheets/ui/richText')
  const html = pastedHtml(content)
  if (isBlankHtml(html)) return pasted
  const cell = { ...pasted?.cells.get(key), html }
  return { done: '已粘贴', ...pasted, cells: new Map([[key, cell]]) }
}

/**
 * A piece of a table pasted into the open cell goes into the cells from there on. Where `takesCells`, a
 * copied cell takes the place of the open one, as by the menu.
 */
export const tablePaste =
  (
    sheet: () => Sheet,
    cell: OpenCell,
    pasteCell: (key: string, content: ClipContent, way: PasteWay) => Promise<unknown>,
    takesCells = false,
  ) =>
  (event: ClipboardEvent) => {
    const key = cell.key.value
    const content = pastedContent(event)
    const isCell = takesCells && readClip(content.text)?.type === 'cell'
    if (sheet().kind === 'luoxuan' || !placeOf(sheet(), key)) return
    if (!isCell && !isTable(content, 'writing')) return
    event.preventDefault()
    event.stopPropagation()
    cell.close()
    void pasteCell(key, content, 'writing')
  }
