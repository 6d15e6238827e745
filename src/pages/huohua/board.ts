import { draw } from '@/text/draw'

/** The sides of the board, in the order in which they are filled. */
export const sides = ['top', 'bottom', 'right', 'left'] as const
export type Side = (typeof sides)[number]

/** A dimension: one prompt for each ring. */
export type Prompts = readonly string[]

export interface Board {
  /** Dimensions that weren't drawn yet. */
  pool: readonly Prompts[]
  sides: Record<Side, Prompts>
}

type Random = () => number

/** Lays out a new board; undefined when there aren't enough dimensions for it. */
export function newBoard(dimensions: readonly Prompts[], random?: Random): Board | undefined {
  if (dimensions.length < sides.length) return undefined
  const [top, bottom, right, left] = draw(dimensions, sides.length, random)
  const drawn = { top: top!, bottom: bottom!, right: right!, left: left! }
  const used = new Set(Object.values(drawn))
  return { pool: dimensions.filter((one) => !used.has(one)), sides: drawn }
}

/** A board with these sides in place of its own, which go back among the others. */
export function withSides({ pool, sides: drawn }: Board, shown: Board['sides']): Board {
  const used = new Set(Object.values(shown).map(String))
  const all = [...pool, ...Object.values(drawn)]
  return { pool: all.filter((one) => !used.has(String(one))), sides: shown }
}

/** Puts other prompts on a side. */
export const replaceSide = (board: Board, side: Side, prompts: Prompts): Board => ({
  ...board,
  sides: { ...board.sides, [side]: prompts },
})

/** Draws another dimension for a side; what was drawn never comes back, and an empty pool changes nothing. */
export function redraw(board: Board, side: Side, random?: Random): Board {
  const [next] = draw(board.pool, 1, random)
  if (!next) return board
  const pool = board.pool.filter((one) => one !== next)
  return replaceSide({ ...board, pool }, side, next)
}
