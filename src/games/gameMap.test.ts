import { expect, test } from 'vitest'
import { placeGames } from './gameMap'

test.each([1, 7, 8, 20, 24])('%i games lie on the map without touching', (count) => {
  const games = placeGames(Array.from({ length: count }, (_, at) => ({ name: `${at}`, en: '' })))
  expect(games).toHaveLength(count)
  for (const [at, one] of games.entries()) {
    // A finger finds each of them on a phone of 360 px.
    expect(one.size * 3.4).toBeGreaterThan(40)
    for (const other of games.slice(at + 1)) {
      const distance = Math.hypot(one.x - other.x, one.y - other.y)
      expect(distance).toBeGreaterThan((one.size + other.size) / 2 - 0.01)
    }
  }
})
