/*
 * Checks that arrange moves few keys and keeps them rising, with a fixed or seeded random source.
 */
import { describe, expect, it } from 'vitest'
import { arrange } from './orderKeys'
import { seededRandom } from './seededRandom.fixture'

describe('order keys', () => {
  it('changes only what stands wrong, and starts again when there is no room', () => {
    expect(arrange([1, 4, 2, 3], () => 0.5)).toEqual([1, 1.5, 2, 3])
    expect(arrange([100000, undefined, 200000], () => 0.5)).toEqual([100000, 150000, 200000])
    // No number fits between these two neighbours, so whole steps follow the first key.
    expect(arrange([1, undefined, 1 + Number.EPSILON], () => 0.5)).toEqual([1, 100001, 200001])
  })

  it('stays in order through a thousand moves to the same place', () => {
    const random = seededRandom(3)
    let keys = [100000, 200000, 300000, 400000]
    for (let turn = 0; turn < 1000; turn++) {
      // Each move halves the gap behind the first key, so 1000 turns also reach the restart.
      const moved = [keys[0], keys[3], keys[1], keys[2]]
      keys = arrange(moved, random)
      expect(keys.every((key, at) => at === 0 || keys[at - 1]! < key)).toBe(true)
    }
  })
})
