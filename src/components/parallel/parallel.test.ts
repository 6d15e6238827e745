/*
 * Checks where dots, lines and words end up, first with four points whose places can be worked out
 * by hand, then with crowds and long texts. `layoutParallel` returns all inner dots before the
 * outer ones, which is why the expectations split the list after four. Later tests feed it the
 * circles from `radiiFor`.
 */
import { expect, it } from 'vitest'
import { calculateDotSize, layoutParallel, radiiFor, SMALLEST, type Point } from './parallel'

const points = (count: number, text = '字'): Point[] =>
  Array.from({ length: count }, (_, at) => ({
    id: at + 1,
    color: '#000',
    inner: text,
    outer: text,
  }))
const round = (value: number) => Math.round(value * 100) / 100
const lineOf = (dot: { line: readonly { x: number; y: number }[] }) =>
  dot.line.map(({ x, y }) => [round(x), round(y)])

it('numbers stand around both circles, with their words beside them', () => {
  const dots = layoutParallel(points(4))
  const places = dots.map(({ x, y }) => [round(x), round(y)])
  expect(places.slice(0, 4)).toEqual([
    [310, 230],
    [390, 310],
    [310, 390],
    [230, 310],
  ])
  expect(places.slice(4)).toEqual([
    [310, 150],
    [470, 310],
    [310, 470],
    [150, 310],
  ])
  // The drawing is 620 wide, its middle 310. A dot of 15.2 ends at 310 - 80 - 7.6 = 222.4. The
  // topmost dot counts as left, so its line bends that way.
  expect(lineOf(dots[0]!)).toEqual([
    [310, 222.4],
    [310, 213.13],
    [306, 213.13],
  ])
  expect(lineOf(dots[1]!)).toEqual([
    [397.6, 310],
    [406.87, 310],
    [410.87, 310],
  ])
  expect(lineOf(dots[4]!)).toEqual([
    [310, 141],
    [310, 125],
    [299.33, 125],
  ])
  expect(round(dots[0]!.room)).toBe(44.13)
})

it('words that would overlap give way downwards', () => {
  const dots = layoutParallel(points(8, '四个汉字'))
  const end = (key: string) => round(dots.find((dot) => dot.key === key)!.line[2].y)
  // Four characters take two lines, 32 px. On the right, `inner-4` ends at 394.5; with the gap of
  // 4 and half a height, `inner-5` moves from 406.87 to 414.5.
  expect([end('inner-5'), end('inner-8')]).toEqual([414.5, 249.13])
  expect(end('outer-5')).toBe(495)
})

it('inner words show only where there is room, and an empty text leaves a gap', () => {
  const room = (innerRadius: number, outerRadius: number) =>
    layoutParallel(points(4), { innerRadius, outerRadius, gap: 4 })[0]!.room
  // Less than 10 px counts as no room: an outer radius of 125 leaves 9.13, one of 126 leaves
  // 10.13.
  expect([room(120, 160), room(80, 125), room(80, 126) > 0]).toEqual([0, 0, true])
  const [first, ...rest] = points(4)
  const gappy = layoutParallel([{ ...first!, inner: '' }, ...rest])
  expect(gappy.map(({ key }) => key)).not.toContain('inner-1')
  // The second dot keeps its quarter turn although the first is missing.
  expect(round(gappy[0]!.x)).toBe(390)
})

it('dots never touch, however many there are', () => {
  // 33 dots just fit on the smallest circle; from 34 on it grows.
  for (const count of [4, 33, 34, 60]) {
    const { innerRadius } = radiiFor(points(count))
    const apart = 2 * innerRadius * Math.sin(Math.PI / count)
    expect(apart).toBeGreaterThan(calculateDotSize(innerRadius).size * 0.99)
  }
  expect(radiiFor(points(10, '四个汉字'))).toEqual(SMALLEST)
})

it('whole sentences between the circles stay beside their dots', () => {
  const wordy = points(10, '先弄清楚是谁在为这件事情着急')
  // Fourteen characters take four lines each, 40 in all, so the inner radius reaches its limit of
  // 150.
  const dots = layoutParallel(wordy, radiiFor(wordy))
  for (const { y, line } of dots) expect(Math.abs(line[2].y - y)).toBeLessThan(100)
})
