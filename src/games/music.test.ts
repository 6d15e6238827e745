/*
 * Composes each piece and checks its samples.
 */
import { expect, test } from 'vitest'
import { colourPieces, compose, pieces } from './music'

test.each([
  ...Object.entries(pieces),
  ...colourPieces.map((piece, at) => [`${at}`, piece] as const),
])('%s can be heard, never cracks, and repeats without a click', (_, piece) => {
  const sound = compose(piece)
  const loudest = sound.reduce((most, value) => Math.max(most, Math.abs(value)), 0)
  expect(loudest).toBeGreaterThan(0.1)
  expect(loudest).toBeLessThan(1)
  // In a loop the first sample follows the last, so a large jump between them would click.
  expect(Math.abs(sound.at(-1)! - sound[0]!)).toBeLessThan(0.1)
})
