import { chooseFiles, saveFile } from './media'
import type { readSheet } from './sheetReader'

/** Very long lists take a phone half a minute. */
const PATIENCE = 60_000

/** The first sheet of a spreadsheet file; rejects when it can't be read, or not in time. */
export function readSheetFile(file: File) {
  const reader = new Worker(new URL('./sheetReader.ts', import.meta.url), { type: 'module' })
  return new Promise<Awaited<ReturnType<typeof readSheet>>>((done, fail) => {
    const stop = () => fail(new Error("the workbook can't be read"))
    setTimeout(stop, PATIENCE)
    reader.addEventListener('error', stop)
    reader.addEventListener('message', ({ data }) => (data ? done(data) : stop()))
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a worker has none
    reader.postMessage(file)
  }).finally(() => reader.terminate())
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
