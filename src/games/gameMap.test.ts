/*
 * Checks where the games of a map are placed and which of them are linked. The first test uses a
 * small ring with round numbers, the second the real list of games on a narrow screen.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { placeGames, type MapGame } from './gameMap'

const ring = { start: 1, end: 6, radius: 100, symbolSize: 50, fontSize: 12 }
/**
 * The first entry carries the ring and the other six stand on it; 0 hides none.
 */
const six = (hidden = 0): MapGame[] =>
  Array.from({ length: 7 }, (_, at) => ({
    name: `${at}`,
    en: '',
    show: !hidden || at !== hidden,
    ...(!at && { circleSet: [ring] }),
  }))

test('a ring begins at the right, and a hidden game keeps its place and parts its neighbours', () => {
  const whole = placeGames(six(), 400)
  // In a width of 400 the middle is at 200, and the radius of 100 leads to x 300.
  expect(whole.placed.at(-1)).toMatchObject({ x: 300, size: 50 })
  expect(whole.placed.at(-1)!.y).toBeCloseTo(200)
  expect(whole.links).toHaveLength(6)
  const parted = placeGames(six(2), 400)
  expect(parted.placed).toEqual(
    whole.placed
      .filter(({ game }) => game.name !== '2')
      .map((one) => ({ ...one, game: expect.anything() })),
  )
  // A closed ring of six has six links, and the hidden game takes the two on its sides with it.
  expect(parted.links).toHaveLength(4)
})

test('on a phone of 360 px all games can be told apart and hit', () => {
  const page = new URL('../../server/content/pages/74-card-games.json', import.meta.url)
  const { placed } = placeGames(JSON.parse(readFileSync(page, 'utf8')) as MapGame[], 344)
  expect(placed.length).toBeGreaterThan(20)
  for (const [at, one] of placed.entries()) {
    expect(one.size).toBeGreaterThan(40)
    expect(Math.min(one.x, one.y) - one.size / 2).toBeGreaterThan(-1)
    // Two circles are apart when their centres are further from each other than both radii
    // together; half a pixel of overlap is tolerated.
    for (const other of placed.slice(at + 1))
      expect(Math.hypot(one.x - other.x, one.y - other.y)).toBeGreaterThan(
        (one.size + other.size) / 2 - 0.5,
      )
  }
})
