/*
 * Checks how a game finds its deck, with the catalogue of games mocked.
 */
import { expect, it, vi } from 'vitest'
import type { Deck } from '@/games/cards'
import { chooseDeck } from './cardGame'

vi.mock('@/records/gameCatalogue', () => ({
  loadGames: async () => [
    { en: 'kaixin-benwei', cateIds: [{ name: '看见', cateid: 1, gameName: 'kaixin-see' }] },
  ],
}))

const decks = ['kaixin', 'kaixin-see', 'kaixin-hy-2'].map((title): Deck => ({ title, data: [] }))

// No case leaves more than one candidate, so chance has no say: `kaixin-hunyin` shortens to
// `kaixin-hy`, which is part of `kaixin-hy-2`.
it.each([
  ['its own', 'kaixin', 'kaixin'],
  ['that of one of its parts', 'kaixin-benwei', 'kaixin-see'],
  ['one that goes by its short name', 'kaixin-hunyin', 'kaixin-hy-2'],
  ['the usual one', 'kaixin-gone', 'kaixin'],
])('a game is played with %s', async (_, game, deck) => {
  expect((await chooseDeck(game, decks))?.title).toBe(deck)
})
