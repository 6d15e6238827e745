import type { Cell, CellObject, SheetData } from 'write-excel-file/universal'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { saveFile } from '@/platform/media'
import { store as session } from '@/session/store'
import { maskSheet } from '@/sheets/core/cellHtml'
import type { SheetDocument } from './sheetDocument'
import { sectionRows, type CellStyle, type SheetSection, type SpreadsheetRow } from './sheetRows'

const border = { borderColor: '#888888', borderStyle: 'thin' } as const
const blue = { backgroundColor: '#bdd7ee' } as const
const bold = { fontWeight: 'bold' } as const
const middle = { alignVertical: 'center' } as const

const styles: Readonly<Record<CellStyle, CellObject>> = {
  group: { ...bold, ...middle },
  head: { ...blue, ...bold, ...border, ...middle, align: 'center' },
  title: { ...bold, ...border, ...middle },
  body: { ...border, alignVertical: 'top' },
  summary: { ...blue, ...border, ...middle },
  total: { ...border, ...middle },
}

/** The most characters that a cell of a workbook holds. */
const LONGEST = 32_767

/** Gives each cell its place: what another one covers, from the left or from above, stays empty. */
export function placeCells(rows: readonly SpreadsheetRow[]): SheetData {
  const data: Cell[][] = rows.map(() => [])
  for (const [at, row] of rows.entries()) {
    const line = data[at]!
    for (const { text, style, columns = 1, rows: height = 1 } of row) {
      let start = 0
      while (line[start] !== undefined) start++
      for (const below of data.slice(at, at + height)) {
        for (let column = start; column < start + columns; column++) below[column] = null
      }
      line[start] = {
        value: text.slice(0, LONGEST),
        type: String,
        wrap: true,
        ...styles[style],
        ...(columns > 1 && { columnSpan: columns }),
        ...(height > 1 && { rowSpan: Math.min(height, rows.length - at) }),
      }
    }
  }
  return data.map((line) => Array.from(line, (cell) => cell ?? null))
}

const NAME_WIDTH = 9
const COLUMN_WIDTH = 24

export async function workbookOf(rows: readonly SpreadsheetRow[]): Promise<Blob> {
  const { default: writeExcelFile } = await import('write-excel-file/universal')
  const data = placeCells(rows)
  const widest = Math.max(...data.map((row) => row.length))
  const columns = Array.from({ length: widest }, (_, at) => ({
    width: at < 2 ? NAME_WIDTH : COLUMN_WIDTH,
  }))
  return writeExcelFile(data, { sheet: 'sht1', columns }).toBlob()
}

/** Hands all sheets to the phone's downloads, as one workbook. */
export async function exportWorkbook(sections: readonly SheetSection[]) {
  showLoading('')
  try {
    const rows = sectionRows(sections)
    const book = await workbookOf(rows)
    const digits = Array.from({ length: 3 }, () =>
      Math.floor(Math.random() * 0x1000)
        .toString(16)
        .padStart(3, '0'),
    )
    saveFile(book, `excel${digits.join('-')}.xlsx`)
    if (rows.some((row) => row.some(({ text }) => text.length > LONGEST)))
      toast(`表格的一格最多放${LONGEST}个字，更长的文字没有放完`, { duration: 4000 })
  } catch (error) {
    console.error('workbook not written', error)
    toast('导出失败')
  } finally {
    hideLoading()
  }
}

interface ExportWays {
  /** The place of the group whose title stands there without sheets, too. */
  readonly named?: number
  /** How many columns the names of rows cover in flow sheets. */
  readonly labels?: number
}

/** The same for an open document, as this person may see it. */
export const exportDocument = (
  { cells, template, param }: SheetDocument,
  { named, labels }: ExportWays = {},
) =>
  exportWorkbook(
    cells.groups.value.map((sheets, index) => ({
      title: template.value?.entries[index]?.title ?? '',
      sheets: sheets.map((sheet) => maskSheet(sheet, session.uid, param.value?.owner ?? '')),
      isNamedAlways: index === named,
      labels,
    })),
  )
