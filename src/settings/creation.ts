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
