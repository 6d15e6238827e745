const two = (value: number) => String(value).padStart(2, '0')

/** 2024-05-01, in local time. */
export const localDate = (date: Date) =>
  `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`

/** The date so many days before; a day may have 23 or 25 hours. */
export const daysBefore = (now: Date, days: number) =>
  localDate(new Date(now.getFullYear(), now.getMonth(), now.getDate() - days))

/** 2024-05-01 09:03:05, in local time. */
export const localTime = (date: Date) =>
  `${localDate(date)} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`

/** 2024/05/01 09:03:05 */
export const getNowTime = (now = new Date()) => localTime(now).replaceAll('-', '/')

const MINUTE = 60_000
/** How far the phone's clock is ahead; less than a minute doesn't matter. */
let ahead = 0

/** Learns from what a server says of the time between a question, asked at `asked`, and its answer. */
export function hearTime(said: string | null, asked: number) {
  const at = Date.parse(said ?? '')
  if (Number.isNaN(at)) return
  const now = Date.now()
  ahead = at < asked - MINUTE ? asked - at : at > now + MINUTE ? now - at : 0
}

/** What time it is, for all that is compared with times of the back end: some phones are a day off. */
export const trueNow = () => new Date(Date.now() - ahead)

/** The back end tells the time of China, wherever the phone and the server are. */
const serviceZone = 8 * 3600_000

/** 2024-05-01 09:03:05 as the back end's clock shows it. */
export const serviceTime = (at = trueNow()) =>
  new Date(at.getTime() + serviceZone).toISOString().slice(0, 19).replace('T', ' ')

/** Reads a time of the back end; an invalid date for anything else. */
export function parseTime(text: string): Date {
  const [year, month, day, ...clock] = (text.match(/\d+/g) ?? []).map(Number)
  if (!year || !month || !day) return new Date(Number.NaN)
  const [hour = 0, minute = 0, second = 0] = clock
  return new Date(Date.UTC(year, month - 1, day, hour, minute, second) - serviceZone)
}

/** A time of the back end as the phone's clock showed it; what is no time stays as it is. */
export function shownTime(text = ''): string {
  const at = parseTime(text)
  return Number.isNaN(at.getTime()) ? text : localTime(at)
}

/** The day of a back-end time for whoever holds the phone: 2024-05-01. */
export const shownDay = (text?: string) => shownTime(text).slice(0, 10)

/**
 * How long ago a back-end time was. Cloud documents show older dates as 24/05/01 ("slash"), record
 * lists as 24-05-01 with a blank after the hours ("list").
 */
export function formatTimeAgo(
  time: string,
  style: 'slash' | 'list' = 'slash',
  now = trueNow(),
): string {
  const then = parseTime(time)
  if (Number.isNaN(then.getTime())) return ''
  const seconds = Math.trunc((now.getTime() - then.getTime()) / 1000)
  if (seconds < 60) return '刚刚'
  if (seconds < 3600) return `${Math.floor(seconds / 60)}分钟前`
  if (seconds < 86400) return `${Math.floor(seconds / 3600)}小时前${style === 'list' ? ' ' : ''}`
  const clock = localTime(then).slice(11, 16)
  if (localDate(then) === daysBefore(now, 1)) return `昨天 ${clock}`
  if (localDate(then) === daysBefore(now, 2) && seconds < 259200) return `前天 ${clock}`
  const date = localDate(then).slice(2)
  return style === 'slash' ? date.replaceAll('-', '/') : date
}
