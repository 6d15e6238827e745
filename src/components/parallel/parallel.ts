// Two circles with the same numbers around them, and what each number says on the inner and the outer
// line. All lengths are in px of the drawing.

export interface Label {
  readonly text: string
  readonly color: string
}

export interface Point {
  readonly id: string | number
  readonly color: string
  readonly inner: string | readonly Label[]
  readonly outer: string | readonly Label[]
}

export interface Radii {
  readonly innerRadius: number
  readonly outerRadius: number
  readonly gap: number
}

export const SMALLEST: Radii = { innerRadius: 80, outerRadius: 160, gap: 4 }
/** Dots on the inner circle touch each other from so many on. */
const CROWDED = 34

type Side = 'inner' | 'outer'
interface XY {
  x: number
  y: number
}

export interface Dot {
  readonly key: string
  readonly side: Side
  readonly id: string | number
  readonly x: number
  readonly y: number
  readonly size: number
  readonly font: number
  /** From the dot to its words. */
  readonly line: readonly [XY, XY, XY]
  readonly labels: readonly Label[]
  readonly isRight: boolean
  /** How wide its words may be; 0 leaves them out. */
  readonly room: number
}

export const calculateDotSize = (radius: number) => {
  const size = Math.min(18, Math.max(12, 12 + 0.04 * radius))
  return { size, font: 0.55 * size }
}

const labelsOf = (content: Point['inner'], color: string): readonly Label[] =>
  typeof content === 'string' ? (content ? [{ text: content, color }] : []) : (content ?? [])

/** How many lines a text is expected to take. */
const linesIn = (text: string, width: number) => Math.max(1, Math.ceil((11 * text.length) / width))

/** A disc that still shows its edge on a phone. */
const WIDEST_FOR_WORDS = 150

/** The circles that these numbers need, and the words beside the inner ones. */
export function radiiFor(points: readonly Point[]): Radii {
  const count = points.length
  const labels = points.flatMap(({ inner }) => labelsOf(inner, ''))
  const lines = labels.reduce((sum, { text }) => sum + linesIn(text, 50), 0)
  const innerRadius = Math.max(
    SMALLEST.innerRadius,
    count < CROWDED ? 0 : Math.ceil((count * 19) / (2 * Math.PI)),
    labels.length > count ? labels.length * 5 : 0,
    lines > count ? Math.min(WIDEST_FOR_WORDS, lines * 4) : 0,
  )
  const between = lines > count ? 110 : SMALLEST.outerRadius - SMALLEST.innerRadius
  return { ...SMALLEST, innerRadius, outerRadius: innerRadius + between }
}

const MOST_ROOM = 100

function place(
  side: Side,
  radius: number,
  degrees: number,
  size: number,
  { innerRadius, outerRadius }: Radii,
) {
  const angle = ((degrees % 360) + 360) % 360
  const isRight = angle > 270 || angle <= 90
  const isInner = side === 'inner'
  const scale = Math.max(0.5, radius / 150)
  const radial = Math.max(4, scale * (isInner ? 8 : 15))
  const across = Math.max(4, scale * (isInner ? 6 : 10))
  const offset = isInner ? 5 : 0
  const space = outerRadius - innerRadius - (size / 2 + radial + across + offset + 15)
  return {
    isRight,
    from: radius + size / 2,
    bend: radius + size / 2 + radial + offset,
    across: isRight ? across : -across,
    room: isInner ? (space < 10 ? 0 : space) : MOST_ROOM,
  }
}

/** The height that words are expected to take. */
function heightOf({ labels, room }: Dot, gap: number): number {
  const usable = room - 10
  const lines = labels.map(({ text }) => (room && usable > 0 ? linesIn(text, usable) : 1))
  return 16 * lines.reduce((sum, one) => sum + one, 0) + (labels.length - 1) * gap
}

/** Words on one side of a circle that would overlap are pushed down. */
function resolveCollisions(dots: readonly Dot[], gap: number): Map<string, Dot> {
  const moved = new Map<string, Dot>()
  let bottom = -Infinity
  for (const dot of dots.toSorted((one, other) => one.line[2].y - other.line[2].y)) {
    const height = heightOf(dot, gap)
    const [start, bend, end] = dot.line
    const down = Math.max(0, bottom + gap - (end.y - height / 2))
    const lower = ({ x, y }: XY) => ({ x, y: y + down })
    moved.set(dot.key, down ? { ...dot, line: [start, lower(bend), lower(end)] } : dot)
    bottom = end.y + down + height / 2
  }
  return moved
}

export const exportSize = ({ outerRadius }: Radii) => 2 * outerRadius + 300

export function layoutParallel(points: readonly Point[], radii: Radii = SMALLEST): Dot[] {
  const middle = exportSize(radii) / 2
  const sides = [
    ['inner', radii.innerRadius],
    ['outer', radii.outerRadius],
  ] as const
  return sides.flatMap(([side, radius]) => {
    const { size, font } = calculateDotSize(radius)
    const dots = points.flatMap((point, at): Dot[] => {
      const labels = labelsOf(point[side], point.color)
      if (!labels.length) return []
      const degrees = (360 / points.length) * at - 90
      const { isRight, from, bend, across, room } = place(side, radius, degrees, size, radii)
      const angle = (degrees * Math.PI) / 180
      const on = (distance: number): XY => ({
        x: middle + distance * Math.cos(angle),
        y: middle + distance * Math.sin(angle),
      })
      const corner = on(bend)
      const line = [on(from), corner, { x: corner.x + across, y: corner.y }] as const
      const { id } = point
      return [
        { key: `${side}-${id}`, side, id, ...on(radius), size, font, line, labels, isRight, room },
      ]
    })
    const [right, left] = [true, false].map((isRight) =>
      resolveCollisions(
        dots.filter((dot) => dot.isRight === isRight),
        radii.gap,
      ),
    )
    return dots.map((dot) => (dot.isRight ? right! : left!).get(dot.key)!)
  })
}
