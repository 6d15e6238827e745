import { env } from './settings.ts'

/** What the AI makes for people. */
export type JobKind = 'picture' | 'video' | 'song' | 'join' | 'voice' | 'avatar' | 'film' | 'speech'

/** The text with the price list of what the AI makes, and the line of each kind in it. */
export const creationPrices = 37
export const priceLines: Partial<Record<JobKind, number>> = {
  avatar: 0,
  voice: 1,
  film: 2,
  picture: 8,
  video: 9,
  song: 10,
  join: 11,
}

/** Articles that explain making with AI, and the consent that a digital self needs. */
export const makingArticles = { guide: 3900171, digitalGuide: 3900172, agreement: 3900173 }

/** A page of the makers' own site; the app's newest edition while none is set. */
export const makersPage = env.VITE_MAKERS_PAGE ?? ''
