/*
 * Gives an account its addresses, orders and coupons, running each order through the shop's own
 * steps of creating, paying and asking for a refund. Those steps happen now, so the order and its
 * purse entries are dated back afterwards. Which entries belong to an order is told by their ids
 * alone, so orders must be added one after another, from the oldest on.
 */
import { orderStatus } from '../../src/shop/core/orderStates.ts'
import { shippers } from '../../src/shop/core/shippers.ts'
import { insertRow, localTime, sql, updateRow, type Db } from '../db.ts'
import { readWanted } from '../shop/basket.ts'
import { addCoupon } from '../shop/coupons.ts'
import { changePurse, toCents } from '../shop/money.ts'
import { createOrder, payOrder } from '../shop/orders.ts'
import { applyForRefund } from '../shop/refunds.ts'
import { regionNames } from '../shop/regions.ts'

export interface Address {
  linkMan: string
  mobile: string
  provinceId: number
  cityId: number
  districtId: number
  address: string
}

/** An order of a demo account and how far it has come. */
export interface Purchase {
  goodsId: number
  /** Its variant, "11:111,12:121". */
  choice?: string
  number?: number
  /**
   * A value of `orderStatus`: above unpaid the order gets paid, and with a shipper the value
   * itself is stored as the status.
   */
  state: number
  daysAgo: number
  /** Who brings the parcel, and its number. */
  shipper?: number
  parcel?: string
  /** An after-sale case that waits for the shop. */
  refund?: { type: number; reason: string; remark: string }
}

/** Dates what has moved the person's purse since that entry of the log. */
const dateLog = (db: Db, uid: number, after: number, date: string) =>
  sql(db, 'UPDATE purseLog SET dateAdd = ? WHERE uid = ? AND id > ?').run(date, uid, after)

const DAY = 24 * 3600_000
/**
 * Takes fractions of a day too, as the shipping dates need.
 */
const daysBefore = (days: number) => localTime(new Date(Date.now() - days * DAY))

function addPurchase(db: Db, uid: number, purchase: Purchase, home?: Address) {
  const { goodsId, choice, number = 1, state, daysAgo, shipper, parcel = '', refund } = purchase
  // Marks the end of the log before this order adds to it, 0 if the log is empty; `dateLog` then
  // moves only this person's later entries.
  const lastEntry = sql<number>(db, 'SELECT max(id) FROM purseLog').pluck().get() ?? 0
  const lines = readWanted(db, [{ goodsId, number, propertyChildIds: choice }])
  const regions = home && regionNames([home.provinceId, home.cityId, home.districtId])
  const [provinceStr, cityStr, areaStr] = regions ?? []
  const receiver = home && {
    linkMan: home.linkMan,
    mobile: home.mobile,
    address: home.address,
    provinceStr,
    cityStr,
    areaStr,
  }
  // Credits the points before the order is created: a score of 50 and a number of 2 give 100.
  // Goods without a score add no entry.
  const points = lines.reduce((sum, { goods }) => sum + goods.score * number, 0)
  if (points) changePurse(db, uid, { kind: 'voucher', score: points })
  const { id, cents } = createOrder(db, uid, lines, { autoDeliver: false, receiver })
  const dates: Record<string, unknown> = { dateAdd: daysBefore(daysAgo) }
  if (state > orderStatus.unpaid) {
    // Paid through WeChat at that time: the balance stays what the file says.
    if (cents) changePurse(db, uid, { kind: 'recharge', cents, remark: lines[0]!.goods.name })
    payOrder(db, uid, id)
    dates.datePay = dates.dateAdd
  }
  if (shipper) {
    dates.status = state
    dates.shipperName = shippers.find(({ value }) => value === shipper)?.label
    dates.trackingNumber = parcel
    // An order of 10 days ago was shipped 8 days ago and received 5 days ago, so the dates stay in
    // sequence.
    dates.dateShip = daysBefore(daysAgo * 0.8)
    if (state === orderStatus.received) dates.dateReceive = daysBefore(daysAgo * 0.5)
  }
  // Written after payment, so that this status and these dates have the last word.
  updateRow(db, 'shopOrder', id, dates)
  dateLog(db, uid, lastEntry, daysBefore(daysAgo))
  // Comes after the dating, so purse entries made from here on would keep their own date.
  if (refund) applyForRefund(db, uid, id, { pic: '', more: {}, ...refund })
}

/** What a demo account has bought, where it lives and what it may spend. */
export function addPurchases(
  db: Db,
  uid: number,
  person: {
    addresses?: Address[]
    coupons?: { name: string; yuan: string; from: string }[]
    orders?: Purchase[]
  },
): void {
  const { addresses = [], coupons = [], orders = [] } = person
  // The first address becomes the default and is also where the orders go.
  addresses.forEach((address, at) =>
    insertRow(db, 'address', { uid, isDefault: at ? 0 : 1, ...address }),
  )
  const oldestFirst = orders.toSorted((a, b) => b.daysAgo - a.daysAgo)
  // Moves all the person's entries so far to a day before the oldest order: 31 days ago if that
  // was 30. It must run before the loop, or it would overwrite the dates of the orders' entries.
  if (oldestFirst[0]) dateLog(db, uid, 0, daysBefore(oldestFirst[0].daysAgo + 1))
  for (const order of oldestFirst) addPurchase(db, uid, order, addresses[0])
  for (const { name, yuan, from } of coupons) {
    addCoupon(db, uid, { name, money: toCents(yuan), threshold: toCents(from) })
  }
}
