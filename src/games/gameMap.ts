/** A game on the map of all games. */
export interface MapGame {
  name: string
  /** The key of a game, or the path of a page. */
  en: string
  /** False leaves its place empty. */
  show?: boolean
  color?: string
  /** Of the first game, which lies in the middle: its letters, into how many parts the map is divided by its
   * place, and the rings around it. */
  fontSize?: number
  x?: number
  y?: number
  circleSet?: GameRing[]
}

/** Games from one place in the list to another, on a circle around the middle; lengths are in px. */
interface GameRing {
  start: number
  end: number
  fontSize: number
  symbolSize: number
  radius: number
  /** How much the lines between its games bend. */
  curveness?: number
  /** Turns it, in sixths of a circle. */
  offset?: number
}

export interface PlacedGame {
  game: MapGame
  x: number
  y: number
  size: number
  fontSize: number
}

const MIDDLE = 90
const SMALLEST_LETTERS = 11

/** Where the games lie on a map of that side, and the lines from each to the next. Wide rings shrink. */
export function placeGames(games: readonly MapGame[], side: number) {
  const [first, ...others] = games
  if (!first) return { placed: [], links: [] }
  const { x = 2, y = 2, fontSize = 14, circleSet = [] } = first
  const reach = Math.max(MIDDLE, ...circleSet.map((ring) => ring.radius * 2 + ring.symbolSize))
  const scale = Math.min(1, side / reach)
  const place = (game: MapGame, at: { x: number; y: number }, size: number, letters: number) => ({
    game,
    ...at,
    size: size * scale,
    fontSize: Math.max(SMALLEST_LETTERS, letters * scale),
  })
  const links: string[] = []
  const around = circleSet.flatMap((ring) => {
    const { start, end, radius, offset = 0, curveness = 0 } = ring
    const count = end - start + 1
    const placed = others.slice(start - 1, end).map((game, at): PlacedGame => {
      const angle = (2 * Math.PI * (start + at)) / count - (Math.PI * offset) / 3
      const spot = {
        x: side / 2 + radius * scale * Math.cos(angle),
        y: side / 2 + radius * scale * Math.sin(angle),
      }
      return place(game, spot, ring.symbolSize, ring.fontSize)
    })
    for (const [at, from] of placed.entries()) {
      const to = placed[(at + 1) % placed.length]!
      if (from.game.show === false || to.game.show === false) continue
      const bend = {
        x: (from.x + to.x) / 2 - (from.y - to.y) * curveness,
        y: (from.y + to.y) / 2 - (to.x - from.x) * curveness,
      }
      links.push(`M${from.x} ${from.y}Q${bend.x} ${bend.y} ${to.x} ${to.y}`)
    }
    return placed
  })
  const middle = place(first, { x: side / x, y: side / y }, MIDDLE, fontSize + 2)
  return { placed: [middle, ...around].filter(({ game }) => game.show !== false), links }
}

/** The game of a name that somebody wrote, whatever blanks stand in it. */
export const gameNamed = <T extends MapGame>(games: readonly T[], name: string): T | undefined =>
  games.find((game) => game.name.replace(/\s/g, '') === name.replace(/\s/g, ''))
