import type { Article } from '@/backend/operations'
import { parseAudio } from '@/records/audioLink'
import { modeNameOf } from '@/records/toolCatalogue'
import { shownDay } from '@/text/dates'

// What the pages of a month or a year make of its records.

export const scores = ['生存度', '进化度', '满意度'] as const

export interface Ratings {
  /** In the order of the calendar. */
  days: string[]
  /** A list for each score. */
  series: number[][]
  /** Of each score in this month, and of all; 0 without any. */
  averages: number[]
  average: number
}

const mean = (values: number[]) =>
  values.length ? values.reduce((sum, value) => sum + value, 0) / values.length : 0

/** A record a day keeps the day's three scores. */
export function ratingsOf(records: readonly Pick<Article, 'dateAdd' | 'tags'>[]): Ratings {
  const points = records
    .map(({ dateAdd, tags }) => ({
      day: shownDay(dateAdd),
      rates: tags.split(',').map(Number),
    }))
    .toSorted((a, b) => (a.day < b.day ? -1 : 1))
  const series = scores.map((_, at) => points.map(({ rates }) => rates[at] || 0))
  const averages = series.map(mean)
  return { days: points.map(({ day }) => day), series, averages, average: mean(averages) }
}

export interface UsedTool<T> {
  key: string
  name: string
  records: T[]
}

/** Records by the tool they were made with, the most used tool first. What was studied is one group. */
export function usedTools<T extends Pick<Article, 'audio'>>(
  records: readonly T[],
  names: Map<string, string>,
): UsedTool<T>[] {
  const byTool = new Map<string, T[]>()
  for (const record of records) {
    const { modeId, studyId } = parseAudio(record.audio)
    const key = studyId ? '0' : modeId || '0'
    byTool.set(key, [...(byTool.get(key) ?? []), record])
  }
  return [...byTool]
    .map(([key, found]) => ({
      key,
      name: key === '0' ? '学习消化' : modeNameOf(found[0]!, names),
      records: found,
    }))
    .toSorted((a, b) => b.records.length - a.records.length)
}

/** How many records each month of the year has. */
export const perMonth = (records: readonly Pick<Article, 'dateAdd'>[]) =>
  Array.from(
    { length: 12 },
    (_, at) =>
      records.filter(({ dateAdd }) => Number(shownDay(dateAdd).slice(5, 7)) === at + 1).length,
  )
