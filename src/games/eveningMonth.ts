import type { Month } from '@/records/months'
import type { Evening } from './evening'

export interface EveningDay {
  /** 2027-01-05 */
  date: string
  day: number
  plays: readonly Evening[]
}

/** The days of a month with their plays, and how many places of the first week stay empty before them. */
export function eveningDays({ year, month }: Month, plays: readonly Evening[]) {
  const first = new Date(year, month - 1, 1)
  const count = new Date(year, month, 0).getDate()
  const two = (value: number) => String(value).padStart(2, '0')
  const days = Array.from({ length: count }, (_, at): EveningDay => {
    const date = `${year}-${two(month)}-${two(at + 1)}`
    return { date, day: at + 1, plays: plays.filter(({ dateAdd }) => dateAdd.startsWith(date)) }
  })
  return { days, before: (first.getDay() + 6) % 7 }
}

/** A pie of equal parts, as a background. */
export function pieOf(colours: readonly string[]): string {
  const part = 100 / colours.length
  const stops = colours.map((colour, at) => `${colour} ${at * part}% ${(at + 1) * part}%`)
  return `conic-gradient(${stops.join()})`
}
