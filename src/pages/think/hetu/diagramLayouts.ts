import type { DiagramType } from '@/documents/hetuContent'

// Where everything lies in a diagram, in units of its own; the screen draws it as wide as there is room.

/** A frame with the words of one place. */
export interface Place {
  x: number
  y: number
  width: number
  height: number
  /** The radius of its corners; half its width makes a circle. */
  round: number
  fill?: string
  stroke?: string
  line?: number
  colour?: string
  /** The part of its width that words may take. */
  room?: number
}

export interface Layout {
  width: number
  height: number
  ground?: string
  /** The size of its words. */
  font: number
  /** Outlines behind the places: a path, its fill and its line. */
  shapes: readonly { d: string; fill?: string; stroke?: string; line?: number }[]
  places: readonly Place[]
  /** Printed words, such as the numbers of palaces. */
  marks?: readonly { x: number; y: number; text: string }[]
  /** A block in the middle that can be tapped. */
  centre?: Place
}

const box = (x: number, y: number, width: number, height: number, look: Partial<Place>): Place => ({
  x,
  y,
  width,
  height,
  round: 5,
  ...look,
})
const circle = (x: number, y: number, size: number, look: Partial<Place>) =>
  box(x, y, size, size, { round: size / 2, room: 0.78, ...look })

// ---- an hourglass of two triangles ----

const half = 250
const white = { fill: '#fff', stroke: '#000', line: 2 }
const gold = { fill: '#f9ca24', stroke: '#f1c40f', line: 1 }
const jinzita: Layout = {
  width: 360,
  height: 510,
  font: 15,
  shapes: [
    { d: `M0 0H360L180 ${half}Z`, fill: '#f9e79f' },
    { d: `M180 ${half}L360 500H0Z`, fill: '#f2f2f2' },
  ],
  places: [
    ...[
      [75, 15],
      [205, 15],
      [140, 100],
    ].map(([x, y]) => circle(x!, y!, 80, white)),
    ...[
      [138, 60],
      [90, 125],
      [185, 125],
      [40, 190],
      [135, 190],
      [230, 190],
    ].map(([x, y]) => box(x!, half + y!, 80, 50, gold)),
  ],
}

// ---- four places around a cross on two axes ----

const sixiang: Layout = {
  width: 380,
  height: 350,
  font: 15,
  shapes: [
    { d: 'M6 350V4M1 10L6 2L11 10M4 348H346M340 343L348 348L340 353', stroke: '#8e44ad', line: 2 },
    { d: 'M30 168H260M186 0V230', stroke: '#e6e60e', line: 1 },
  ],
  places: [
    circle(135, 0, 100, { fill: '#fbe3d6', stroke: 'red', line: 2, colour: 'red' }),
    box(25, 125, 100, 80, { round: 15, fill: '#f2f2f2', stroke: '#fec30f', line: 2 }),
    box(275, 125, 100, 80, { round: 15, fill: '#47d45a', colour: '#fff' }),
    circle(135, 230, 100, { fill: '#fff', stroke: '#000', line: 2 }),
  ],
}

// ---- four bars and four circles around a centre ----

const sides = [
  { colour: '#c46c2d', bar: [0.25, 0.02, 0.5, 0.08], round: [0.41, 0.15] },
  { colour: '#49624f', bar: [0.02, 0.25, 0.08, 0.5], round: [0.15, 0.41] },
  { colour: '#000', bar: [0.25, 0.9, 0.5, 0.08], round: [0.41, 0.67] },
  { colour: '#e5ae37', bar: [0.9, 0.25, 0.08, 0.5], round: [0.67, 0.41] },
] as const

/** `edge` is the side of its square. */
export function hetuLayout(edge: number): Layout {
  const at = (part: number) => part * edge
  const bars = sides.map(({ colour, bar: [x, y, width, height] }, side) => {
    const isLight = side === 3
    const look = isLight
      ? { fill: '#fff', stroke: colour, line: 3, colour: '#333' }
      : { fill: colour, colour: '#fff' }
    return box(at(x), at(y), at(width), at(height), look)
  })
  const circles = sides.map(({ colour, round: [x, y] }) =>
    circle(at(x), at(y), at(0.18), { stroke: colour, line: 2, colour: '#333' }),
  )
  const centre = { fill: '#f7f3ce', stroke: '#ddae3c', line: 2, colour: '#333' }
  const [from, side] = [at(0.395), at(0.21)]
  return {
    width: edge,
    height: edge,
    ground: '#ebece7',
    font: edge * 0.04,
    shapes: [{ d: `M${from} ${from}h${side}v${side}h${-side}Z`, fill: '#ddae3c' }],
    places: [...bars, ...circles, circle(at(0.41), at(0.41), at(0.18), centre)],
  }
}

// ---- seven stars: a bowl and a handle ----

const stars = [
  [100, 10, { stroke: '#2979ff', line: 3, colour: '#2979ff' }],
  [215, 20, { stroke: '#ab47bc', line: 3, colour: '#ab47bc' }],
  [232, 156, { stroke: '#00e5ff', line: 3, colour: '#00abbe' }],
  [136, 193, { stroke: '#00c853', line: 3, colour: '#009f3f' }],
  [115, 299, { fill: '#ffeb3b' }],
  [88, 397, { fill: '#ffc107' }],
  [116, 508, { fill: '#f44336', colour: '#fff' }],
] as const

const beidou: Layout = {
  width: 400,
  height: 600,
  font: 16,
  // The line from star to star, as people find them in the sky.
  shapes: [
    { d: `M${stars.map(([x, y]) => `${x + 40} ${y + 40}`).join('L')}`, stroke: '#dcdfe6', line: 2 },
  ],
  places: stars.map(([x, y, look], at) =>
    at < 4 ? circle(x, y, 80, { fill: '#fff', ...look }) : box(x, y, 80, 80, look),
  ),
}

// ---- twelve palaces on the edge of a board ----

/** The edge of the board in reading order, as row and column; the numbers run clockwise from below. */
const palaces = '00 01 02 03 10 13 20 23 30 31 32 33'.split(' ')
const numbers = [6, 7, 8, 9, 5, 10, 4, 11, 3, 2, 1, 12]
const GAP = 10

/** `edge` is the side of the board. */
export function ziweiLayout(edge: number): Layout {
  const size = (edge - 5 * GAP) / 4
  const at = (index: string) => Math.floor(GAP + Number(index) * (size + GAP))
  const look = { round: 15, stroke: '#ffc72c', line: 3, colour: '#fff', room: 0.72 }
  const places = palaces.map(([row, column]) => box(at(column!), at(row!), size, size, look))
  const rings = places.map(({ x, y }) => {
    const ring = size * 0.45
    return `M${x + size * 0.03 + ring * 2} ${y + size * 0.03 + ring}a${ring} ${ring} 0 1 0 0 .01Z`
  })
  const from = size + 2 * GAP
  return {
    width: edge,
    height: edge,
    ground: '#0b2e59',
    font: edge * 0.04,
    shapes: [{ d: rings.join(''), stroke: '#ffc72c', line: 1 }],
    places,
    marks: places.map(({ x, y }, index) => ({
      x: x + size - 6,
      y: y + size - 8,
      text: String(numbers[index]),
    })),
    centre: box(from, from, 2 * size + GAP, 2 * size + GAP, look),
  }
}

const EDGE = 500

export const layouts: Readonly<Record<DiagramType, Layout>> = {
  jinzita,
  sixiang,
  hetu: hetuLayout(EDGE),
  beidou,
  ziwei: ziweiLayout(EDGE),
}

/** The part of a place's width that its words take. */
export const roomOf = ({ room = 0.9 }: Place) => room

/** The greatest size at which a text fits into its place, down to about half. */
export function fitText(text: string, place: Place, font: number): number {
  const { width, height } = place
  const lines = text.split('\n')
  const fits = (size: number) => {
    // A line that is filled to its edge breaks a sign earlier on some screens.
    const perLine = Math.max(1, Math.floor((width * roomOf(place) * 0.97) / size))
    const count = lines.reduce(
      (sum, line) => sum + Math.max(1, Math.ceil(line.length / perLine)),
      0,
    )
    return count * size * 1.2 <= height * 0.9
  }
  return [1, 0.9, 0.8, 0.7, 0.6].map((part) => part * font).find(fits) ?? font * 0.55
}
