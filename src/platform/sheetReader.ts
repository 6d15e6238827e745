import { read, utils, type CellObject, type Range, type WorkSheet } from '@e965/xlsx'

// Runs in a thread of its own: a workbook of a kilobyte can ask for more work than a phone ever does.

/** Cells of one list, empty ones too. */
const MOST_CELLS = 2_000_000

/** From where the sheet begins to its last cell: whoever formats a column gives the sheet a million empty rows. */
function filledRange(sheet: WorkSheet): Range {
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

/** What the parts of a workbook hold together, and how many they are: each one lengthens the reading. */
const [MOST_BYTES, MOST_PARTS] = [200_000_000, 2000]

/** Each piece is unpacked at once, to a thousand times its length at worst. */
const STEP = 10_000
const inSteps = () =>
  new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(bytes, out) {
      for (let at = 0; at < bytes.length; at += STEP) out.enqueue(bytes.subarray(at, at + STEP))
    },
  })

/** Refuses a packed file of a megabyte that holds gigabytes: the phone would stand still over it, or end the app. */
async function needSmall(file: Blob): Promise<void> {
  const view = new DataView(await file.arrayBuffer())
  const [short, long] = [
    (at: number) => view.getUint16(at, true),
    (at: number) => view.getUint32(at, true),
  ]
  if (short(0) !== 0x4b50) return // older workbooks aren't packed
  let end = view.byteLength - 4
  while (long(end) !== 0x06054b50) end -= 1
  if (short(end + 8) > MOST_PARTS) throw new Error('the workbook has too many parts')
  let room = MOST_BYTES
  // What a part says of its own length may be wrong.
  const count = new WritableStream<Uint8Array>({
    write({ length }) {
      room -= length
      if (room < 0) throw new Error('the workbook holds too much')
    },
  })
  for (let part = 0, at = long(end + 16); part < short(end + 8); part += 1) {
    const head = long(at + 42)
    const start = head + 30 + short(head + 26) + short(head + 28)
    if (typeof DecompressionStream === 'undefined') {
      // Safari up to 16.3 has to take its word for it.
      room -= long(at + 24)
      if (room < 0) throw new Error('the workbook holds too much')
    } else if (short(head + 8) === 8) {
      const packed = file.slice(start, start + long(at + 20)).stream()
      const unpacked = packed
        .pipeThrough(inSteps())
        .pipeThrough(new DecompressionStream('deflate-raw'))
      await unpacked.pipeTo(count, { preventClose: true })
    }
    at += 46 + short(at + 28) + short(at + 30) + short(at + 32)
  }
}

/**
 * The first sheet of a spreadsheet file, row by row, with its joined cells: texts as the spreadsheet
 * shows them, "" for empty cells.
 */
export async function readSheet(file: Blob) {
  await needSmall(file)
  const book = read(await file.arrayBuffer(), { cellNF: true, dateNF: 'yyyy-mm-dd' })
  const sheet = book.Sheets[book.SheetNames[0]!]!
  // Long numbers would come as 1.38E+11.
  for (const cell of Object.values(sheet) as CellObject[])
    if (cell.t === 'n' && cell.z === 'General') cell.w = String(cell.v)
  const range = filledRange(sheet)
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

// Tests read without a thread.
globalThis.addEventListener?.('message', ({ data }: MessageEvent<Blob>) =>
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a worker has none
  readSheet(data).then(
    (sheet) => postMessage(sheet),
    () => postMessage(undefined),
  ),
)
