import type { Spot } from './boards'
import { ringOf, spotAt } from './boards'

/** A game on the map of all games. */
export interface MapGame {
  name: string
  /** The key of a game, or the path of a page. */
  en: string
  show?: boolean
  color?: string
}

export interface PlacedGame extends MapGame, Spot {
  /** Its width, in percent of the map. */
  size: number
}

/** The first game in the middle, the next around it, all others around those. */
export function placeGames(games: readonly MapGame[], inner = 6): PlacedGame[] {
  const [first, ...others] = games.filter(({ show }) => show !== false)
  if (!first) return []
  const near = others.slice(0, inner)
  const far = others.slice(inner)
  const outer = ringOf(far.length, 17)
  const room = 50 - outer.size - 1
  const nearSize = Math.min(17, room * 0.62)
  return [
    { ...first, x: 50, y: 50, size: Math.min(22, (room - nearSize - 1) * 2) },
    ...near.map((game, at) => ({
      ...game,
      ...spotAt((at + 0.5) / near.length, room - nearSize / 2),
      size: nearSize,
    })),
    ...far.map((game, at) => ({ ...game, ...outer.spots[at]!, size: outer.size })),
  ]
}

/** The game of a name that somebody wrote, whatever blanks stand in it. */
export const gameNamed = <T extends MapGame>(games: readonly T[], name: string): T | undefined =>
  games.find((game) => game.name.replace(/\s/g, '') === name.replace(/\s/g, ''))
