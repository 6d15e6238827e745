import { localDate } from '@/text/dates'

/** Month 1 to 12. */
export interface Month {
  year: number
  month: number
}

export const monthOf = (date: Date): Month => ({
  year: date.getFullYear(),
  month: date.getMonth() + 1,
})

export const shiftMonth = ({ year, month }: Month, by: number): Month =>
  monthOf(new Date(year, month - 1 + by, 1))

/** Below 0 when `a` lies before `b`. */
export const compareMonths = (a: Month, b: Month) => (a.year - b.year) * 12 + a.month - b.month

/** 2024/05 */
export const monthText = ({ year, month }: Month) => `${year}/${String(month).padStart(2, '0')}`

/** Reads "2024/05"; anything else is no month. */
export function parseMonth(text: string): Month | undefined {
  const [, year, month] = /^(\d{4})\/(\d{1,2})$/.exec(text.trim()) ?? []
  return Number(month) >= 1 && Number(month) <= 12
    ? { year: Number(year), month: Number(month) }
    : undefined
}

/** The first and the last day, as list queries want them. */
export const monthDays = ({ year, month }: Month) => ({
  dateAddBegin: localDate(new Date(year, month - 1, 1)),
  dateAddEnd: localDate(new Date(year, month, 0)),
})

/** The weeks of a month from Monday on, as days like "2027-01-05"; "" beside its ends. */
export function weeksOf({ year, month }: Month): string[][] {
  const lead = (new Date(year, month - 1, 1).getDay() + 6) % 7
  const count = new Date(year, month, 0).getDate()
  return Array.from({ length: Math.ceil((lead + count) / 7) }, (_, week) =>
    Array.from({ length: 7 }, (__, place) => {
      const day = week * 7 + place - lead + 1
      return day < 1 || day > count ? '' : localDate(new Date(year, month - 1, day))
    }),
  )
}
