import { randomBytes } from 'node:crypto'
import { localTime, sql, type Db } from './db.ts'
import { changePurse } from './money.ts'
import { Refusal } from './operation.ts'
import { payOrder } from './orders.ts'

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
  const { uid, cents, name, orderId } = payment
  sql(
    db,
    'INSERT INTO payment (id, uid, cents, name, orderId, dateAdd) VALUES (?, ?, ?, ?, ?, ?)',
  ).run(id, uid, cents, name, orderId, localTime())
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
