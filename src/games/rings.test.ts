/*
 * Checks the geometry of rings by reading coordinates back out of the path strings, for the
 * outline of a sector and for the lines its texts run along.
 */
import { expect, test } from 'vitest'
import { sectorPath, sectorsOf, textLines } from './rings'

test('sectors follow each other with the clock and fill the ring', () => {
  const sectors = sectorsOf(4, 90)
  expect(sectors[0]).toEqual({ from: 90, to: 0 })
  expect(sectors[3]).toEqual({ from: -180, to: -270 })
  expect(sectorPath(sectors[0]!, 5, 10)).toBe('M0 -10A10 10 0 0 1 10 0L5 0A5 5 0 0 0 0 -5Z')
})

test('texts never stand on their head', () => {
  const [top, bottom] = [
    { from: 120, to: 60 },
    { from: 300, to: 240 },
  ]
  const start = (path: string) => Number(/^M(\S+)/.exec(path)![1])
  const end = (path: string) => Number(/(\S+) \S+$/.exec(path)![1])
  for (const path of [...textLines(top, 10, 1, 0), ...textLines(bottom, 10, 1, 0)])
    expect(start(path)).toBeLessThan(end(path))
  // The first of two lines is the upper one, on both sides.
  const height = (path: string) => Number(/^M\S+ (\S+?)A/.exec(path)![1])
  for (const sector of [top, bottom]) {
    // Lines lie 10 inside and outside the radius: above, 110 comes first, below, 90 does. As y
    // grows downwards, the smaller one is higher.
    const [first, second] = textLines(sector, 100, 2, 20).map(height)
    expect(first).toBeLessThan(second!)
  }
})
