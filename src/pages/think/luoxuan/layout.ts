/** A ring is drawn in a square of this side. */
export const SIDE = 300
const CENTRE = { x: 150, y: 154 }
const OUTER = 146
const INNER = 44
const BOX = { height: 50, line: 1.25 }
const SIZES = [18, 16, 14, 13, 12]
/** The outer corners of a box lie beyond the ring: a full line stays away from them. */
const CORNERS = 12

/** Where the petals' names stand, by their number: width, then top and left of each. */
const places: Readonly<
  Record<number, { width: number; boxes: readonly (readonly [number, number])[] }>
> = {
  1: { width: 80, boxes: [[40, 110]] },
  2: {
    width: 80,
    boxes: [
      [40, 120],
      [215, 115],
    ],
  },
  3: {
    width: 80,
    boxes: [
      [40, 130],
      [180, 190],
      [140, 20],
    ],
  },
  4: {
    width: 80,
    boxes: [
      [50, 60],
      [70, 190],
      [190, 180],
      [160, 30],
    ],
  },
  5: {
    width: 80,
    boxes: [
      [35, 75],
      [70, 180],
      [170, 200],
      [220, 90],
      [120, 20],
    ],
  },
  6: {
    width: 80,
    boxes: [
      [25, 75],
      [50, 180],
      [150, 210],
      [220, 140],
      [195, 40],
      [100, 20],
    ],
  },
  7: {
    width: 70,
    boxes: [
      [20, 90],
      [40, 185],
      [130, 220],
      [200, 185],
      [225, 100],
      [170, 25],
      [85, 25],
    ],
  },
  8: {
    width: 65,
    boxes: [
      [15, 94],
      [35, 179],
      [105, 225],
      [175, 210],
      [230, 145],
      [200, 68],
      [140, 15],
      [70, 30],
    ],
  },
  9: {
    width: 65,
    boxes: [
      [15, 103],
      [26, 175],
      [93, 225],
      [163, 218],
      [220, 178],
      [235, 100],
      [190, 40],
      [120, 15],
      [58, 38],
    ],
  },
}

export interface PetalPlace {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
  /** Of the name, in px: as big as it fits. */
  readonly fontSize: number
  /** The part of the ring that belongs to the petal, as a path. */
  readonly shape: string
}

/** Wide signs take a whole square, letters and digits about half of one. */
const breadth = (text: string) =>
  [...text].reduce((sum, sign) => sum + (sign.charCodeAt(0) < 256 ? 0.6 : 1), 0)

function fontSizeOf(title: string, width: number): number {
  const fits = (size: number) => {
    const lines = Math.floor(BOX.height / (size * BOX.line))
    return Math.ceil(breadth(title) / Math.floor(width / size)) <= lines
  }
  return SIZES.find(fits) ?? SIZES.at(-1)!
}

const around = (angle: number, radius: number) =>
  `${(CENTRE.x + Math.cos(angle) * radius).toFixed(1)} ${(CENTRE.y + Math.sin(angle) * radius).toFixed(1)}`

function sector(from: number, to: number): string {
  const large = to - from > Math.PI ? 1 : 0
  const outer = `M${around(from, OUTER)}A${OUTER} ${OUTER} 0 ${large} 1 ${around(to, OUTER)}`
  return `${outer}L${around(to, INNER)}A${INNER} ${INNER} 0 ${large} 0 ${around(from, INNER)}Z`
}

/** How the petals of a ring lie around its centre, clockwise from the top. */
export function petalPlaces(titles: readonly string[]): PetalPlace[] {
  const { width, boxes } = places[titles.length] ?? places[1]!
  const middles = boxes.map(([top, left]) =>
    Math.atan2(top + BOX.height / 2 - CENTRE.y, left + width / 2 - CENTRE.x),
  )
  const turn = 2 * Math.PI
  /** Halfway from one petal to the next. */
  const edge = (at: number) => {
    const [from, to] = [middles[at]!, middles[(at + 1) % middles.length]!]
    return from + ((to - from + turn) % turn) / 2
  }
  return titles.slice(0, boxes.length).map((title, at) => {
    const [top, left] = boxes[at]!
    const before = edge((at + boxes.length - 1) % boxes.length)
    const after = edge(at)
    // A full circle has no beginning and no end: it keeps a hair's breadth open.
    const span = boxes.length === 1 ? turn - 0.001 : (after - before + turn) % turn
    const shape = sector(before, before + span)
    return {
      left,
      top,
      width,
      height: BOX.height,
      fontSize: fontSizeOf(title, width - CORNERS),
      shape,
    }
  })
}
