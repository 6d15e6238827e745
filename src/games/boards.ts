// Where things lie on the round boards of games. A board is 100 wide and 100 high.

export interface Spot {
  x: number
  y: number
}

const round = (value: number) => Math.round(value * 100) / 100

/** A place around the middle: turns are counted with the clock from the top. */
export const spotAt = (turn: number, radius: number): Spot => ({
  x: round(50 + radius * Math.sin(turn * 2 * Math.PI)),
  y: round(50 - radius * Math.cos(turn * 2 * Math.PI)),
})

/** So many discs around the middle that don't touch: where they lie, and how wide they are. */
export function ringOf(count: number, most = 28): { spots: Spot[]; size: number } {
  const gap = 1.5
  const fitting = (size: number) =>
    count < 2 ? Infinity : Math.PI / Math.asin(Math.min(1, (size + gap) / (100 - size)))
  let size = most
  while (size > 10 && fitting(size) < count) size -= 0.5
  const radius = (100 - size) / 2
  return {
    spots: Array.from({ length: count }, (_, at) => spotAt(at / count, radius)),
    size,
  }
}

/** The line from the middle over all discs, as a spiral that opens outwards. */
export function spiralPath(count: number, radius: number): string {
  // So many that a broad line looks round.
  const steps = 24 * Math.max(5, count)
  const points = Array.from({ length: steps + 1 }, (_, at) => {
    const part = at / steps
    const { x, y } = spotAt(part * 2 - 1, 12 + (radius - 12) * Math.min(1, part * 1.4))
    return `${x} ${y}`
  })
  return `M${points.join('L')}`
}

/** The outline of scores on as many axes; an axis without one counts as the lowest. */
export const scorePath = (scores: (number | undefined)[], most: number, radius: number): string =>
  `M${scores
    .map((score = 0, at) => spotAt(at / scores.length, radius * (0.1 + (0.9 * score) / most)))
    .map(({ x, y }) => `${x} ${y}`)
    .join('L')}Z`
