/*
 * Checks how clipboard content lands in a grid: whether it fills one cell or spreads over several,
 * and which pictures get into somebody else's document. The last test depends on its order, since
 * noted pictures stay with the store for later calls.
 */
import { DOMParser } from 'linkedom'
import { expect, it, vi } from 'vitest'
import type { GridSheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import { mapCells } from '@/sheets/core/cells'
import type { SheetStore } from '@/sheets/store/sheetStore'
import { pastedCells } from './pastedCells'
import { notePictures, takingTexts } from './sheetEditor'

let count = 0
const template = { row: ['角', 'A', 'B'], col: ['1', '2', '3', '总'] }
const sheet = mapCells(newSheet(template, 'quanjing')!, (cell) => ({
  ...cell,
  key: `k${count++}`,
})) as GridSheet
const [, first, second] = sheet.layers[0]!.rows.map((row) => row[1]!.key)

// Without a tab the way decides, so two lines spread only over selected cells. With a tab, the one
// line counts as a row, 1 * 2 > 1, and even the menu spreads it.
it.each([
  ['the menu fills one cell', 'menu', '一\n二', [first]],
  ['a key fills a column, one row each', 'selected', '一\n二', [first, second]],
  [
    'columns are columns by the menu, too',
    'menu',
    '一\t二',
    [first, sheet.layers[0]!.rows[1]![2]!.key],
  ],
] as const)('lines of text: %s', (_, way, text, keys) => {
  const pasted = pastedCells(sheet, first!, { text, html: '' }, way)
  expect([...pasted!.cells.keys()]).toEqual(keys)
})

it('a table in an article leaves the article whole', () => {
  vi.stubGlobal('DOMParser', DOMParser)
  const table = '<table><tr><td>甲</td><td>乙</td></tr></table>'
  const filled = (before: string) => {
    const html = `<html><body>${before}${table}</body></html>`
    const pasted = pastedCells(sheet, first!, { text: `${before}甲\t乙`, html }, 'writing')!
    return [...pasted.cells.values()].map((cell) => cell.html)
  }
  expect(filled('')).toEqual(['<p>甲</p>', '<p>乙</p>'])
  // One of four lines has a tab, and 1 * 2 > 4 fails; the sentences also keep the HTML from being
  // a bare table.
  expect(filled('一句\n两句\n三句\n')).toHaveLength(1)
})

it('a copied text comes into the document of a friend without pictures from elsewhere', () => {
  vi.stubGlobal('DOMParser', DOMParser)
  const html =
    '<p>看海<img src="https://example.org/a.png"><img src="http://localhost:8080/files/b.png"></p>'
  const store = {} as SheetStore
  const editorOf = (owner: string) => ({ store: () => store, reader: () => ({ uid: '1', owner }) })
  const taken = (owner: string) => {
    const { take, told } = takingTexts(editorOf(owner))
    // `take` has to run first: `told` words its answer by what was dropped until then.
    return [take(`<html><body>${html}</body></html>`), told('已粘贴')]
  }
  const [text, word] = taken('2')
  expect(text).toBe('<p>看海<img src="/files/b.png"></p>')
  expect(word).toContain('网上的图片')
  const [whole, done] = taken('1')
  expect([whole?.includes('example.org'), done]).toEqual([true, '已粘贴'])

  // What was copied or cut in that very document may stand there.
  notePictures(editorOf('2'), [{ ...sheet.title, html }])
  // The note is kept under the shared `store`, so user 1 now gets the same as in a document of
  // their own.
  expect(taken('2')).toEqual([whole, done])
})
