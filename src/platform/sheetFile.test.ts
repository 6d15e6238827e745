import { read, utils, write } from '@e965/xlsx'
import { expect, it, vi } from 'vitest'
import { saveFile } from './media'
import { readSheetFile, saveTemplate } from './sheetFile'

vi.mock('./media')

it('reads a worksheet as its spreadsheet shows it', async () => {
  const sheet = utils.aoa_to_sheet([['复查'], []])
  const number = (v: number, z: string) => ({ t: 'n' as const, v, z })
  Object.assign(sheet, {
    B1: number(46389, 'm/d/yy'),
    C1: number(0.5, '0%'),
    D1: number(138_001_380_011, 'General'),
    F1: { t: 's', v: '末' },
    // Its columns are formatted to their ends.
    '!ref': 'A1:F100000',
  })
  const book = utils.book_new(sheet)
  const { rows } = await readSheetFile(new File([write(book, { type: 'array' })], 'a.xlsx'))
  expect(rows).toEqual([['复查', '2027-01-02', '50%', '138001380011', '', '末']])
})

it('hands out lists that take identity numbers as texts', async () => {
  await saveTemplate('证书', ['姓名', '身份证号'])
  const [file] = vi.mocked(saveFile).mock.calls[0]!
  const book = read(await (file as Blob).arrayBuffer(), { cellNF: true, sheetStubs: true })
  expect(Object.values(book.Sheets)[0]!.B2).toMatchObject({ z: '@' })
})
