import { cellAt, elements } from '@/settings/fiveElements'

/** What the service says about a test; lists are in the order 火水金土木. */
export interface WuxingResult {
  thenum: string
  nickname: string
  birthday: string
  mingweiwuxing: string
  thewuxingMYFX: { xu: number; jiedu: string }[]
  rescount: string[]
}

/** The numbers in the titles, by which a story is found. */
export const caseKey = ({ mingweiwuxing }: WuxingResult) => [...mingweiwuxing.replace(/\D/g, '')]

/** "火上木": an element over the one that stands at somebody's place in its column. */
export const readingTitle = (column: number, place: number) =>
  `${elements[column]}上${cellAt(column, place)?.element ?? ''}`

/** "2火1金3木缺水土" */
export function summary({ rescount }: Pick<WuxingResult, 'rescount'>): string {
  const has = rescount.filter((entry) => entry[2] !== '0')
  const lacks = rescount.filter((entry) => entry[2] === '0')
  const first = (entry: string) => entry[0]!
  return (
    has.map((entry) => `${entry[2]}${first(entry)}`).join('') +
    (lacks.length ? `缺${lacks.map(first).join('')}` : '')
  )
}

/** Sizes for a window so wide: the scale of the grid, and the room beside it. */
export function layout(width: number) {
  const scale = Math.min((0.95 * width) / 375, 1.2)
  return {
    scale,
    canvasWidth: 320 * scale,
    canvasHeight: 450 * scale,
    mleft: Math.min(Math.trunc((width / 375) * 20), 60),
  }
}
