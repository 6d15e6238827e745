/** What somebody's answers have used, one record in their store. */
export interface Usage {
  totalUsageTokens: number
  /** Not charged yet. */
  currentUsageTokens: number
  /** Free points are counted by the month: 202701. */
  freePointsMonthCode: number
  freePointsUsed: number
  freePointsTotalUsed: number
}

/** Types of the record, and of those that list the free points one by one. */
export const USAGE = 'myAiUsage'
export const FREE_SPENT = 'myAiUsageGroupFreeRecords'

const TOKENS_PER_POINT = 2500
const FREE_POINTS = 400

export const monthOf = (time: string) => Number(time.slice(0, 7).replace('-', ''))

/** Whether the next charge is for nothing, where the tenant has free points at all. */
export const isFree = (usage: Usage, month: number) =>
  usage.freePointsMonthCode !== month || usage.freePointsUsed < FREE_POINTS

/** Adds the tokens of an answer; full points are due. The first answer of all is counted, never charged. */
export function addTokens(
  stored: Partial<Usage> | undefined,
  tokens: number,
  month: number,
  hasFreePoints: boolean,
): { usage: Usage; points: number; paidBy: 'allowance' | 'purse' } {
  const number = (name: keyof Usage) => Number(stored?.[name]) || 0
  const current = number('currentUsageTokens') + tokens
  const points = stored ? Math.floor(current / TOKENS_PER_POINT) : 0
  const usage: Usage = {
    totalUsageTokens: number('totalUsageTokens') + tokens,
    currentUsageTokens: current - points * TOKENS_PER_POINT,
    freePointsMonthCode: number('freePointsMonthCode') || month,
    freePointsUsed: number('freePointsUsed'),
    freePointsTotalUsed: number('freePointsTotalUsed'),
  }
  if (!points || !hasFreePoints || !isFree(usage, month)) return { usage, points, paidBy: 'purse' }
  const used = usage.freePointsMonthCode === month ? usage.freePointsUsed : 0
  usage.freePointsMonthCode = month
  usage.freePointsUsed = used + points
  usage.freePointsTotalUsed += points
  return { usage, points, paidBy: 'allowance' }
}

/** A line in the list of free points that were spent. */
export const freeSpent = (points: number, remark: string, dateAdd: string) => ({
  behavior: 1,
  behaviorStr: '支出',
  dateAdd,
  remark,
  score: -points,
  type: 40,
  typeStr: '智能体AI使用',
})
