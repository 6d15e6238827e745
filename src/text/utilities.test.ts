/*
 * Small checks of tree search, id shape and text cutting.
 */
import { expect, test } from 'vitest'
import { uuid } from './ids'
import { startOf } from './startOf'
import { findNode } from './tree'

test('trees and ids', () => {
  const tree: { id: number; children?: { id: number }[] }[] = [{ id: 1, children: [{ id: 2 }] }]
  expect(findNode(tree, 2)).toEqual({ id: 2 })
  // Ids are compared strictly, so the text '1' doesn't find the number 1.
  expect(findNode([{ id: 1 }], '1')).toBeNull()
  expect(uuid(12)).toMatch(/^[a-zA-Z0-9]{12}$/)
})

test('a cut text ends with a whole sign', () => {
  // The emoji fills units 2 and 3: a cut at 3 halves it, and the half is dropped.
  expect(['今天😀了', '今天'].map((text) => startOf(text, 3))).toEqual(['今天', '今天'])
  expect(startOf('今天😀了', 4)).toBe('今天😀')
})
