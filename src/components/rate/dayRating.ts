import { parseStored } from '@/text/storedText'

/** How the user rated one thought: 生存度, 进化度 and 满意度, each 0 to 5. */
export interface Rating {
  id: number
  rate: number[]
}

export const readRatings = (content: string | undefined): Rating[] => {
  const list = parseStored<Rating[]>(content)
  return Array.isArray(list) ? list : []
}

/** The day's ratings with this one, in place of an earlier one of the same thought. */
export const withRating = (list: Rating[], rating: Rating): Rating[] => [
  ...list.filter(({ id }) => Number(id) !== rating.id),
  rating,
]

/** The day's averages, rounded up. */
export const averages = (list: Rating[]): number[] =>
  [0, 1, 2].map((place) =>
    Math.ceil(list.reduce((sum, { rate }) => sum + (rate[place] ?? 0), 0) / list.length),
  )
