import { localDate, serviceTime, shownDay } from '@/text/dates'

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

/** Days of the phone, both included: "2027-01-05"; "" for no end. */
export interface Days {
  first: string
  last: string
}

export const monthDays = ({ year, month }: Month): Days => ({
  first: localDate(new Date(year, month - 1, 1)),
  last: localDate(new Date(year, month, 0)),
})

/** The back end's days that hold them. Abroad these also hold hours of the day before or after: see `isWithin`. */
export const serviceDays = ({ first, last }: Days) => ({
  ...(first && { dateAddBegin: serviceTime(new Date(`${first}T00:00:00`)).slice(0, 10) }),
  ...(last && { dateAddEnd: serviceTime(new Date(`${last}T23:59:59`)).slice(0, 10) }),
})

/** Whether a record was made on one of these days. */
export const isWithin =
  ({ first, last }: Days) =>
  ({ dateAdd }: { dateAdd: string }) => {
    const day = shownDay(dateAdd)
    return first <= day && (!last || day <= last)
  }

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
