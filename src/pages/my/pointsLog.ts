import type { ScoreLog } from '@/backend/operations'
import type { PurseEntry } from './PurseLog.vue'

type Entry = Pick<
  ScoreLog,
  'typeStr' | 'behaviorStr' | 'behavior' | 'remark' | 'dateAdd' | 'score'
> &
  Partial<Pick<ScoreLog, 'scoreLeft'>>

/** A line of the log; free ones were paid by the month's free points. */
export interface PointsRow extends Entry {
  isCommercial: boolean
}

/** What the flow workspace keeps of a person's use of the AI. */
export interface AiUsage {
  /** Year × 100 + month that `freePointsUsed` counts. */
  freePointsMonthCode?: number
  freePointsUsed?: number
}

/** The log with the free uses among it, newest first; those of one second stay in their order. */
export const mergedRows = (logs: Entry[], free: Entry[]): PointsRow[] =>
  [
    ...logs.map((entry) => ({ ...entry, isCommercial: false })),
    ...free.map((entry) => ({ ...entry, isCommercial: true })),
  ].sort((a, b) => {
    const [first, second] = [a.dateAdd || '', b.dateAdd || '']
    return first === second ? 0 : first < second ? 1 : -1
  })

const spentOn: Record<string, string> = {
  管理员调整: '智能体AI使用',
  购买商品: '思考表格AI使用',
}

export function rowLabel({ isCommercial, typeStr, behaviorStr }: PointsRow): string {
  if (isCommercial) return typeStr || '系统赠送'
  return (behaviorStr === '支出' && spentOn[typeStr]) || typeStr
}

/** A line as the page shows it. */
export const shownRow = (row: PointsRow): PurseEntry => ({
  title: rowLabel(row),
  tag: row.isCommercial ? '赠送积分' : '',
  remark: `${row.behaviorStr} ${row.remark}`,
  dateAdd: row.dateAdd,
  amount: `${row.score > 0 ? '+' : ''}${row.score}`,
  tone: row.score < 0 ? 'red' : 'green',
  left: row.isCommercial ? '' : `余额: ${row.scoreLeft}`,
})

/** Points used in the month of `now`, the back end's time: "2027-01-05 10:00:00". */
export function monthlyUsage(logs: Entry[], usage: AiUsage | undefined, now: string): number {
  const month = now.slice(0, 7)
  const isThisMonth = usage?.freePointsMonthCode === Number(month.replace('-', ''))
  const spent = logs
    .filter(({ behavior, dateAdd }) => behavior === 1 && dateAdd.startsWith(month))
    .reduce((sum, { score }) => sum + Math.abs(score || 0), 0)
  return spent + (isThisMonth ? (usage?.freePointsUsed ?? 0) : 0)
}

/** Whether the pages read so far reach back to before this month. */
export const coversMonth = (logs: Entry[], now: string): boolean =>
  (logs.at(-1)?.dateAdd ?? now) < now.slice(0, 7)
