// Cells to and from spreadsheet programs: an HTML table with a tab-separated twin.
import { escapeHtml, linesOf } from '@/text/html'
import { textCell } from './cellHtml'
import { cellAt, isGrid, lastRow, placeOf } from './cells'
import type { Cell, CellChange, CellChanges, Place, Sheet } from './model'

export type CopyTarget = 'auto' | 'wps' | 'feishu' | 'excel'

interface CopyOptions {
  readonly target?: CopyTarget
  /** Only texts: no links, no colours. */
  readonly textOnly?: boolean
  /** Links inside the app become addresses of the web version. */
  readonly webAddress: string
  readonly now?: number
  readonly uuid?: string
}

const distinct = (numbers: number[]) => [...new Set(numbers)].toSorted((one, other) => one - other)

/**
 * The selected cells as a grid; a place between them that isn't selected stays undefined. A row without
 * any, as where a selection ends inside a big layer, is left out: pasted, it would empty what it meets.
 */
export function selectedGrid(sheet: Sheet, keys: ReadonlySet<string>): (Cell | undefined)[][] {
  const places = [...keys].map((key) => placeOf(sheet, key)).filter((place) => place !== undefined)
  const cols = distinct(places.map((place) => place.col))
  const rows = distinct(places.map((place) => place.row))
  const grid = distinct(places.map((place) => place.layer)).flatMap((layer) =>
    rows.map((row) =>
      cols.map((col) => {
        const cell = cellAt(sheet, { layer, row, col })
        return cell && keys.has(cell.key) ? cell : undefined
      }),
    ),
  )
  return grid.filter((row) => row.some(Boolean))
}

/** The words of a cell in one line, as people read them. */
const wordsOf = (cell: Cell | undefined) => linesOf(cell?.html ?? '').replaceAll('\n', ' ')

/** The plain text of copied cells: tabs between columns, a line for each row. */
export const gridText = (grid: readonly (readonly (Cell | undefined)[])[]): string =>
  grid.map((row) => row.map(wordsOf).join('\t')).join('\n')

export const generateLinkUrl = (link: string, webAddress: string): string =>
  link.startsWith('http') ? link : `${webAddress.replace(/\/$/, '')}/${link.replace(/^\//, '')}`

/** The link that such an address was made of: within the app it must hold wherever the app is reached. */
function linkWithin(address: string, webAddress: string): string {
  const site = webAddress.replace(/\/$/, '')
  if (!site || !address.startsWith(`${site}/`)) return address
  return address.slice(site.length).replace(/^\/(?=\d+$)/, '')
}

const cellStyle = (target: CopyTarget) => {
  const font = target === 'wps' ? '宋体' : '等线'
  const border = target === 'feishu' ? '0.5pt solid #68696a' : '.5pt solid windowtext'
  return `.cell{padding:1px;font-family:${font};font-size:11pt;vertical-align:middle;border:${border}}`
}

/** The HTML document that spreadsheet programs take copied cells from. */
export function gridHtml(
  grid: readonly (readonly (Cell | undefined)[])[],
  { target = 'auto', textOnly = false, webAddress, now = 0, uuid = '' }: CopyOptions,
): string {
  const excel = target === 'excel'
  const content = (cell: Cell | undefined) => {
    const html = cell?.html ?? ''
    if (!cell?.link || textOnly) return html
    return `<a href="${escapeHtml(generateLinkUrl(cell.link, webAddress))}">${html}</a>`
  }
  const style = (cell: Cell | undefined) => {
    const bg = textOnly ? '' : `;background-color:${escapeHtml(cell?.bg || '#FFF')}`
    return `width:100px${bg}${excel ? ';mso-protection:locked visible' : ''}`
  }
  const rows = grid
    .map((row) => {
      const cells = row.map(
        (cell) => `<td class="cell" style="${style(cell)}">${content(cell)}</td>`,
      )
      return `<tr style="height:20px">${cells.join('')}</tr>`
    })
    .join('')
  const cols = '<col style="width:100px">'.repeat(grid[0]?.length ?? 0)
  const table =
    '<table border="0" cellpadding="0" cellspacing="0" style="border-collapse:collapse">' +
    `<colgroup>${cols}</colgroup><tbody>${rows}</tbody></table>`
  const names = excel
    ? ' xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"' +
      ' xmlns:x="urn:schemas-microsoft-com:office:excel"'
    : ''
  const origin = `<meta name="byte-sheet-html-origin" data-id="${now}" data-version="4">`
  const body = {
    auto: table,
    excel: table,
    wps: `<div ksdocclipboard="ksDocClipboardId:'{${uuid}}'">${table}</div>`,
    feishu: `<byte-sheet-html-origin data-id="${now}" data-version="4">${table}</byte-sheet-html-origin>`,
  }[target]
  return (
    `<!DOCTYPE html><html${names}><head>` +
    '<meta http-equiv="Content-Type" content="text/html; charset=utf-8">' +
    `<meta name="Generator" content="${excel ? 'Microsoft Excel' : 'WPS'}">` +
    `${target === 'feishu' ? origin : ''}<style>${cellStyle(target)}img{vertical-align:middle}</style>` +
    `</head><body>${body}</body></html>`
  )
}

// ---- pasting ----

const isMailAddress = (link: string) => /^[^@]+@[^@]+$/.test(link) && !link.includes('http')

/** Turns HTML into a document; in a browser that is `DOMParser`. */
export type ParseHtml = (html: string) => Document

function pastedCell(cell: HTMLTableCellElement, webAddress: string): CellChange {
  let link = ''
  for (const anchor of cell.querySelectorAll('a[href]')) {
    const address = anchor.getAttribute('href') ?? ''
    if (isMailAddress(address)) continue
    link = linkWithin(address, webAddress)
    anchor.removeAttribute('href')
  }
  const text = cell.innerHTML.trim()
  const { backgroundColor, color, fontWeight } = cell.style
  return {
    html: text && !text.includes('</') ? `<p>${text}</p>` : text,
    link,
    ...(backgroundColor && { bg: backgroundColor }),
    ...(color && { color }),
    ...(fontWeight && { weight: fontWeight }),
  }
}

const covered: CellChange = { html: '', link: '' }

/**
 * The rows of the tables in pasted HTML; none when it holds no table. A merged cell keeps its first place
 * and leaves the others empty, so that its neighbours stay in their columns. Headings are cells, too.
 */
export function convertTextHtmlToArray(
  html: string,
  parse: ParseHtml,
  webAddress = '',
): CellChange[][] {
  const rows = [...parse(html).querySelectorAll('tr')]
  const grid = rows.map((): CellChange[] => [])
  for (const [at, row] of rows.entries()) {
    let col = 0
    for (const cell of row.querySelectorAll<HTMLTableCellElement>('td, th')) {
      const span = (name: string) => Math.min(1000, Number(cell.getAttribute(name)) || 1)
      while (grid[at]?.[col]) col++
      for (const line of grid.slice(at, at + span('rowspan'))) {
        for (let next = 0; next < span('colspan'); next++) line[col + next] = covered
      }
      grid[at]![col] = pastedCell(cell, webAddress)
    }
  }
  return grid.map((line) => Array.from(line, (cell) => cell ?? covered))
}

/** The rows of tab-separated text; lines without any text are left out. */
export function convertTextPlainToArray(text: string): CellChange[][] {
  return text
    .replace(/\r\n?/g, '\n')
    .split('\n')
    .map((line) =>
      line.split('\t').map((value) => {
        const bare = value.replace(/^"(.*)"$/, '$1').trim()
        return bare === '""' ? '' : bare
      }),
    )
    .filter((line) => line.some((value) => value !== ''))
    .map((line) => line.map((value) => ({ html: textCell(value), link: '' })))
}

/**
 * What pasted rows change when their first cell lands on `start`. Rows beyond a big layer go on in
 * the next one; what lands outside the sheet is dropped. Flow sheets take texts only.
 */
export function pasteGrid(
  sheet: Sheet,
  start: Place,
  rows: readonly (readonly CellChange[])[],
): CellChanges {
  const changes = new Map<string, CellChange>()
  let { layer, row } = start
  for (const values of rows) {
    while (row > lastRow(sheet, layer)) {
      if (!isGrid(sheet) || ++layer >= sheet.layers.length) return changes
      row = 0
    }
    for (const [at, value] of values.entries()) {
      const cell = cellAt(sheet, { layer, row, col: start.col + at })
      if (cell) changes.set(cell.key, isGrid(sheet) ? value : { html: value.html })
    }
    row++
  }
  return changes
}
