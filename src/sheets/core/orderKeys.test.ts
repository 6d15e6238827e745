import { describe, expect, it } from 'vitest'
import { arrange, generateTabId, generateUniqueRandom } from './orderKeys'
import { seededRandom } from './seededRandom.fixture'

describe('order keys', () => {
  it.each([
    [0, 8, 'beginning', 7.99993],
    [100000, 100001, 'middle', 100000.5],
    [5, 5, 'middle', 5.00001],
    [100000, 500000, 'middle', 200000],
    [100000, 0, 'end', 200000],
  ])('between %d and %d at the %s is %d', (before, next, position, key) => {
    expect(generateTabId(before, next, position, Math.random)).toBe(key)
  })

  it('refuses a place without its neighbour', () => {
    expect(() => generateTabId(0, 5, 'middle', Math.random)).toThrow('需要提供参考prevSort')
  })

  it('finds ids that no sheet uses', () => {
    expect(generateUniqueRandom([], () => 0.9999999)).toBe(11001)
    expect(generateUniqueRandom([999000], () => 0.9999999)).toBe(1000000)
  })

  it('changes only what stands wrong, and starts again when there is no room', () => {
    expect(arrange([1, 4, 2, 3], () => 0.5)).toEqual([1, 1.5, 2, 3])
    expect(arrange([100000, undefined, 200000], () => 0.5)).toEqual([100000, 150000, 200000])
    expect(arrange([1, undefined, 1 + Number.EPSILON], () => 0.5)).toEqual([1, 100001, 200001])
  })

  it('stays in order through a thousand moves to the same place', () => {
    const random = seededRandom(3)
    let keys = [100000, 200000, 300000, 400000]
    for (let turn = 0; turn < 1000; turn++) {
      const moved = [keys[0], keys[3], keys[1], keys[2]]
      keys = arrange(moved, random)
      expect(keys.every((key, at) => at === 0 || keys[at - 1]! < key)).toBe(true)
    }
  })
})
