import { localDate, localTime } from '@/text/dates'

// Runs of hours, days, weeks or months, each with its name. Weeks begin on Monday, as ISO counts them.

export type PeriodType = 'hour' | 'day' | 'week' | 'month'

const HOUR = 3_600_000
const fullHour = (date: Date) => `${localTime(date).slice(11, 13)}:00`
const shortDay = (date: Date) => localDate(date).slice(5)
const later = (date: Date, days: number) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days)
const mondayOf = (date: Date) => later(date, -((date.getDay() + 6) % 7))

function weekName(monday: Date): string {
  // A week belongs to the year that its Thursday lies in.
  const year = later(monday, 3).getFullYear()
  const first = mondayOf(new Date(year, 0, 4))
  const number = Math.round((monday.getTime() - first.getTime()) / (7 * 24 * HOUR)) + 1
  return `${year}年第${number}周 (${shortDay(monday)}~${shortDay(later(monday, 6))})`
}

interface Kind {
  /** On its tab. */
  readonly tab: string
  readonly unit: string
  /** What the browser's own field for it is called. */
  readonly field: 'datetime-local' | 'date' | 'month'
  /** The beginning of the period that a moment lies in. */
  readonly start: (date: Date) => Date
  readonly next: (date: Date, count?: number) => Date
  readonly name: (date: Date) => string
  /** The end isn't part of it. */
  readonly isOpen?: boolean
  readonly early: string
  readonly tooMany: string
}

export const periodKinds: Readonly<Record<PeriodType, Kind>> = {
  hour: {
    tab: '按小时',
    unit: '个时间段',
    field: 'datetime-local',
    start: (date) => new Date(date.getFullYear(), date.getMonth(), date.getDate(), date.getHours()),
    next: (date, count = 1) => new Date(date.getTime() + count * HOUR),
    name(date) {
      const next = new Date(date.getTime() + HOUR)
      return `${localDate(date)} (${fullHour(date)}-${fullHour(next)})`
    },
    isOpen: true,
    early: '结束时间需晚于起始',
    tooMany: '个小时',
  },
  day: {
    tab: '按天',
    unit: '天',
    field: 'date',
    start: (date) => later(date, 0),
    next: (date, count = 1) => later(date, count),
    name: localDate,
    early: '结束日期需晚于起始',
    tooMany: '天',
  },
  week: {
    tab: '按周',
    unit: '周',
    field: 'date',
    start: mondayOf,
    next: (date, count = 1) => later(date, 7 * count),
    name: weekName,
    early: '结束周需晚于起始',
    tooMany: '周',
  },
  month: {
    tab: '按月',
    unit: '个月',
    field: 'month',
    start: (date) => new Date(date.getFullYear(), date.getMonth(), 1),
    next: (date, count = 1) => new Date(date.getFullYear(), date.getMonth() + count, 1),
    name: (date) => `${date.getFullYear()}年${date.getMonth() + 1}月`,
    early: '结束月份需晚于起始',
    tooMany: '个月',
  },
}

/** What is chosen at first: from now on, ten of them (nine hours). */
export function firstRun(type: PeriodType, now: Date): [Date, Date] {
  const { start, next } = periodKinds[type]
  const from = start(now)
  return [from, next(from, 9)]
}

export const MOST_PERIODS = 60

/** The names of all periods from one moment to another, or why there are none. */
export function periodsBetween(type: PeriodType, from: Date, to: Date): string[] | string {
  const { start, next, name, isOpen, early, tooMany } = periodKinds[type]
  const end = start(to).getTime()
  const names: string[] = []
  for (let at = start(from); isOpen ? at.getTime() < end : at.getTime() <= end; at = next(at)) {
    names.push(name(at))
    if (names.length > 10_000) break
  }
  if (!names.length) return early
  if (names.length <= MOST_PERIODS) return names
  const counted = type === 'hour' ? '个' : tooMany
  return `最多只能设置${MOST_PERIODS}${tooMany}，当前已选${names.length}${counted}`
}

/** A moment as the browser's field shows it, and back. */
export const toField = (type: PeriodType, date: Date) =>
  ({
    'datetime-local': `${localDate(date)}T${fullHour(date)}`,
    date: localDate(date),
    month: localDate(date).slice(0, 7),
  })[periodKinds[type].field]

export function fromField(text: string): Date | undefined {
  const [year, month, day = 1, hour = 0] = text.split(/\D/).map(Number)
  return year && month ? new Date(year, month - 1, day, hour) : undefined
}
