import { orderTypes } from '../../src/shop/core/afterSale.ts'
import type { Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { readUser } from '../people/access.ts'
import { configValue } from '../people/editors.ts'
import { usableCoupons } from './coupons.ts'
import {
  choose,
  piecesLeft,
  readGoods,
  readSuppliedGoods,
  type Choice,
  type Goods,
} from './goods.ts'
import { toCents } from './money.ts'

/** One line of what somebody wants to buy, at the prices of the shop. */
export interface WantedLine extends Choice {
  goods: Goods
  number: number
  /** Who brought the buyer; 0 for nobody. */
  inviter: number
}

interface SentLine {
  goodsId?: unknown
  number?: unknown
  inviter_id?: unknown
  propertyChildIds?: unknown
  goodsAdditionList?: unknown
}

const MOST_PIECES = 100_000

/** Goods are named by the shop's id, or by that of the channel that supplies them. */
function findGoods(db: Db, id: unknown, goodsType: number): Goods | undefined {
  if (goodsType === 1) return readSuppliedGoods(db, 'vop', String(id))
  if (goodsType === 2) return readSuppliedGoods(db, 'joycity', String(id))
  return readGoods(db, Number(id))
}

function needNumber(sent: unknown, { details }: Goods): number {
  const number = Number(sent)
  // Only amounts that the buyer chooses, such as tips, come in parts: down to a hundredth.
  const whole = details.fractions ? Math.round(number * 100) / 100 : Math.trunc(number)
  if (!(number > 0) || number > MOST_PIECES || number !== whole) {
    throw new Refusal(400, '商品数量不正确')
  }
  return number
}

/** The lines that a call sends. */
export function readWanted(db: Db, sent: unknown, goodsType = 0): WantedLine[] {
  if (!Array.isArray(sent) || !sent.length) throw new Refusal(400, '请选择商品')
  return (sent as (SentLine | null)[]).slice(0, 100).map((line) => {
    const goods = findGoods(db, line?.goodsId, goodsType)
    if (!goods) throw new Refusal(700, '商品不存在')
    const addOns = Array.isArray(line?.goodsAdditionList) ? line.goodsAdditionList : []
    const sku = typeof line?.propertyChildIds === 'string' ? line.propertyChildIds : ''
    return {
      ...choose(goods, sku, addOns as { pid?: unknown; id?: unknown }[]),
      goods,
      number: needNumber(line?.number, goods),
      inviter: Number(line?.inviter_id) || 0,
    }
  })
}

/** A part of a piece costs its part of the price, in whole cents. */
export const lineCents = ({ cents, number }: { cents: number; number: number }) =>
  Math.round(cents * number)

/** What the shop charges for a parcel, and from which price on it doesn't: yuan in its settings. */
function freightOf(db: Db, goodsCents: number): number {
  const setting = (key: string, absent: string) => {
    const cents = toCents(configValue(db, key) ?? absent)
    return Number.isNaN(cents) ? toCents(absent) : cents
  }
  return goodsCents >= setting('freightFreeFrom', '59') ? 0 : setting('freight', '8')
}

export interface CouponChoice {
  couponId?: number
  /** Takes the best coupon that fits. */
  couponPriority?: boolean
}

/** What the lines cost this person. */
export function priceOf(db: Db, uid: number, lines: WantedLine[], choice: CouponChoice = {}) {
  const goodsCents = lines.reduce((sum, line) => sum + lineCents(line), 0)
  const score = lines.reduce((sum, { goods, number }) => sum + goods.score * number, 0)
  const isDelivered = lines.some(({ goods }) => goods.details.delivered)
  const freightCents = isDelivered ? freightOf(db, goodsCents) : 0
  // A tip goes on to its receiver whole: a coupon would become money there.
  const isTip = lines.every(({ goods, cents }) => toCents(goods.details.commission ?? '0') >= cents)
  const coupons = isTip ? [] : usableCoupons(db, uid, goodsCents)
  const coupon = choice.couponPriority
    ? coupons[0]
    : coupons.find(({ id }) => id === choice.couponId)
  if (choice.couponId && !coupon) throw new Refusal(20022, '该优惠券不能用于这个订单')
  const couponCents = Math.min(coupon?.money ?? 0, goodsCents)
  const cents = goodsCents + freightCents - couponCents
  return { goodsCents, freightCents, couponCents, cents, score, isDelivered, coupon, coupons }
}

const typeOf = ({ goods: { details } }: WantedLine): number =>
  details.vop ? orderTypes.vop : details.joycity ? orderTypes.joycity : orderTypes.own

/** Whose goods these are: each supplier has orders of its own. */
export function orderTypeOf(lines: WantedLine[]): number {
  const types = new Set(lines.map(typeOf))
  if (types.size > 1) throw new Refusal(400, '不同商家的商品请分开下单')
  return [...types][0] ?? orderTypes.own
}

/**
 * What stands on no shelf (answers and works of the AI, tips) is bought by itself: it is used up at once
 * or goes back by itself, and would take the rest of the order along.
 */
export function needSeparate(lines: WantedLine[]): void {
  if (lines.length > 1 && lines.some(({ goods }) => !goods.categoryId)) {
    throw new Refusal(400, '这种商品请单独下单')
  }
}

/** Refuses what isn't there in that number any more. */
export function needInStock(db: Db, lines: WantedLine[]): void {
  for (const { goods, variant, number } of lines) {
    if (piecesLeft(db, goods.id, variant) < number) {
      throw new Refusal(20021, `${goods.name}库存不足`)
    }
  }
}

/**
 * The reward of whoever brought the buyer: never more than was paid for the line, or a coupon would become
 * money. Nobody earns from buying for oneself.
 */
export function rewardOf(
  db: Db,
  uid: number,
  line: WantedLine,
  { goodsCents, couponCents }: { goodsCents: number; couponCents: number },
) {
  const { goods, number, inviter } = line
  const commission = toCents(goods.details.commission ?? '0')
  const isOther = inviter !== uid && commission > 0 && !!readUser(db, inviter)
  if (!isOther) return undefined
  const paid = Math.floor((lineCents(line) * (goodsCents - couponCents)) / (goodsCents || 1))
  return { inviter, reward: Math.min(lineCents({ cents: commission, number }), paid) }
}
