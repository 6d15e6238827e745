import { ownTenant, projectEdition } from '../src/settings/settings.ts'
import { insertRow, localTime, sql, type Db } from './db.ts'
import { balances, changePurse } from './money.ts'
import { Refusal } from './operation.ts'

/** What somebody's answers have used, as the phone reads it from their store of JSON records. */
export interface Usage {
  totalUsageTokens: number
  /** Not charged yet. */
  currentUsageTokens: number
  /** Free points are counted by the month: 202701. */
  freePointsMonthCode: number
  freePointsUsed: number
  freePointsTotalUsed: number
}

const TOKENS_PER_POINT = 2500
const FREE_POINTS = 400
const hasFreePoints = ownTenant === projectEdition

const monthOf = (time: string) => Number(time.slice(0, 7).replace('-', ''))

/** Whether the next charge is for nothing. */
const isFree = (usage: Usage, month: number) =>
  usage.freePointsMonthCode !== month || usage.freePointsUsed < FREE_POINTS

/** Adds the tokens of an answer; full points are due. The first answer of all is counted, never charged. */
export function addTokens(
  usage: Usage | undefined,
  tokens: number,
  month: number,
  free = hasFreePoints,
): { usage: Usage; points: number; paidBy: 'allowance' | 'purse' } {
  if (!usage) {
    const counts = { totalUsageTokens: tokens, currentUsageTokens: tokens }
    const first = {
      ...counts,
      freePointsMonthCode: month,
      freePointsUsed: 0,
      freePointsTotalUsed: 0,
    }
    return { usage: first, points: 0, paidBy: 'purse' }
  }
  const current = usage.currentUsageTokens + tokens
  const points = Math.floor(current / TOKENS_PER_POINT)
  const counted = {
    ...usage,
    totalUsageTokens: usage.totalUsageTokens + tokens,
    currentUsageTokens: current % TOKENS_PER_POINT,
  }
  if (!points || !free || !isFree(usage, month)) return { usage: counted, points, paidBy: 'purse' }
  const used = usage.freePointsMonthCode === month ? usage.freePointsUsed : 0
  return {
    usage: {
      ...counted,
      freePointsMonthCode: month,
      freePointsUsed: used + points,
      freePointsTotalUsed: usage.freePointsTotalUsed + points,
    },
    points,
    paidBy: 'allowance',
  }
}

const TYPE = 'myAiUsage'
const SPENT = 'myAiUsageGroupFreeRecords'

/** Lies among a person's own records, which read it; only the meter writes it. */
export const isMetered = (type: string) => type === TYPE || type === SPENT

function readUsage(db: Db, uid: number): { id: number; usage: Usage } | undefined {
  const row = sql<{ id: number; content: string }>(
    db,
    'SELECT id, content FROM jsonRecord WHERE uid = ? AND type = ? AND refId = ? ORDER BY id',
  ).get(uid, TYPE, String(uid))
  if (!row) return undefined
  const stored = JSON.parse(row.content) as Partial<Usage>
  const number = (name: keyof Usage) => Number(stored[name]) || 0
  return {
    id: row.id,
    usage: {
      totalUsageTokens: number('totalUsageTokens'),
      currentUsageTokens: number('currentUsageTokens'),
      freePointsMonthCode: number('freePointsMonthCode'),
      freePointsUsed: number('freePointsUsed'),
      freePointsTotalUsed: number('freePointsTotalUsed'),
    },
  }
}

const NO_POINTS = '积分余额不足，请充值后使用！'

/** Refuses an answer that nothing is left for; who never had one may begin. */
export function needPoints(db: Db, uid: number): void {
  const stored = readUsage(db, uid)
  if (!stored || (hasFreePoints && isFree(stored.usage, monthOf(localTime())))) return
  if (balances(db, uid).score <= 0) throw new Refusal(20000, NO_POINTS)
}

/**
 * Books an answer. True when the purse didn't hold what was due: the rest stays unpaid. What it held is taken,
 * or one last point would buy long answers for ever.
 */
export function bookTokens(db: Db, uid: number, tokens: number, remark: string): boolean {
  const now = localTime()
  const stored = readUsage(db, uid)
  const { usage, points, paidBy } = addTokens(stored?.usage, tokens, monthOf(now))
  const keep = (type: string, refId: string, content: object) =>
    insertRow(db, 'jsonRecord', {
      uid,
      type,
      refId,
      content: JSON.stringify(content),
      dateUpdate: now,
    })
  if (stored) {
    sql(
      db,
      'UPDATE jsonRecord SET content = ?, revision = revision + 1, dateUpdate = ? WHERE id = ?',
    ).run(JSON.stringify(usage), now, stored.id)
  } else keep(TYPE, String(uid), usage)
  if (!points) return false
  if (paidBy === 'allowance') {
    const entry = { behavior: 1, behaviorStr: '支出', dateAdd: now, remark, score: -points }
    keep(SPENT, remark.split('_').at(-1)!, { ...entry, type: 40, typeStr: '智能体AI使用' })
    return false
  }
  const paid = Math.min(points, balances(db, uid).score)
  if (paid > 0) changePurse(db, uid, { kind: 'assistant', score: -paid, remark })
  return paid < points
}
