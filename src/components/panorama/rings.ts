// Rings around a centre, or the same rings as rows below it. All lengths are in px of the drawing.

export interface RingNode {
  readonly id?: string | number
  /**
   * Can be anything; `textOf` turns it into a string.
   */
  readonly text?: unknown
  readonly bg?: string
  readonly borderColor?: string
  readonly textColor?: string
}

export interface Ring {
  readonly id?: string | number
  readonly name?: string
  readonly nodes?: readonly RingNode[]
  readonly lineColor?: string
  readonly lineWidth?: number
  readonly lineOpacity?: number
}

export interface RingSizes {
  readonly nodeSize: number
  readonly baseRadius: number
  readonly ringGap: number
  readonly rowHeight: number
  readonly colWidth: number
  readonly centerSize: number
}

export const ringSizes: RingSizes = {
  nodeSize: 80,
  baseRadius: 160,
  ringGap: 150,
  rowHeight: 60,
  colWidth: 100,
  centerSize: 100,
}

export interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export interface DrawnNode extends Box {
  readonly text: string
  /**
   * `ringIndex` is the place in the list that was passed in, counting rings that aren't drawn, so
   * it can be used to look the ring up there.
   */
  readonly raw: RingNode & { readonly ringId?: string | number; readonly ringIndex: number }
}

interface Drawing {
  /** The side of the square that holds everything. */
  readonly stageSize: number
  readonly nodes: readonly DrawnNode[]
  readonly centre: Box
}

export interface RingDrawing extends Drawing {
  readonly circles: readonly { radius: number; color?: string; width: number; opacity: number }[]
  readonly titles: readonly { x: number; y: number; text: string; color?: string }[]
}

export interface RowDrawing extends Drawing {
  /** What the names need beside the rows. */
  readonly margin: number
  /**
   * One for each ring, in the same order, even for a ring without name or nodes.
   */
  readonly rows: readonly (Box & { readonly name: string })[]
}

const PADDING = 80
/** The size of the letters of a row's name, and how wide its lines are: the cells stay in view. */
export const nameLetters = 14
/**
 * Room for eight letters, 112 px; a longer name doesn't widen the margin any further.
 */
export const nameWidth = 8 * nameLetters
/**
 * Checked at run time in spite of the type: a list that is missing or no array counts as empty.
 */
const nodesOf = ({ nodes }: Ring) => (Array.isArray(nodes) ? (nodes as readonly RingNode[]) : [])
export const hasNodes = (rings: readonly Ring[]) => rings.some((ring) => nodesOf(ring).length > 0)
/**
 * Only null or undefined falls through to the id, so an empty text stays empty and 0 is shown as
 * "0".
 */
const textOf = ({ text, id }: RingNode) => String(text ?? id ?? '')

const nodeAt = (ring: Ring, ringIndex: number, node: RingNode, box: Box): DrawnNode => ({
  ...box,
  text: textOf(node),
  raw: { ...node, ringId: ring.id, ringIndex },
})

const square = (middleX: number, middleY: number, size: number): Box => ({
  x: middleX - size / 2,
  y: middleY - size / 2,
  width: size,
  height: size,
})

/**
 * Puts ring `at` on a circle of radius `baseRadius + at * ringGap` and spreads its nodes evenly
 * over it. Rings with neither name nor nodes are dropped from the drawing, but still take up their
 * radius and their number.
 */
export function layoutRing(rings: readonly Ring[], sizes: RingSizes = ringSizes): RingDrawing {
  const { baseRadius, ringGap, nodeSize, centerSize } = sizes
  const padding = Math.max(PADDING, nodeSize / 2) // big nodes aren't cut off
  // With the usual sizes, four rings give 2 * (160 + 3 * 150 + 80) = 1380. An empty list is
  // measured like a single ring, 480, as the count of gaps can't go below zero.
  const stageSize = 2 * (baseRadius + Math.max(0, rings.length - 1) * ringGap + padding)
  const middle = stageSize / 2
  const radiusOf = (at: number) => baseRadius + at * ringGap
  const point = (radius: number, angle: number) => ({
    x: middle + radius * Math.cos(angle),
    y: middle + radius * Math.sin(angle),
  })
  // The index is taken before filtering; the other way round, later rings would move inwards and
  // change their numbers.
  const drawn = rings
    .map((ring, at) => ({ ring, at, nodes: nodesOf(ring) }))
    .filter(({ ring, nodes }) => ring.name || nodes.length)
  return {
    stageSize,
    centre: square(middle, middle, centerSize),
    circles: drawn.map(({ ring, at }) => ({
      radius: radiusOf(at),
      color: ring.lineColor,
      width: ring.lineWidth || 1.5,
      opacity: ring.lineOpacity ?? 0.9,
    })),
    titles: drawn.map(({ ring, at }) => ({
      ...point(1.02 * radiusOf(at), 0.3 - Math.PI / 2),
      text: ring.name || `第${at + 1}圈`,
      color: ring.lineColor,
    })),
    nodes: drawn.flatMap(({ ring, at, nodes }) =>
      nodes.map((node, place) => {
        // A quarter turn is taken off because angle 0 points to the right. As y grows downwards,
        // larger angles run clockwise: of four nodes, the second lies on the right.
        const { x, y } = point(radiusOf(at), (2 * Math.PI * place) / nodes.length - Math.PI / 2)
        return nodeAt(ring, at, node, square(x, y, nodeSize))
      }),
    ),
  }
}

/**
 * Stacks the centre box and one row per ring, each a header followed by its cells, and puts the
 * whole block in the middle of a square. The side of the square is the largest of a rough
 * estimate, the real width and the real height.
 */
export function layoutPanorama(rings: readonly Ring[], sizes: RingSizes = ringSizes): RowDrawing {
  const { rowHeight, colWidth, nodeSize, ringGap, centerSize } = sizes
  // The leading 0 keeps the result from being -Infinity when there are no rings.
  const most = Math.max(0, ...rings.map((ring) => nodesOf(ring).length))
  const across = 150 + most * (colWidth + 20) + 200
  const down = 200 + rings.length * (rowHeight + 20) + 200
  // Rows take their height from `nodeSize`; `rowHeight` only enters the estimate and the
  // proportions of a cell.
  const height = 0.7 * nodeSize
  const header = (height * 15) / 8
  // A cell keeps the proportion of `colWidth` to `rowHeight`: 56 * 100 / 60 = 93.33. The fallbacks
  // stand in for 0, which would leave no width or divide by zero.
  const cell = (height * (colWidth || 100)) / (rowHeight || 60)
  const gap = ringGap > 0 ? ringGap / 3 : 20
  const space = 40 + centerSize + 40
  // There is one gap fewer than there are rows: two rows of 56 with a gap of 50 take 162. No rows
  // must give 0 rather than a negative gap.
  const block = rings.length ? rings.length * (height + gap) - gap : 0
  const names = rings.map(({ name }, at) => name || `层级${at + 1}`)
  const longest = Math.max(0, ...names.map(({ length }) => length))
  const margin = 20 + Math.min(nameWidth, nameLetters * longest)
  // Big cells and long names aren't cut off either.
  const stageSize = Math.max(
    Math.max(across, down) + 2 * PADDING,
    header + most * cell + 2 * margin,
    space + block + 40,
  )
  const middle = stageSize / 2
  const top = middle - (space + block) / 2
  // Centred by the longest row; shorter rows begin at the same x and end earlier.
  const left = middle - (header + most * cell) / 2
  const rowTop = (at: number) => top + space + at * (height + gap)
  return {
    stageSize,
    centre: { x: middle - centerSize / 2, y: top, width: centerSize, height: centerSize },
    margin,
    rows: names.map((name, at) => ({
      name,
      x: left,
      y: rowTop(at),
      width: header,
      height,
    })),
    nodes: rings.flatMap((ring, at) =>
      nodesOf(ring).map((node, place) => {
        // Cells follow the header without a gap, so `place` alone decides how far right one lies.
        const x = left + header + place * cell
        return nodeAt(ring, at, node, { x, y: rowTop(at), width: cell, height })
      }),
    ),
  }
}
