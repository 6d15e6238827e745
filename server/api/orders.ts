/*
 * Answers the shop's order requests: quoting, creating, paying, closing, receiving, deleting,
 * listing and counting. Handlers that touch orders take the user's id from needUser and leave the
 * rules of each step to the shop's order functions. The list and the detail share orderRecord and
 * orderLines, so a field added there appears in both answers. Money is reckoned in cents and
 * divided by 100 only on its way out.
 */
import { orderTypes } from '../../src/shop/core/afterSale.ts'
import { refundedText, statusTexts } from '../../src/shop/core/orderStates.ts'
import { localTime, sql, type Db } from '../db.ts'
import { nothing, ok, type Form, type Operations } from '../operation.ts'
import { configValue } from '../people/editors.ts'
import { priceOf, readWanted } from '../shop/basket.ts'
import { readGoods } from '../shop/goods.ts'
import {
  closeOrder,
  createOrder,
  factsOf,
  linesOf,
  needNotBought,
  needStep,
  payOrder,
  readOrder,
  takeStep,
  type Order,
} from '../shop/orders.ts'
import { regionNames } from '../shop/regions.ts'

/**
 * Only the supplier's id is looked up in the goods; the rest comes with the line. If the goods
 * can't be found, the line is still returned, with supplyGoodsId undefined. Where both ids exist,
 * vop wins over joycity.
 */
export function orderLines(db: Db, orderId: number) {
  return linesOf(db, orderId).map(({ id, goodsId, name, pic, property, number, cents, score }) => {
    const { vop, joycity } = readGoods(db, goodsId)?.details ?? {}
    return {
      id,
      goodsId,
      supplyGoodsId: vop ?? joycity,
      goodsName: name,
      pic,
      property,
      amountSingle: cents / 100,
      score,
      number,
    }
  })
}

export function orderRecord(db: Db, order: Order) {
  // The sum over no lines is NULL, which becomes 0 in goodsNumber below.
  const pieces = sql<number>(db, 'SELECT sum(number) FROM orderLine WHERE orderId = ?').pluck()
  // A withdrawn case is as none: the order goes on.
  const cases = sql(db, "SELECT 1 FROM refundCase WHERE orderId = ? AND state <> 'withdrawn'")
  // The facts are spread first, so a field named below wins over a fact of the same name. A refund
  // date outranks the status: an order with status 2 and a dateRefund shows refundedText.
  return {
    ...factsOf(db, order),
    id: order.id,
    orderNumber: String(order.id),
    orderNumberOuter: order.type === orderTypes.own ? '' : `JD${order.id}`,
    statusStr: order.dateRefund ? refundedText : statusTexts[order.status],
    hasRefund: !!cases.get(order.id),
    type: order.type,
    goodsNumber: pieces.get(order.id) ?? 0,
    amount: order.goodsCents / 100,
    amountLogistics: order.freightCents / 100,
    couponAmount: order.couponCents / 100,
    amountReal: order.cents / 100,
    score: order.score,
    remark: order.remark,
    dateAdd: order.dateAdd,
    datePay: order.datePay,
  }
}

/** Where a parcel is, the newest first. Nobody follows parcels here: both ends of the way are known. */
export function tracesOf({ dateShip, dateReceive, shipperName, receiver }: Order) {
  if (!dateShip) return undefined
  // The receiver is JSON text. An order placed without a contact may hold only {}, so the city can
  // be missing and the sentence falls back to a general word for the destination.
  const { cityStr } = JSON.parse(receiver) as Receiver
  const sent = `【${shipperName}】已揽收，正发往${cityStr || '收货地址'}`
  return [
    ...(dateReceive ? [{ AcceptStation: '已签收，感谢您的购买', AcceptTime: dateReceive }] : []),
    { AcceptStation: sent, AcceptTime: dateShip },
  ]
}

interface Receiver {
  linkMan?: string
  mobile?: string
  cityStr?: string
}

/**
 * Spreads whatever the stored JSON holds, not just the three fields that Receiver names. The
 * shipper and the tracking number come last, so nothing in the JSON can replace them.
 */
export const parcelOf = ({ receiver, shipperName, trackingNumber }: Order) => ({
  ...(JSON.parse(receiver) as Receiver),
  shipperName,
  trackingNumber,
})

/**
 * The contact's name decides: without it, an address or region that was sent is dropped and the
 * receiver is {}.
 */
function receiverOf(form: Form) {
  if (!form.text('linkMan')) return {}
  // The names are taken by position below, so the ids must stay in the order province, city,
  // district.
  const ids = ['provinceId', 'cityId', 'districtId'].map((name) => form.number(name))
  const [provinceStr, cityStr, areaStr] = regionNames(ids)
  const text = (name: string) => form.text(name)
  return {
    linkMan: text('linkMan'),
    mobile: text('mobile'),
    address: text('address'),
    provinceStr,
    cityStr,
    areaStr,
  }
}

interface Price {
  goodsCents: number
  freightCents: number
  couponCents: number
  cents: number
  score: number
}

/**
 * Gives a quote and a created order the same fields. With goodsCents 1250, amountTotle is 12.5;
 * the score is no money and stays undivided.
 */
const priceRecord = ({ goodsCents, freightCents, couponCents, cents, score }: Price) => ({
  amountTotle: goodsCents / 100,
  amountLogistics: freightCents / 100,
  couponAmount: couponCents / 100,
  amountReal: cents / 100,
  freightScore: 0,
  score,
})

/**
 * '1,2' gives [1, 2] and '' gives []. Without the filter, '' would become [0] and ask for status 0
 * instead of for no limit; the text '0' itself passes the filter.
 */
const listed = (text: string) => text.split(',').filter(Boolean).map(Number)

/** Of all orders in the list: thousands of full baskets would keep everybody else waiting. */
const MOST_LINES = 5000

/** Orders: what was bought, and its way from "to be paid" to "done". */
export const orderOperations: Operations = {
  '/order/create'({ db, form, needUser }) {
    const uid = needUser().id
    const lines = readWanted(db, form.json('goodsJsonStr'), form.number('goodsType'))
    const coupon = {
      couponId: form.number('couponId'),
      couponPriority: form.flag('couponPriority'),
    }
    // A quote ends in this branch and never reaches createOrder.
    if (form.flag('calculate')) {
      needNotBought(db, uid, lines)
      const { coupons, ...price } = priceOf(db, uid, lines, coupon)
      const couponUserList = coupons.map(({ id, name, money, threshold }) => ({
        id,
        name,
        money: money / 100,
        moneyType: 0,
        moneyHreshold: threshold / 100,
      }))
      // With no coupons, 0 is spread, which adds nothing: couponUserList is then absent rather
      // than empty.
      return ok({ ...priceRecord(price), ...(coupons.length && { couponUserList }) })
    }
    const { id, ...price } = createOrder(db, uid, lines, {
      ...coupon,
      autoDeliver: form.flag('autoDeliver'),
      remark: form.text('remark'),
      receiver: receiverOf(form),
      pageKey: form.text('pageKey'),
    })
    return ok({ id, ...priceRecord(price) })
  },

  '/order/pay'({ db, form, needUser }) {
    payOrder(db, needUser().id, form.number('orderId'))
    return ok()
  },

  '/order/close'({ db, form, needUser }) {
    closeOrder(db, needUser().id, form.number('orderId'))
    return ok()
  },

  '/order/delete'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('orderId'))
    // Must come before the DELETE, which looks at the id alone and not at the order's state.
    needStep(db, order, 'delete')
    sql(db, 'DELETE FROM shopOrder WHERE id = ?').run(order.id)
    return ok()
  },

  '/order/delivery'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('orderId'))
    takeStep(db, order, 'confirm', { dateReceive: localTime() })
    return ok()
  },

  '/order/list'({ db, form, needUser }) {
    // A batch of states takes precedence; the single status is the fallback.
    const states = listed(form.text('statusBatch', form.text('status')))
    const goods = listed(form.text('goodsId'))
    // Whoever asks for an item in all paid states wants to know whether the person has it: what was given
    // back doesn't count. The lists of orders show it.
    const asksForHeld = goods.length === 1 && form.text('statusBatch') !== '' && !states.includes(0)
    // The lists travel as JSON text, so one statement serves any number of values. '[]' switches
    // its condition off, while '[1,2]' is unfolded by json_each into two rows to compare with.
    const orders = sql<Order>(
      db,
      `SELECT * FROM shopOrder WHERE uid = @uid AND (@held = 0 OR dateRefund IS NULL)
         AND (@states = '[]' OR status IN (SELECT value FROM json_each(@states)))
         AND (@goods = '[]' OR id IN (SELECT orderId FROM orderLine
           WHERE goodsId IN (SELECT value FROM json_each(@goods))))
         ORDER BY dateAdd DESC LIMIT 1000`,
    ).all({
      uid: needUser().id,
      held: asksForHeld ? 1 : 0,
      states: JSON.stringify(states),
      goods: JSON.stringify(goods),
    })
    if (!orders.length) return nothing('暂无订单')
    let lines = 0
    const shown = orders.flatMap((order) => {
      // The limit is checked before an order is read, so no order is cut in half: at 4990 lines an
      // order of 20 is still shown whole, and from 5010 on the older ones are left out of both
      // orderList and goodsMap.
      if (lines > MOST_LINES) return []
      const goods = orderLines(db, order.id)
      lines += goods.length
      return [{ order, goods }]
    })
    return ok({
      orderList: shown.map(({ order }) => orderRecord(db, order)),
      goodsMap: Object.fromEntries(shown.map(({ order, goods }) => [order.id, goods])),
    })
  },

  '/order/detail'({ db, form, needUser }) {
    const order = readOrder(db, needUser().id, form.number('id'))
    return ok({
      orderInfo: orderRecord(db, order),
      goods: orderLines(db, order.id),
      logistics: order.isDelivered ? parcelOf(order) : undefined,
      logisticsTraces: tracesOf(order),
    })
  },

  /** Where returned goods are sent, if the shop has said so. */
  '/order/set': ({ db }) => ok({ afterSaleAddress: configValue(db, 'afterSaleAddress') ?? '' }),

  /** Counts what the list of orders can show: goods of the shop, not every answer of the AI. */
  '/order/statistics'({ db, needUser }) {
    // One statement runs for the states 0, 1 and 2. IN counts an order once, however many of its
    // lines match.
    const count = sql<number>(
      db,
      `SELECT count(*) FROM shopOrder WHERE uid = ? AND status = ? AND id IN
         (SELECT orderId FROM orderLine JOIN goods ON goods.id = goodsId WHERE categoryId > 0)`,
    ).pluck()
    const { id } = needUser()
    return ok({
      count_id_no_pay: count.get(id, 0),
      count_id_no_transfer: count.get(id, 1),
      count_id_no_confirm: count.get(id, 2),
    })
  },
}
