import { weeksOf, type Month } from '@/records/months'
import { shownDay } from '@/text/dates'
import type { Evening } from './evening'

export interface EveningDay {
  /** 2027-01-05 */
  date: string
  plays: readonly Evening[]
}

/** The days of a month with their plays, and how many places of the first week stay empty before them. */
export function eveningDays(month: Month, plays: readonly Evening[]) {
  const places = weeksOf(month).flat()
  const days = places.filter(Boolean).map((date): EveningDay => ({
    date,
    plays: plays.filter(({ dateAdd }) => shownDay(dateAdd) === date),
  }))
  return { days, before: places.findIndex(Boolean) }
}

/** Which part of such a pie lies there: x to the right of its middle, y above it. */
export const partAt = (x: number, y: number, count: number) =>
  Math.floor((Math.atan2(x, y) / (2 * Math.PI) + 1) * count) % count

/** A pie of equal parts, as a background. */
export function pieOf(colours: readonly string[]): string {
  const part = 100 / colours.length
  const stops = colours.map((colour, at) => `${colour} ${at * part}% ${(at + 1) * part}%`)
  return `conic-gradient(${stops.join()})`
}
