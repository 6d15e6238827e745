// A drawing is a list of strokes. Their points are thousandths of the pad's width, so that it looks the
// same on every phone.

export const brushes = [
  'pen',
  'rainbow',
  'rotational',
  'lotus',
  'scratch_rainbow',
  'cell',
  't',
  'x',
  'scratch',
] as const
export type Brush = (typeof brushes)[number]

export interface Stroke {
  brush: Brush
  colour: string
  width: number
  /** x and y in turn. */
  points: number[]
  /** Of the first one: how much higher than wide the sheet was. */
  sheet?: number
}

/** The part of a canvas that brushes need. */
export type Pen = Pick<
  CanvasRenderingContext2D,
  | 'beginPath'
  | 'moveTo'
  | 'lineTo'
  | 'quadraticCurveTo'
  | 'arc'
  | 'ellipse'
  | 'stroke'
  | 'fill'
  | 'save'
  | 'restore'
  | 'translate'
  | 'rotate'
  | 'strokeStyle'
  | 'fillStyle'
  | 'lineWidth'
  | 'lineCap'
  | 'globalAlpha'
  | 'globalCompositeOperation'
>

export const PAD = 1000
const TURNS = 6

interface Point {
  x: number
  y: number
}
const pointAt = ({ points }: Stroke, at: number): Point => {
  const place = Math.max(0, Math.min(points.length / 2 - 1, at)) * 2
  return { x: points[place]!, y: points[place + 1]! }
}
const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** A stroke's piece around one point: from the middle before it to the middle after it. */
function piece(pen: Pen, stroke: Stroke, at: number) {
  const [here, from, to] = [
    pointAt(stroke, at),
    between(pointAt(stroke, at - 1), pointAt(stroke, at)),
    between(pointAt(stroke, at), pointAt(stroke, at + 1)),
  ]
  pen.beginPath()
  pen.moveTo(from.x, from.y)
  pen.quadraticCurveTo(here.x, here.y, to.x, to.y)
  pen.stroke()
}

const hue = (at: number) => `hsl(${(at * 7) % 360} 85% 58%)`

/** Things that are set along the way, one every few points. */
const stamp =
  (every: number, draw: (pen: Pen, stroke: Stroke, here: Point, at: number) => void) =>
  (pen: Pen, stroke: Stroke, at: number) => {
    if (at % every === 0) draw(pen, stroke, pointAt(stroke, at), at)
  }

const sign = (lines: [number, number, number, number][]) =>
  stamp(5, (pen, { width }, { x, y }) => {
    const size = width * 1.5 + 8
    pen.lineWidth = Math.max(2, width / 3)
    for (const [fromX, fromY, toX, toY] of lines) {
      pen.beginPath()
      pen.moveTo(x + fromX * size, y + fromY * size)
      pen.lineTo(x + toX * size, y + toY * size)
      pen.stroke()
    }
  })

/** What each brush does at a point. It knows the points before it and the next, nothing later. */
const drawers: Record<Brush, (pen: Pen, stroke: Stroke, at: number) => void> = {
  pen: piece,
  rainbow(pen, stroke, at) {
    pen.strokeStyle = hue(at)
    piece(pen, stroke, at)
  },
  rotational: piece,
  lotus: stamp(4, (pen, { width }, { x, y }, at) => {
    const size = width + 10
    pen.globalAlpha = 0.5
    for (let petal = 0; petal < 6; petal++) {
      pen.save()
      pen.translate(x, y)
      pen.rotate((petal * Math.PI) / 3 + at / 10)
      pen.beginPath()
      pen.ellipse(size * 0.8, 0, size * 0.8, size * 0.3, 0, 0, Math.PI * 2)
      pen.fill()
      pen.restore()
    }
  }),
  scratch_rainbow(pen, stroke, at) {
    pen.strokeStyle = hue(at)
    pen.lineWidth = Math.max(1.5, stroke.width / 5)
    const { x, y } = pointAt(stroke, at)
    const next = pointAt(stroke, at + 1)
    for (let hair = -2; hair <= 2; hair++) {
      const aside = (hair * stroke.width) / 3
      pen.beginPath()
      pen.moveTo(x + aside, y - aside)
      pen.lineTo(next.x + aside, next.y - aside)
      pen.stroke()
    }
  },
  cell: stamp(4, (pen, { width }, { x, y }) => {
    pen.lineWidth = 2
    pen.beginPath()
    pen.arc(x, y, width + 8, 0, Math.PI * 2)
    pen.stroke()
    pen.globalAlpha = 0.25
    pen.fill()
    pen.globalAlpha = 1
    pen.beginPath()
    pen.arc(x + width / 4, y, (width + 8) / 4, 0, Math.PI * 2)
    pen.fill()
  }),
  t: sign([
    [-0.5, -0.5, 0.5, -0.5],
    [0, -0.5, 0, 0.5],
  ]),
  x: sign([
    [-0.5, -0.5, 0.5, 0.5],
    [0.5, -0.5, -0.5, 0.5],
  ]),
  scratch: piece,
}

/**
 * Draws a stroke's points from one on, up to `to`. A point that grows later looks the same as when all
 * are drawn at once, as long as `to` stays one behind while the finger moves. `middle` is where the turning
 * brush has its centre.
 */
export function drawStroke(
  pen: Pen,
  stroke: Stroke,
  middle: Point,
  from = 0,
  to = stroke.points.length / 2,
) {
  const copies = stroke.brush === 'rotational' ? TURNS : 1
  for (let copy = 0; copy < copies; copy++) {
    pen.save()
    if (copy) {
      pen.translate(middle.x, middle.y)
      pen.rotate((copy * 2 * Math.PI) / TURNS)
      pen.translate(-middle.x, -middle.y)
    }
    if (stroke.brush === 'scratch') pen.globalCompositeOperation = 'destination-out'
    for (let at = from; at < to; at++) {
      pen.globalAlpha = 1
      pen.lineCap = 'round'
      pen.lineWidth = stroke.width
      pen.strokeStyle = pen.fillStyle = stroke.colour
      drawers[stroke.brush](pen, stroke, at)
    }
    pen.restore()
  }
}

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** The area that a stroke may have touched. */
export function boxOf(stroke: Stroke, middle: Point): Box {
  const rim = stroke.width * 2 + 24
  if (stroke.brush === 'rotational') {
    let reach = 0
    for (let at = 0; at < stroke.points.length; at += 2)
      reach = Math.max(
        reach,
        Math.hypot(stroke.points[at]! - middle.x, stroke.points[at + 1]! - middle.y),
      )
    reach += rim
    return { x: middle.x - reach, y: middle.y - reach, width: reach * 2, height: reach * 2 }
  }
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
  for (let at = 0; at < stroke.points.length; at += 2) {
    const [x, y] = [stroke.points[at]!, stroke.points[at + 1]!]
    if (x < left) left = x
    if (x > right) right = x
    if (y < top) top = y
    if (y > bottom) bottom = y
  }
  return {
    x: left - rim,
    y: top - rim,
    width: right - left + rim * 2,
    height: bottom - top + rim * 2,
  }
}
