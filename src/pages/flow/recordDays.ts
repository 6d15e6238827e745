import type { Article } from '@/backend/operations'
import { localDate, shownDay } from '@/text/dates'

export interface RecordDay {
  day: string
  records: Article[]
}

/** Records under the day on which they were made, each day where it first comes up. */
export function groupRecordsByDate(records: readonly Article[], now = new Date()): RecordDay[] {
  const today = localDate(now)
  const days = new Map<string, Article[]>()
  for (const record of records) {
    const day = (shownDay(record.dateAdd) || today).replaceAll('-', '.')
    const known = days.get(day)
    if (known) known.push(record)
    else days.set(day, [record])
  }
  return [...days].map(([day, list]) => ({ day, records: list }))
}
