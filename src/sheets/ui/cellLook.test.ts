import { expect, test } from 'vitest'
import { newCell } from '../core/cells'
import { lookOf } from './cellLook'

test('words can be read on every ground that a cell may get', () => {
  const ink = (bg: string, color: string) => lookOf(newCell({ bg, color })).color
  expect(ink('#002060', '#333')).toBe('white')
  expect(ink('#333', '')).toBe('white')
  expect(ink('#ffff00', '#333')).toBe('#333')
  expect(ink('', '')).toBeUndefined()
  expect(ink('#002060', '#ffc000')).toBe('#ffc000')
})
