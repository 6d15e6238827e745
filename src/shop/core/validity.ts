import { serviceTime, trueNow } from '../../text/dates.ts'

/** An order of goods that are sold by the year, and how many years of them it holds. */
export interface PaidYears {
  datePay?: string | null
  goodsNumber: number
}

export interface Validity {
  startDate: string
  endDate: string
  /** 0 on the last day, negative after it. */
  daysLeft: number
}

const DAY = 24 * 3600_000
/** The day of a stored time, counted in days: no time zone can move it. */
const dayOf = (time: string, years = 0) => {
  const [year = 0, month = 1, day = 1] = time.slice(0, 10).split('-').map(Number)
  return Date.UTC(year + years, month - 1, day) / DAY
}
const dateOf = (day: number) => new Date(day * DAY).toISOString().slice(0, 10)

/** How long what was bought holds: of several orders the one that reaches farthest counts. */
export function validityOf(orders: readonly PaidYears[], now = trueNow()): Validity | null {
  const today = serviceTime(now)
  const ends = orders.map(({ datePay, goodsNumber }) => {
    const paid = datePay || today
    return { paid, end: dayOf(paid, goodsNumber) }
  })
  const farthest = ends.reduce<(typeof ends)[number] | undefined>(
    (best, one) => (best && best.end >= one.end ? best : one),
    undefined,
  )
  if (!farthest) return null
  return {
    startDate: farthest.paid.slice(0, 10),
    endDate: dateOf(farthest.end),
    daysLeft: farthest.end - dayOf(today),
  }
}
