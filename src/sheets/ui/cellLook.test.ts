/*
 * Checks the text colour that `lookOf` picks for a cell's ground, and which stored grounds
 * `cellOf` lets through.
 */
import { expect, test } from 'vitest'
import { newCell } from '../core/cells'
import { cellOf } from '../core/fieldLayout'
import type { FieldRecord } from '../core/fields'
import { lookOf } from './cellLook'

test('words can be read on every ground that a cell may get', () => {
  const ink = (bg: string, color: string) => lookOf(newCell({ bg, color })).color
  expect(ink('#002060', '#333')).toBe('white')
  expect(ink('#333', '')).toBe('white')
  expect(ink('#ffff00', '#333')).toBe('#333')
  expect(ink('', '')).toBeUndefined()
  // Only an empty colour or `#333` gives way to white; one that somebody chose stays, even on a
  // dark ground.
  expect(ink('#002060', '#ffc000')).toBe('#ffc000')
})

test('the ground of a cell loads nothing', () => {
  const ground = (bgcolor: string) => cellOf({ k: 'k', content: { bgcolor } } as FieldRecord).bg
  for (const colour of ['#fff2cc', 'rgba(1, 2, 3, 0.5)']) expect(ground(colour)).toBe(colour)
  for (const bad of ['url(//a.test)', 'u\\72l(//a.test)', 'image-set("https://a.test" 1x)'])
    expect(ground(bad)).toBe('')
})
