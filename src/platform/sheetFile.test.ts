import { utils, write } from '@e965/xlsx'
import { expect, it } from 'vitest'
import { readSheetFile } from './sheetFile'

it('reads a worksheet as its spreadsheet shows it', async () => {
  const sheet = utils.aoa_to_sheet([['复查'], []])
  const number = (v: number, z: string) => ({ t: 'n' as const, v, z })
  Object.assign(sheet, {
    B1: number(46389, 'm/d/yy'),
    C1: number(0.5, '0%'),
    D1: number(138_001_380_011, 'General'),
    '!ref': 'A1:E1',
  })
  const book = utils.book_new(sheet)
  const { rows } = await readSheetFile(new File([write(book, { type: 'array' })], 'a.xlsx'))
  expect(rows).toEqual([['复查', '2027-01-02', '50%', '138001380011', '']])
})
