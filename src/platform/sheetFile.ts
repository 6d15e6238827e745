import type { CellObject, Range, WorkSheet } from '@e965/xlsx'
import { chooseFiles, saveFile } from './media'

/** Cells of one list, empty ones too. */
const MOST_CELLS = 2_000_000

/** From where the sheet begins to its last cell: whoever formats a column gives the sheet a million empty rows. */
function filledRange(sheet: WorkSheet, utils: typeof import('@e965/xlsx').utils): Range {
  const { s } = utils.decode_range(sheet['!ref'] ?? 'A1')
  const cells = Object.keys(sheet).filter((key) => !key.startsWith('!'))
  const merges = sheet['!merges'] ?? []
  const ends = merges.map(({ e }) => e)
  const e = { ...s }
  for (const { r, c } of [...cells.map(utils.decode_cell), ...ends]) {
    e.r = Math.max(e.r, r)
    e.c = Math.max(e.c, c)
  }
  const sizes = [{ s, e }, ...merges].map(
    (part) => (part.e.r - part.s.r + 1) * (part.e.c - part.s.c + 1),
  )
  // Joined cells that lie over each other may be more than the sheet has.
  if (sizes[0]! > MOST_CELLS || sizes.reduce((sum, size) => sum + size) > 2 * MOST_CELLS) {
    throw new Error('the sheet is too big')
  }
  return { s, e }
}

/**
 * The first sheet of a spreadsheet file, row by row, with its joined cells: texts as the spreadsheet
 * shows them, "" for empty cells.
 */
export async function readSheetFile(file: File) {
  const { read, utils } = await import('@e965/xlsx')
  const book = read(await file.arrayBuffer(), { cellNF: true, dateNF: 'yyyy-mm-dd' })
  const sheet = book.Sheets[book.SheetNames[0]!]!
  // Long numbers would come as 1.38E+11.
  for (const cell of Object.values(sheet) as CellObject[])
    if (cell.t === 'n' && cell.z === 'General') cell.w = String(cell.v)
  const range = filledRange(sheet, utils)
  const { s: start } = range
  return {
    rows: utils.sheet_to_json<string[]>(sheet, {
      header: 1,
      range,
      defval: '',
      blankrows: true,
      raw: false,
    }),
    merges: (sheet['!merges'] ?? []).map(({ s, e }) => ({
      row: s.r - start.r,
      col: s.c - start.c,
      rows: e.r - s.r + 1,
      columns: e.c - s.c + 1,
    })),
  }
}

/** Lets the person choose a list; gives its rows below the head as texts. Undefined without a file. */
export async function chooseRows(): Promise<string[][] | undefined> {
  const [file] = await chooseFiles('.xls,.xlsx')
  if (!file) return undefined
  const rows = (await readSheetFile(file)).rows.map((row) => row.map((cell) => cell.trim()))
  return rows.slice(1).filter((row) => row.some(Boolean))
}

const TEMPLATE_ROWS = 1000

/** Hands out an empty list with these heads, to be filled in and chosen again. */
export async function saveTemplate(name: string, heads: string[]) {
  const { default: writeExcelFile } = await import('write-excel-file/universal')
  const head = heads.map((value) => ({ value, fontWeight: 'bold' as const }))
  const columns = heads.map(() => ({ width: 24 }))
  // Of long numbers a spreadsheet keeps fifteen digits, unless it takes them for texts.
  const row = heads.map(() => ({ type: String, format: '@' }))
  const rows = Array<typeof row>(TEMPLATE_ROWS).fill(row)
  saveFile(await writeExcelFile([head, ...rows], { columns }).toBlob(), `${name}.xlsx`)
}
