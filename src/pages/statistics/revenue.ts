import { isNone, isOk, type ApiResponse } from '@/backend/answers'
import type { Page } from '@/backend/operations'
import { localDate } from '@/text/dates'

/** What is counted, and what one paid order of it weighs. */
export const weights = [
  { goodsId: 1402268, weight: 1 },
  { goodsId: 1402764, weight: 10 },
  { goodsId: 1428155, weight: 50 },
  { goodsId: 1428156, weight: 100 },
]

export interface Range {
  dateAddBegin: string
  dateAddEnd: string
}

/** A day "2027-01-31" or a month "2027-01", whole. */
export function rangeOf(period: string): Range {
  const [year = 0, month = 1, day] = period.split('-').map(Number)
  const first = new Date(year, month - 1, day ?? 1)
  const last = day ? first : new Date(year, month, 0)
  return {
    dateAddBegin: `${localDate(first)} 00:00:00`,
    dateAddEnd: `${localDate(last)} 23:59:59`,
  }
}

/** The total of a time; or the refusal, since half a total looks like a whole one. */
export async function countRevenue(
  count: (goodsId: number) => Promise<ApiResponse<Page<unknown>>>,
): Promise<number | ApiResponse> {
  let total = 0
  for (const { goodsId, weight } of weights) {
    const answer = await count(goodsId)
    if (isOk(answer)) total += weight * answer.data.totalRow
    else if (!isNone(answer)) return answer
  }
  return total
}
