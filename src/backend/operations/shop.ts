import { getStorage } from '@/platform/storage'
import { apiGet, apiPost } from '../request'
import type { ExtJson, Id, Page, Paging } from './records'

export interface GoodsCategory {
  id: number
  pid: number
  name: string
  level: number
  pic?: string
  remark?: string
}

export const goodsCategory = () => apiGet<GoodsCategory[]>('/shop/goods/category/all')
/** The categories of one shop. */
export const goodsCategoryV2 = (shopId: Id = '') =>
  apiGet<GoodsCategory[]>('/shop/goods/category/all', { shopId })

export interface Goods {
  id: number
  name: string
  /** The line after the name: of a book, its author. */
  subName?: string
  /** With commas between them. */
  tags?: string
  pic: string
  /** Cheapest price in yuan. */
  minPrice: number
  /** Cheapest price in points. */
  minScore: number
  originalPrice: number
  categoryId: number
  shopId: number
  numberOrders: number
  numberSells: number
  views: number
  purchaseNotes: string
  characteristic: string
  commission: number
  stores: number
  hasAddition: boolean
  /** Nobody needs a second one: a book to read, a course. */
  once?: boolean
  /** "年" for goods that are sold by the year. */
  unit?: string
  supplyType: string
  yyId: number
  yyIdStr: string
  /** 0 when nothing is delivered. */
  logisticsId: number
  dateAdd: string
}

export interface GoodsQuery extends Paging {
  token?: string
  categoryId?: Id
  nameLike?: string
  recommendStatus?: number
  type?: number
  shopId?: Id
}

export function goodsv2(form: GoodsQuery = {}) {
  const shopId = getStorage<string>('shopIds')
  return apiPost<Page<Goods>>('/shop/goods/list/v2', shopId ? { ...form, shopId } : form)
}

export interface GoodsDetail {
  basicInfo: Goods
  content: string
  category?: { id: number }
  pics?: { pic: string }[]
  properties?: { id: number; name: string; childsCurGoods: { id: number; name: string }[] }[]
  subPics?: { optionValueId: number; pic: string }[]
}

export const goodsDetail = (id: Id, token = '') =>
  apiGet<GoodsDetail>('/shop/goods/detail', { id, token })

export interface GoodsAddition {
  id: number
  name: string
  /** 0: only one may be chosen. */
  type: number
  required: boolean
  items: { id: number; pid: number; name: string; price: number }[]
}

export const goodsAddition = (goodsId: Id) =>
  apiGet<GoodsAddition[]>('/shop/goods/goodsAddition', { goodsId })
/** Price of one variant; `propertyChildIds` are pairs like "1:2,3:4". */
export const goodsPriceV2 = (form: { token: string; goodsId: Id; propertyChildIds: string }) =>
  apiPost<{ price: number; score: number; stores: number }>('/shop/goods/price', form)

export interface Shop {
  id: number
  name: string
  bossUid: number
  dateAdd: string
  numberOrder: number
}

export const subShopList = (form: { nameLike: string }) =>
  apiPost<Shop[]>('/shop/subshop/list', form)
export const shopSubdetail = (id: Id) => apiGet<{ info: Shop }>('/shop/subshop/detail/v2', { id })

/** Redeems a coupon card. */
export const exchangeCoupons = (token: string, number: string, pwd: string, extJsonStr = '') =>
  apiPost('/discounts/exchange', { token, number, pwd, extJsonStr })

export interface VirtualGoods {
  id: number
  name: string
  /** What one buys to read it. */
  goodsId: number
  isFree: boolean
}

export const virtualTraderList = (
  form: Paging & { token: string; categoryIds?: string; nameLike?: string },
) => apiPost<Page<VirtualGoods>>('/virtualTrader/list', form)
/** Code 0 when the user may use the item. */
export const virtualTraderDetail = (token: string, id: Id) =>
  apiGet<{ basicInfo?: VirtualGoods; content: string; props?: ExtJson }>('/virtualTrader/info', {
    token,
    id,
  })
export const virtualTraderBuy = (token: string, id: Id) =>
  apiPost('/virtualTrader/buy', { token, id })
