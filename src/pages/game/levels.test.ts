/*
 * Checks the arithmetic of levels and menu paths on plain data, with no page or server. One small
 * menu is shared by the tests of walking, merging and matching, so they rely on the functions
 * leaving their input unchanged. Places count from 0, and the home page takes the first.
 */
import { expect, test } from 'vitest'
import type { GameStep } from '@/records/gameUtils'
import { isStepOf, pathAfter, readLevels, withParts, writeLevels, type Level } from './levels'

const step = (title: string, subItems: GameStep[] = []): GameStep => ({ title, id: 0, subItems })
const menu: GameStep[] = [
  { ...step('首页'), type: 'home' },
  step('一', [step('一一'), step('一二')]),
  step('二'),
]

test('a reload finds the way that an address keeps, as far as it is known', () => {
  const first: Level = { scene: 'structure', id: 7, path: [] }
  const levels = [
    first,
    { scene: 'fields', id: 8, path: [2] },
    { scene: 'chain', id: 9, path: [2, 0] },
  ]
  // Gives "fields-8-2.chain-9-2_0": the first level isn't written, so reading has to be handed it
  // again.
  const kept = writeLevels(levels)
  expect(readLevels(first, kept, () => true)).toEqual(levels)
  expect(readLevels(first, kept, ({ scene }) => scene !== 'chain')).toEqual(levels.slice(0, 2))
  // An id must be digits, so this text doesn't match and reading stops at the first level.
  expect(readLevels(first, 'fields-x-', () => true)).toEqual([first])
})

test('"next" walks through all steps and their parts, and ends', () => {
  expect(pathAfter(menu, [])).toEqual([1])
  expect(pathAfter(menu, [1])).toEqual([1, 0])
  expect(pathAfter(menu, [1, 0])).toEqual([1, 1])
  // There is no [1, 2], so the search climbs to [1] and finds its neighbour [2].
  expect(pathAfter(menu, [1, 1])).toEqual([2])
  expect(pathAfter(menu, [2])).toBeUndefined()
})

test('the menu takes over the parts of a step only when they differ', () => {
  const parts = [{ ...step('新名字'), id: 5 }, step('一二')]
  const changed = withParts(menu, [1], parts)!
  expect(changed[1]!.subItems!.map(({ title, id }) => [title, id])).toEqual([
    ['新名字', 5],
    ['一二', 0],
  ])
  // Merging the same parts again changes nothing, which undefined tells the caller.
  expect(withParts(changed, [1], parts)).toBeUndefined()
  expect(withParts(menu, [9], parts)).toBeUndefined()
})

test("another record in a step's place, where a link has put it, is no step", () => {
  const made = [menu[0]!, { ...menu[1]!, id: 8 }]
  const isStep = (id: number, path: number[]) => isStepOf(made, { scene: 'fields', id, path })
  expect(isStep(8, [1])).toBe(true)
  expect(isStep(9, [1])).toBe(false)
  expect(isStep(9, [1, 0])).toBe(true) // the menu doesn't know its record yet
})
