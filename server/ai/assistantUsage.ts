import { ownTenant, projectEdition } from '../../src/settings/settings.ts'
import {
  addTokens,
  FREE_SPENT,
  freeSpent,
  isFree,
  monthOf,
  USAGE,
  type Usage,
} from '../../src/shop/core/answerUsage.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { balances, changePurse } from '../shop/money.ts'

const hasFreePoints = ownTenant === projectEdition

/** Lies among a person's own records, which read it; only the meter writes it. */
export const isMetered = (type: string) => type === USAGE || type === FREE_SPENT

function readUsage(db: Db, uid: number): { id: number; usage: Usage } | undefined {
  const row = sql<{ id: number; content: string }>(
    db,
    'SELECT id, content FROM jsonRecord WHERE uid = ? AND type = ? AND refId = ? ORDER BY id',
  ).get(uid, USAGE, String(uid))
  return row && { id: row.id, usage: JSON.parse(row.content) as Usage }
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
  const { usage, points, paidBy } = addTokens(stored?.usage, tokens, monthOf(now), hasFreePoints)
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
  } else keep(USAGE, String(uid), usage)
  if (!points) return false
  if (paidBy === 'allowance') {
    keep(FREE_SPENT, remark.split('_').at(-1)!, freeSpent(points, remark, now))
    return false
  }
  const paid = Math.min(points, balances(db, uid).score)
  if (paid > 0) changePurse(db, uid, { kind: 'assistant', score: -paid, remark })
  return paid < points
}
