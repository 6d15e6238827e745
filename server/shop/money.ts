import { randomInt } from 'node:crypto'
import { localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'

/**
 * Why a purse changed. The numbers are those by which the wallet page asks for its lists: 6, 7 and
 * 120 are income, 2, 4, 5 and 110 are spendings. Every kind that moves money has one of them, so that
 * the lists add up to the balance.
 */
export const kinds = {
  recharge: { type: 120, text: '充值' },
  order: { type: 2, text: '订单支付' },
  /** An answer of the AI; the app knows it by these words. */
  answer: { type: 2, text: '购买商品' },
  /** Full points of what the assistants of the flow workspace have written. */
  assistant: { type: 2, text: '智能体AI使用' },
  refund: { type: 7, text: '退款' },
  invite: { type: 6, text: '商品邀请奖励' },
  inviteBack: { type: 5, text: '邀请奖励退回' },
  grant: { type: 120, text: '赠送' },
  sign: { type: 21, text: '每日签到' },
  voucher: { type: 22, text: '积分券' },
  purchase: { type: 23, text: '购买积分' },
  adjust: { type: 24, text: '管理员调整' },
} as const

export type Kind = keyof typeof kinds

export interface Entry {
  kind: Kind
  /** Whole cents and whole points; below 0 takes away. */
  cents?: number
  score?: number
  remark?: string
  /** A name for what may be booked only once for this user, such as "sign:2027-01-01". */
  once?: string
}

interface Purse {
  cents: number
  score: number
  spentCents: number
}

function readPurse(db: Db, uid: number): Purse {
  const purse = sql<Purse>(db, 'SELECT cents, score, spentCents FROM purse WHERE uid = ?').get(uid)
  return purse ?? { cents: 0, score: 0, spentCents: 0 }
}

/**
 * The one way in which a user's money or points change. Refuses what the purse doesn't cover, but for
 * a reward that goes back; answers false, and changes nothing, when an entry with the same `once` is
 * already there.
 */
export function changePurse(db: Db, uid: number, entry: Entry): boolean {
  const { kind, cents = 0, score = 0, remark = '', once = null } = entry
  if (!Number.isSafeInteger(cents) || !Number.isSafeInteger(score)) {
    throw new Error(`only whole cents and points: ${cents}, ${score}`)
  }
  return db.transaction(() => {
    const purse = readPurse(db, uid)
    const left = { centsLeft: purse.cents + cents, scoreLeft: purse.score + score }
    const booked = sql(
      db,
      `INSERT INTO purseLog (uid, kind, remark, cents, score, centsLeft, scoreLeft, once, dateAdd)
         VALUES (@uid, @kind, @remark, @cents, @score, @centsLeft, @scoreLeft, @once, @dateAdd)
         ON CONFLICT (uid, once) DO NOTHING`,
    ).run({ uid, kind, remark, cents, score, ...left, once, dateAdd: localTime() })
    if (!booked.changes) return false
    if (score < 0 && left.scoreLeft < 0) throw new Refusal(20000, '可用积分不足')
    if (cents < 0 && left.centsLeft < 0 && kind !== 'inviteBack') {
      throw new Refusal(20000, '余额不足')
    }
    const spent = kind === 'order' || kind === 'refund' ? -cents : 0
    sql(
      db,
      `INSERT INTO purse (uid, cents, score, spentCents) VALUES (?, ?, ?, ?)
       ON CONFLICT (uid) DO UPDATE SET cents = excluded.cents, score = excluded.score,
       spentCents = excluded.spentCents`,
    ).run(uid, left.centsLeft, left.scoreLeft, purse.spentCents + spent)
    return true
  })()
}

/** Points as a gift, for example to a newcomer. */
export function grantScore(db: Db, uid: number, score: number, remark: string): void {
  changePurse(db, uid, { kind: 'grant', score, remark })
}

/** A new points coupon, good once for whoever types its number first. */
export function issueVoucher(db: Db, score: number): string {
  const number = String(randomInt(1e11, 1e12))
  sql(db, 'INSERT INTO voucher (number, score) VALUES (?, ?)').run(number, score)
  return number
}

/** What the user holds: yuan as the app shows them, and points. */
export function balances(db: Db, uid: number) {
  const { cents, score, spentCents } = readPurse(db, uid)
  return { balance: cents / 100, score, freeze: 0, totleConsumed: spentCents / 100 }
}

/** Whole cents of an amount in yuan such as "12.5"; NaN for anything that is no such amount. */
export function toCents(yuan: string): number {
  const parts = /^(\d{1,9})(?:\.(\d{1,2})0*)?$/.exec(yuan.trim())
  return parts ? Number(parts[1]) * 100 + Number((parts[2] ?? '').padEnd(2, '0')) : Number.NaN
}
