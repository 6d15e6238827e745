/*
 * Types the shop's addresses, orders and refunds, and wraps their back-end routes in thin
 * functions that pass a form on and name the shape of the answer. An order starts at
 * `orderCreate`, whose `id` then goes to `orderPay`, `orderDetail`, `orderDelivery` or the refund
 * calls. No state is kept here. The answer types are promises to the compiler: nothing in these
 * functions checks what really arrives, so a renamed field shows up only where a page reads it.
 */
import { orGone } from '../answers'
import { apiGet, apiPost, request } from '../request'
import type { ExtJson, Id } from './records'

/**
 * A region is held twice, as ids for forms and as names for display; the name beside `districtId`
 * is `areaStr`, not `districtStr`.
 */
export interface Address {
  id: number
  linkMan: string
  mobile: string
  isDefault: boolean
  provinceId: number
  cityId: number
  districtId: number
  streetId: number
  provinceStr: string
  cityStr: string
  areaStr: string
  streetStr: string
  address: string
}

/**
 * `id` is left out because `updateAddress` adds its own as `Id`: intersected with the number in
 * `Address`, it would narrow to a number and text ids would be refused. All fields but the token
 * are optional, so the compiler does not notice a missing one.
 */
type AddressForm = Partial<Omit<Address, 'id'>> & { token: string }

export const addAddress = (form: AddressForm) => apiPost('/user/shipping-address/add', form)
export const updateAddress = (form: AddressForm & { id: Id }) =>
  apiPost('/user/shipping-address/update', form)
export const deleteAddress = (token: string, id: Id) =>
  orGone(apiPost('/user/shipping-address/delete', { token, id }))
export const queryAddressV2 = (form: { token: string }) =>
  apiPost<{ result: Address[] }>('/user/shipping-address/list/v2', form)
export const defaultAddress = (token: string) =>
  apiGet<{ info: Address }>('/user/shipping-address/default/v2', { token })
export const addressDetail = (token: string, id: Id) =>
  apiGet<{ info: Address }>('/user/shipping-address/detail/v2', { token, id })

/**
 * One form serves both for asking the price and for ordering; `calculate` makes the difference, so
 * a page that leaves it out places a real order.
 */
export interface OrderForm {
  token: string
  /** JSON list of `goodsId`, `number` and the variant. */
  goodsJsonStr: string
  /** Points and AI goods are delivered at once. */
  autoDeliver?: boolean
  /** Only works out the price. */
  calculate?: boolean
  remark?: string
  extType?: Id
  goodsType?: Id
  couponId?: Id
  couponPriority?: boolean
  kjid?: Id
  /** What the asking page calls itself: it gets one order, however often it asks. */
  pageKey?: string
  /**
   * The delivery address is copied in field by field, under the names used in `Address`; the form
   * has no field for the id of a stored address.
   */
  provinceId?: Id
  cityId?: Id
  districtId?: Id
  streetId?: Id
  address?: string
  linkMan?: string
  mobile?: string
}

/**
 * Answers `orderCreate`, also when only the price was asked for with `calculate`.
 */
export interface NewOrder {
  id: number
  /** Yuan left to pay. */
  amountReal: number
  amountTotle: number
  score: number
  amountLogistics: number
  freightScore: number
  couponAmount: number
  couponUserList?: {
    id: number
    name: string
    money: number
    moneyType: number
    moneyHreshold: number
  }[]
}

/** 92002: the user has already bought it. */
export const orderCreate = (form: OrderForm) => apiPost<NewOrder>('/order/create', form)
/** Pays from the balance. */
export const orderPay = (token: string, orderId: Id) => apiPost('/order/pay', { token, orderId })

export interface Order {
  id: number
  orderNumber: string
  orderNumberOuter?: string
  type: number
  status: number
  statusStr: string
  refundStatus: number
  hasRefund?: boolean
  isEnd?: boolean
  goodsNumber: number
  amount: number
  amountLogistics: number
  couponAmount?: number
  amountReal: number
  score: number
  remark: string
  remark2?: string
  dateAdd: string
  /**
   * May be absent or null, so a comparison with undefined alone lets null through.
   */
  datePay?: string | null
}

/**
 * One row of an order. `id` and `goodsId` are separate numbers and must not be swapped.
 */
export interface OrderGoods {
  id: number
  goodsId: number
  /**
   * May be text, unlike `goodsId`: convert before comparing the two strictly.
   */
  supplyGoodsId?: Id
  pic: string
  goodsName: string
  property: string
  amountSingle: number
  score: number
  number: number
}

/**
 * Orders and goods come apart, the goods as lists under text keys. The type promises a list for
 * any key, so guard against a key that is not there.
 */
export const orderList = (form: {
  token: string
  goodsId?: Id
  statusBatch?: string
  status?: Id
}) => apiPost<{ orderList: Order[]; goodsMap: Record<string, OrderGoods[]> }>('/order/list', form)

export interface OrderDetail {
  orderInfo: Order
  goods: OrderGoods[]
  /** Absent when nothing is delivered. */
  logistics?: Partial<Address> & { shipperName?: string; trackingNumber?: string }
  /**
   * These keys are capitalised in the answer itself; nothing maps them, so they must keep this
   * spelling.
   */
  logisticsTraces?: { AcceptStation: string; AcceptTime: string }[]
}

/**
 * The last two arguments are passed on as empty text when only an order id is given.
 */
export const orderDetail = (token: string, id: Id, hxNumber = '', peisongOrderId = '') =>
  apiGet<OrderDetail>('/order/detail', { token, id, hxNumber, peisongOrderId })
/** Confirms that the goods have arrived. */
export const orderDelivery = (token: string, orderId: Id) =>
  apiPost('/order/delivery', { token, orderId })
/** Cancels an unpaid order. */
export const orderClose = (token: string, orderId: Id) =>
  apiPost('/order/close', { token, orderId })
export const orderDelete = (token: string, orderId: Id) =>
  orGone(apiPost('/order/delete', { token, orderId }))
/**
 * Fields other than `afterSaleAddress` are `unknown` and have to be narrowed before use.
 */
export const orderSet = () =>
  apiGet<{ afterSaleAddress?: string; [field: string]: unknown }>('/order/set')
/**
 * The key type expands to `count_id_no_pay`, `count_id_no_transfer` and `count_id_no_confirm`,
 * each with a number.
 */
export const orderStatisticsv2 = (form: { token: string }) =>
  apiGet<Record<`count_id_no_${'pay' | 'transfer' | 'confirm'}`, number>>('/order/statistics', form)

export interface RefundForm {
  token: string
  orderId: Id
  type: Id
  amount: number | string
  reason: string
  remark: string
  /** Addresses joined by commas. */
  pic: string
  /**
   * Everything from here on is optional, so the compiler does not tell when a refund needs one of
   * these.
   */
  logisticsStatus?: Id
  reasonId?: Id
  skuId?: Id
  skuName?: string
  skuNum?: number
  goodsBackType?: Id
  packageDesc?: Id
  queryType?: Id
}

export interface RefundCase {
  baseInfo: {
    typeStr: string
    reason: string
    outerOrderId?: string
    dateAdd: string
    remark: string
    statusStr: string
  }
  /**
   * Pictures change shape on the way: sent as one text "a,b" in `RefundForm`, they are typed here
   * as a list of objects, [{ pic: "a" }, { pic: "b" }].
   */
  pics?: { pic: string }[]
}

export const refundApply = (form: RefundForm) => apiPost('/order/refundApply/apply', form)
/**
 * Answers a list of cases, not a single one. Without `orderGoodsId` an empty text is passed and
 * the order alone is named.
 */
export const refundApplyDetail = (token: string, orderId: Id, orderGoodsId: Id = '') =>
  apiGet<RefundCase[]>('/order/refundApply/info', { token, orderId, orderGoodsId })
export const refundApplyCancel = (token: string, orderId: Id, orderGoodsId: Id = '') =>
  apiPost('/order/refundApply/cancel', { token, orderId, orderGoodsId })

/** Reasons that a supplier accepts for giving goods back. */
export const joycityPointsSearchAfsApplyReasonList = (form: {
  token: string
  afsType: Id
  orderId: Id
  goodsId: Id
}) =>
  apiGet<{ applyReasonId: number; applyReasonName: string }[]>(
    '/joycityPoints/orders/searchAfsApplyReasonList',
    form,
  )
/**
 * Only `afsLogs` has a known shape, and it may be absent; the other fields are `unknown`.
 */
export const joycityPointsSearchAfsOrderDetail = (form: { token: string; afterSaleId: Id }) =>
  apiGet<
    ExtJson & {
      afsLogs?: { operator: string; operationDesc: string; createdTime: string }[]
    }
  >('/joycityPoints/orders/searchAfsOrderDetail', form)

/**
 * `queryType` is the literal 10, so a variable typed as a plain number is refused.
 */
interface SupplierQuery {
  token: string
  jdOrderId: Id
  skuId: Id
  queryType: 10
}

/**
 * Puts the common prefix before `path`, which must begin with a slash: "/refundType" becomes
 * "/jdvop/refund/refundType". `T` is the caller's claim about the answer and is not checked.
 */
const supplier = <T>(path: string, form: SupplierQuery) =>
  request<T>(`/jdvop/refund${path}`, false, 'get', form)

/** How many of the goods may still be given back. */
export const jdvopQueryCanRefundNumber = (form: SupplierQuery) =>
  supplier<number>('/canRefundNumber', form)
export const jdvopQueryRefundType = (form: SupplierQuery) =>
  supplier<{ code: number; name: string }[]>('/refundType', form)
export const jdvopQueryGoodsBackType = (form: SupplierQuery) =>
  supplier<{ code: number; name: string }[]>('/goodsBackType', form)
