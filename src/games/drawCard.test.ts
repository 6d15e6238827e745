/*
 * Runs drawCard on a mocked library, with a picture check that fails only for 'gone' and no pause
 * between attempts.
 */
import { expect, it, vi } from 'vitest'
import type { Article } from '@/backend/operations'
import { getRandomCardPic } from '@/records/library'
import { drawCard } from './drawCard'

vi.mock('@/records/library', () => ({ getRandomCardPic: vi.fn() }))

const card = (pic: string) => ({ pic }) as Article
const options = { isShown: (url: string) => Promise.resolve(url !== 'gone'), pause: 0 }

it('draws again when a card has no picture or it is gone, three times at most', async () => {
  const draws = vi.mocked(getRandomCardPic)
  vi.spyOn(console, 'warn').mockReturnValue()
  // One call uses up three attempts: a rejected draw, a picture that can't be shown, then a good
  // one.
  draws.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce(card('gone'))
  draws.mockResolvedValueOnce(card('deng.svg'))
  expect(await drawCard(195927, options)).toEqual(card('deng.svg'))
  expect(draws).toHaveBeenCalledWith(195927, Math.random)
  // The reset clears the count as well, so the three calls below belong to this draw alone.
  draws.mockReset().mockResolvedValue(card(''))
  expect(await drawCard(undefined, options)).toBeUndefined()
  expect(draws).toHaveBeenCalledTimes(3)
})
