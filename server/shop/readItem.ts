import { validityOf, type PaidYears } from '../../src/shop/core/validity.ts'
import { localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { readGoods } from './goods.ts'
import { holds } from './orders.ts'

/** A chapter or lesson. */
export interface ReadingItem {
  id: number
  goodsId: number
  name: string
  kind: 'chapter' | 'lesson'
  isFree: number
  content: string
}

/** The text for those who may read it; for all others what it costs, in yuan: 0 for the asking. */
export type Reading = { item: ReadingItem } | { price: number }

/** Whether this person has paid for the goods, and for goods sold by the year, still has them. */
function opens(db: Db, uid: number, goodsId: number): boolean {
  const { unit, partOf } = readGoods(db, goodsId)?.details ?? {}
  if (unit !== '年') return holds(db, uid, goodsId) || (!!partOf && holds(db, uid, partOf))
  const orders = sql<PaidYears>(
    db,
    `SELECT datePay, number - returned AS goodsNumber
     FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE uid = ? AND status > 0 AND dateRefund IS NULL AND goodsId = ? AND returned < number`,
  ).all(uid, goodsId)
  return (validityOf(orders)?.daysLeft ?? -1) >= 0
}

function needItem(db: Db, id: number): ReadingItem {
  const item = sql<ReadingItem>(db, 'SELECT * FROM readingItem WHERE id = ?').get(id)
  if (!item) throw new Refusal(404, '内容不存在或已下架')
  return item
}

export function readItem(db: Db, uid: number, id: number): Reading {
  const item = needItem(db, id)
  const taken = sql(db, 'SELECT 1 FROM readingTaken WHERE uid = ? AND itemId = ?')
  if (opens(db, uid, item.goodsId) || (item.isFree && taken.get(uid, id))) return { item }
  return { price: item.isFree ? 0 : (readGoods(db, item.goodsId)?.cents ?? 0) / 100 }
}

/** Takes what is free or paid for. */
export function takeItem(db: Db, uid: number, id: number): void {
  const { isFree, goodsId } = needItem(db, id)
  if (!isFree && !opens(db, uid, goodsId)) throw new Refusal(50000, '请先购买')
  sql(db, 'INSERT OR IGNORE INTO readingTaken (uid, itemId, dateAdd) VALUES (?, ?, ?)').run(
    uid,
    id,
    localTime(),
  )
}
