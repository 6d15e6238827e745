/*
 * Checks the grid's drawing steps and the texts and sizes of the result without a canvas.
 */
import { expect, test } from 'vitest'
import { gridDrawing } from './fiveElesAnalysisModel'
import { layout, readingTitle, summary } from './result'

/**
 * Writes each fill as "x,y#colour" and drops the other steps, so a whole drawing compares as one
 * string.
 */
const fills = (positions: (string | number)[]) =>
  gridDrawing(positions).flatMap((step) =>
    step.do === 'fill' ? `${step.x},${step.y}${step.colour}` : [],
  )

// The last case mixes in places that have no cell: 0, 12 and "x" fill nothing, so only the fourth
// and fifth columns appear.
test.each([
  [[9, 9, 9, 9, 9], '80.5,35#759165 120,35#a02f3a 160,35#a02f3a 200,35#a02f3a 240,35#d7b836'],
  [
    ['1', '1', '1', '1', '1'],
    '80.5,275#59a4d1 120,275#d7b836 160,275#759165 200,275#59a4d1 240,275#a02f3a',
  ],
  [[0, 12, 'x', 2, 1], '200,245#c69465 240,275#a02f3a'],
])('places %j are filled', (positions, expected) => {
  expect(fills(positions).join(' ')).toBe(expected)
})

test('only the texts of chosen cells are white', () => {
  const white = gridDrawing([9, 9, 9, 9, 9]).filter(
    (step) => step.do === 'text' && step.colour === '#fff',
  )
  // Five chosen cells, each with an element and a number.
  expect(white).toHaveLength(10)
})

test.each([
  [['火-2', '水-0', '金-1', '土-0', '木-3'], '2火1金3木缺水土'],
  [['火-1', '水-1', '金-1', '土-1', '木-1'], '1火1水1金1土1木'],
])('%j', (rescount, expected) => {
  expect(summary({ rescount })).toBe(expected)
})

test('火 at the ninth place lies over 木', () => expect(readingTitle(0, 9)).toBe('火上木'))

// At 500 the scale would be 1.27 and is held at 1.2, while 26.67 is cut to 26; at 1200 the margin
// of 64 is held at 60.
test.each([
  [375, 0.95, 20],
  [500, 1.2, 26],
  [1200, 1.2, 60],
])('a window of %i', (width, scale, mleft) => {
  expect(layout(width)).toMatchObject({ scale, mleft })
})
