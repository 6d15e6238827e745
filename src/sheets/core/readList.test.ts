/*
 * Checks the order and ids of what is read aloud for several kinds of sheet, and how undo and redo
 * step through changes of a single cell.
 */
import { expect, it } from 'vitest'
import { createHistory } from './history'
import { allCells, changeCells, mapCells } from './cells'
import { newSheet } from './newSheet'
import { readList } from './readList'
import type { CellChange, Sheet } from './model'

function sheetOf(sheettype: string, type?: string): Sheet {
  const template = { type, row: ['大,a,', '小,b', '列'], col: ['甲,1', '乙,2'], biaoti: '一,,三' }
  const sheet = newSheet(template, sheettype, '题')!
  let count = 0
  // Counted keys replace the generated ones, so that a test can name a cell, such as k5.
  return mapCells(sheet, (cell) => ({ ...cell, key: `k${++count}` }))
}

// Cells without text give no item but still count in the ids: the empty middle of 一,,三 leaves
// cateinfo-0 and cateinfo-2.
it.each([
  ['quanjing', 'dan', ['biaoti:题', 'jilu-content-1-0:甲,1', 'jilu-content-2-0:乙,2']],
  [
    'quanjing',
    'dan2',
    [
      'biaoti:题',
      'cateInfo-0:大',
      'cateInfo-0-0:a',
      'cateInfo-1:小',
      'cateInfo-1-0:b',
      'cateInfo-2:列',
    ],
  ],
  [
    'quanjing',
    'shuang',
    [
      'biaoti:题',
      'jilu-content-0:甲',
      'jilu-content-0-0-0:1',
      'jilu-content-1:乙',
      'jilu-content-1-0-0:2',
    ],
  ],
  ['liushui', undefined, ['biaoti:题', 'cateinfo-0:一', 'cateinfo-2:三']],
  ['lian', undefined, ['biaoti:题', 'cateinfo-0:创新增量：一', 'cateinfo-2:创新增量：三']],
])('a %s %s sheet is read in order', (sheettype, type, expected) => {
  const items = readList(sheetOf(sheettype, type), '0_1')
  expect(items.map(({ id, text }) => `${id.replace('tts-0_1-', '')}:${text}`)).toEqual(expected)
})

it('undoing and redoing bring texts back, twenty steps at most', () => {
  let sheet = sheetOf('quanjing')
  const history = createHistory()
  const text = () => allCells(sheet).find(({ key }) => key === 'k5')!.html
  // Returns the sheet from before the write. As the first argument of note it runs before `sheet`
  // is read for the second, so note gets the old and the new sheet.
  const write = (look: CellChange) => {
    const before = sheet
    sheet = changeCells(sheet, new Map([['k5', look]]))
    return before
  }
  const turn = (way: 'undo' | 'redo') => {
    sheet = changeCells(sheet, history[way](sheet) ?? new Map())
    return text()
  }
  // These are 22 writes, 0 to 21. Twenty undos lead from 21 back to 1, so the first two writes are
  // out of reach.
  for (let step = 0; step <= 21; step++) history.note(write({ html: String(step) }), sheet, ['k5'])
  expect([turn('undo'), turn('redo'), turn('undo')]).toEqual(['20', '21', '20'])
  for (let step = 19; step > 0; step--) expect(turn('undo')).toBe(String(step))
  expect(history.canUndo).toBe(false)

  // What was written since is nobody's step: colours go back, the text stays.
  history.note(write({ html: '贴来的' }), sheet, ['k5'])
  history.note(write({ bg: 'red' }), sheet, ['k5'])
  // This write is not noted, so the text differs from what the last noted text step left.
  write({ html: '贴来的，又写了很多' })
  expect(turn('undo')).toBe('贴来的，又写了很多')
  expect(allCells(sheet).some(({ bg }) => bg === 'red')).toBe(false)
  expect(history.undo(sheet)).toBeUndefined()
})
