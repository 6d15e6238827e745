import { randomInt } from 'node:crypto'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'

interface Coupon {
  id: number
  name: string
  money: number
  threshold: number
}

/** The coupons that a person may still spend on goods of that price, the best one first. */
export function usableCoupons(db: Db, uid: number, cents: number): Coupon[] {
  return sql<Coupon>(
    db,
    `SELECT id, name, money, threshold FROM coupon
     WHERE uid = ? AND orderId IS NULL AND threshold <= ? ORDER BY money DESC, id`,
  ).all(uid, cents)
}

/** An order takes the coupon: nobody else can have it then. */
export function takeCoupon(db: Db, id: number, orderId: number): void {
  const take = sql(db, 'UPDATE coupon SET orderId = ? WHERE id = ? AND orderId IS NULL')
  if (!take.run(orderId, id).changes) throw new Refusal(20022, '优惠券已被使用')
}

export function giveCouponBack(db: Db, orderId: number): void {
  sql(db, 'UPDATE coupon SET orderId = NULL WHERE orderId = ?').run(orderId)
}

export function addCoupon(db: Db, uid: number, coupon: Omit<Coupon, 'id'>): void {
  const { name, money, threshold } = coupon
  insertRow(db, 'coupon', { uid, name, money, threshold, dateAdd: localTime() })
}

const hasCoupon = (db: Db, uid: number, { name, money, threshold }: Omit<Coupon, 'id'>) =>
  !!sql(
    db,
    `SELECT 1 FROM coupon
     WHERE uid = ? AND orderId IS NULL AND name = ? AND money = ? AND threshold = ?`,
  ).get(uid, name, money, threshold)

/** Turns a printed card into the person's coupon. */
export function redeemCard(db: Db, uid: number, number: string, pwd: string): void {
  db.transaction(() => {
    const card = sql<Omit<Coupon, 'id'> & { usedBy: number | null }>(
      db,
      'SELECT name, money, threshold, usedBy FROM couponCard WHERE number = ? AND pwd = ?',
    ).get(number, pwd)
    if (!card) throw new Refusal(20002, '券号不正确')
    // Who tries again after a lost answer still has its coupon to spend.
    if (card.usedBy === uid && hasCoupon(db, uid, card)) return
    if (card.usedBy !== null) throw new Refusal(20003, '该优惠券已被兑换')
    sql(db, 'UPDATE couponCard SET usedBy = ? WHERE number = ?').run(uid, number)
    addCoupon(db, uid, card)
  })()
}

/** A new card: eight digits that name it and eight that open it. */
export function printCard(db: Db, coupon: Omit<Coupon, 'id'>): string {
  const digits = () => String(randomInt(1e7, 1e8))
  const [number, pwd] = [digits(), digits()]
  insertRow(db, 'couponCard', { number, pwd, ...coupon })
  return number + pwd
}
