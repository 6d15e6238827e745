import { randomBytes } from 'node:crypto'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { changePurse } from './money.ts'
import { needPayable, payOrder } from './orders.ts'

export interface Payment {
  id: string
  uid: number
  cents: number
  name: string
  orderId: number | null
  status: number
}

export function createPayment(db: Db, payment: Omit<Payment, 'id' | 'status'>): string {
  const id = randomBytes(16).toString('hex')
  const { uid, orderId } = payment
  // Nobody is asked for money that an order doesn't need any more.
  if (orderId !== null) needPayable(db, uid, orderId)
  insertRow(db, 'payment', { id, ...payment, dateAdd: localTime() })
  return id
}

export function readPayment(db: Db, id: string): Payment | undefined {
  return sql<Payment>(db, 'SELECT * FROM payment WHERE id = ?').get(id)
}

/**
 * The money has arrived: it goes to the payer's balance, and from there to the order it was meant
 * for. An order that can't be paid any more leaves the money in the balance. Arriving again does
 * nothing.
 */
export function settlePayment(db: Db, id: string): void {
  db.transaction(() => {
    const { changes } = sql(db, 'UPDATE payment SET status = 1 WHERE id = ? AND status = 0').run(id)
    if (!changes) return
    const { uid, cents, name, orderId } = readPayment(db, id)!
    changePurse(db, uid, { kind: 'recharge', cents, remark: name })
    if (orderId === null) return
    try {
      payOrder(db, uid, orderId)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
  })()
}

/**
 * Whether the money has arrived and done what it was meant for. Refuses when it came for an order that
 * can't be paid any more: then it is in the balance, and asking again changes nothing.
 */
export function isSettled(db: Db, { status, uid, orderId }: Payment): boolean {
  if (!status) return false
  if (orderId === null) return true
  const order = sql<number>(db, 'SELECT status FROM shopOrder WHERE id = ? AND uid = ?').pluck()
  if ((order.get(orderId, uid) ?? 0) > 0) return true
  throw new Refusal(20023, '钱已存入您的余额，但订单没有付成，请在“我的订单”里查看')
}
