/*
 * Applies edits to small grid sheets and reads the changed rows back. The edits find their cells
 * by key, so `open` first numbers the cells of a new sheet; the tests then take a key from
 * `circle` and run the edit on the whole sheet.
 */
import { expect, it } from 'vitest'
import { mapCells } from './cells'
import type { GridSheet } from './model'
import { newSheet } from './newSheet'
import { addRows, insertCellWidening, inTurn, setPetals } from './ops'
import { numberPetals } from './petalNumbers'

const open = (type: string) => {
  let count = 0
  const template = {
    type,
    row: ['角', 'a', 'b', 'c', 'd', 'e'],
    col: ['主题', '总'],
    color: '#eee',
  }
  const sheet = newSheet(template, 'quanjing') as GridSheet
  return mapCells(sheet, (cell) => ({ ...cell, key: `k${++count}` })) as GridSheet
}
const circle = (sheet: GridSheet) => sheet.layers[0]!.rows[1]!

// The row has a centre and five petals. For two petals `setPetals` keeps the centre, the first
// petal and the last one, so the old fifth petal moves up and is numbered 2.
it('fewer petals keep the last one, more get numbers of their own', () => {
  const sheet = open('luoxuan')
  const key = circle(sheet)[0]!.key
  const fewer = inTurn(setPetals(key, 2), numberPetals(key))(sheet) as GridSheet
  expect(
    circle(fewer)
      .slice(1)
      .map((cell) => [cell.key, cell.html]),
  ).toEqual([
    [circle(sheet)[1]!.key, '⒈内容'],
    [circle(sheet)[5]!.key, '⒉内容'],
  ])
  // Seven petals need two more cells, which makes eight with the centre; `slice(5)` shows the old
  // fifth petal and both new ones.
  const more = inTurn(setPetals(key, 7), numberPetals(key))(sheet) as GridSheet
  expect(
    circle(more)
      .map((cell) => cell.html)
      .slice(5),
  ).toEqual(['⒌内容', '⒍内容', '⒎内容'])
})

it('where petals are named, those of a further circle are, too', () => {
  const sheet = open('luoxuan')
  const added = addRows(circle(sheet)[0]!.key, 1, '#eee', true)(sheet) as GridSheet
  const texts = added.layers[0]!.rows[2]!.map((cell) => cell.html)
  expect(texts).toEqual(['主题', 'a', 'b', 'c', 'd', 'e'])
})

// The sixth cell is written, so a column is added first. The row then ends in an empty cell, and
// that one drops out when '插' goes in, while '满' moves to the seventh place.
it('inserting before a full row end widens the sheet', () => {
  const sheet = open('dan')
  const row = circle(sheet)
  const full = mapCells(sheet, (cell) => (cell === row[5] ? { ...cell, html: '满' } : cell))
  const widened = insertCellWidening(row[1]!.key, { html: '插' }, '#eee')(full) as GridSheet
  expect(widened.layers[0]!.rows.map((one) => one.length)).toEqual([7, 7, 7])
  expect(circle(widened).map((cell) => cell.html)).toEqual(['主题', '插', '', '', '', '', '满'])
  // With an empty last cell nothing would be lost, so the row stays six cells long.
  const same = insertCellWidening(row[1]!.key, { html: '插' }, '#eee')(sheet) as GridSheet
  expect(circle(same)).toHaveLength(6)
})
