/*
 * Takes one board of five dimensions through drawing, redrawing until the pool is empty, and
 * putting its sides back over a reversed draw.
 */
import { expect, it } from 'vitest'
import { newBoard, redraw, sides, withSides, type Board } from './board'

const dimensions = ['甲', '乙', '丙', '丁', '戊'].map((name) => [name, `${name}2`])
const first = () => 0
const names = (board: Board) => sides.map((side) => board.sides[side][0]).join('')

it('no dimension comes twice, and an empty pool leaves a side as it is', () => {
  expect(newBoard(dimensions.slice(0, 3))).toBeUndefined()
  const board = newBoard(dimensions, first)!
  expect(names(board)).toBe('甲乙丙丁')
  const changed = redraw(board, 'right', first)
  expect(names(changed)).toBe('甲乙戊丁')
  // The pool held only 戊, so this redraw returns the very same object.
  expect(redraw(changed, 'right', first)).toBe(changed)
  // Nor after a reload, which draws others at first.
  const again = withSides(newBoard(dimensions.toReversed(), first)!, structuredClone(board.sides))
  // The cloned sides are other arrays with equal text, so withSides has to compare them as
  // strings.
  expect(names(again)).toBe('甲乙丙丁')
  expect(names(redraw(again, 'right', first))).toBe('甲乙戊丁')
})
