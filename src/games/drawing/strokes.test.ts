/*
 * Draws the same stroke once as a whole and once in pieces, then compares the recorded pen calls,
 * so no canvas is needed.
 */
import { expect, test } from 'vitest'
import { brushes, drawStroke, type Brush, type Pen, type Stroke } from './strokes'

/** Writes down what a brush does, with the looks that it has at that moment. */
function recorder() {
  const looks = { strokeStyle: '', fillStyle: '', lineWidth: 0, globalAlpha: 1, lineCap: '' }
  const done: string[] = []
  // Without a set trap, assignments land in `looks` itself; names that aren't in it are answered
  // with a function that records its call.
  const pen = new Proxy(looks, {
    get: (_, name) =>
      name in looks
        ? looks[name as keyof typeof looks]
        : (...given: unknown[]) => {
            const isInk = name === 'stroke' || name === 'fill'
            done.push(JSON.stringify([name, ...given, ...(isInk ? [{ ...looks }] : [])]))
          },
  }) as unknown as Pen
  return { pen, done }
}
/** Turning and setting back are no ink. */
const ink = (done: string[]) => done.filter((line) => !/^\["(save|restore)/.test(line))

const middle = { x: 500, y: 800 }
const line = (brush: Brush): Stroke => ({
  brush,
  colour: '#123456',
  width: 10,
  points: Array.from({ length: 40 }, (_, at) => (at * 37) % 400),
})

// The turning brush is left out because it finishes one copy before the next, so pieces give the
// same calls in another order.
test.each(brushes.filter((brush) => brush !== 'rotational'))(
  'a line of "%s" looks the same under the finger and when it is drawn anew',
  (brush) => {
    const [whole, growing] = [recorder(), recorder()]
    drawStroke(whole.pen, line(brush), middle)
    for (const [from, to] of [
      [0, 3],
      [3, 4],
      [4, 11],
      [11, 20],
    ] as const) {
      // Later points aren't there yet, but for the neighbour.
      const { points, ...look } = line(brush)
      // A curve ends halfway to the next point: up to 3, point 2 is drawn last and needs point 3,
      // hence four points or eight numbers.
      const known = { ...look, points: points.slice(0, (to + 1) * 2) }
      drawStroke(growing.pen, known, middle, from, to)
    }
    expect(ink(growing.done)).toEqual(ink(whole.done))
    expect(ink(whole.done).length).toBeGreaterThan(3)
  },
)
