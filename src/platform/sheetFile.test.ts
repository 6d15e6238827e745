/*
 * Builds workbooks in memory and reads them back: `readSheet` is called directly, without its
 * thread, and the template is taken from what the mocked `saveFile` was given.
 */
import { read, utils, write } from '@e965/xlsx'
import { deflateRawSync } from 'node:zlib'
import { expect, it, vi } from 'vitest'
import { saveFile } from './media'
import { saveTemplate } from './sheetFile'
import { readSheet } from './sheetReader'

vi.mock('./media')

it('reads a worksheet as its spreadsheet shows it', async () => {
  const sheet = utils.aoa_to_sheet([['复查'], []])
  const number = (v: number, z: string) => ({ t: 'n' as const, v, z })
  // E1 is missing and must come back as an empty text. The range claims 100000 rows, but cells
  // exist in the first alone, so one row is expected.
  Object.assign(sheet, {
    B1: number(46389, 'm/d/yy'),
    C1: number(0.5, '0%'),
    D1: number(138_001_380_011, 'General'),
    F1: { t: 's', v: '末' },
    // Its columns are formatted to their ends.
    '!ref': 'A1:F100000',
  })
  const book = utils.book_new(sheet)
  const { rows } = await readSheet(new File([write(book, { type: 'array' })], 'a.xlsx'))
  expect(rows).toEqual([['复查', '2027-01-02', '50%', '138001380011', '', '末']])
})

it('hands out lists that take identity numbers as texts', async () => {
  await saveTemplate('证书', ['姓名', '身份证号'])
  const [file] = vi.mocked(saveFile).mock.calls[0]!
  // The template's cells are empty: without `sheetStubs` B2 would be dropped, and `cellNF` keeps
  // its format.
  const book = read(await (file as Blob).arrayBuffer(), { cellNF: true, sheetStubs: true })
  expect(Object.values(book.Sheets)[0]!.B2).toMatchObject({ z: '@' })
})

it('opens no packed file that holds very much, whatever it says of itself', async () => {
  const book = write(utils.book_new(utils.aoa_to_sheet([['字']])), { type: 'array' }) as ArrayBuffer
  // Zeros pack into a small part, yet unpack to more than the limit of 200000000 bytes.
  const part = new Uint8Array(deflateRawSync(Buffer.alloc(201_000_000)))
  const [head, entry] = [Buffer.alloc(30), Buffer.alloc(46)]
  head.write('PK\x03\x04')
  head.writeUInt16LE(8, 8)
  head.writeUInt32LE(1000, 22)
  entry.writeUInt32LE(part.length, 20)
  // Points past the real workbook to the added part. `needSmall` searches backwards from the
  // file's end, so it meets the end record made here before the workbook's own.
  entry.writeUInt32LE(book.byteLength, 42)
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06')
  end.writeUInt16LE(1, 8)
  end.writeUInt32LE(book.byteLength + head.length + part.length, 16)
  const file = new File([book, head, part, entry, end], 'a.xlsx')
  await expect(readSheet(file)).rejects.toThrow('holds too much')
})
