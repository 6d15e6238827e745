import { apiGet, apiPost } from '../request'
import type { Page, Paging } from './records'

type ListForm = Paging & { token: string }

/** Code 0: today's points were granted; refused when they already were. */
export const scoreSign = (token: string) => apiPost('/score/sign', { token })
/** Code 0: today's check-in is done. */
export const scoreTodaySignedInfo = (token: string) => apiGet('/score/today-signed', { token })
/** Redeems a points voucher. */
export const scoreExchange = (token: string, number: string) =>
  apiPost('/score/exchange', { token, number })

export interface ScoreLog {
  id: number
  type: number
  typeStr: string
  /** 0 income, 1 spending. */
  behavior: 0 | 1
  behaviorStr: string
  remark: string
  dateAdd: string
  score: number
  scoreLeft: number
}

export const scoreLogs = (form: ListForm) => apiPost<Page<ScoreLog>>('/score/logs', form)

/** Money in yuan; `score` are points. */
export interface Balance {
  balance: number
  score: number
  freeze: number
  totleConsumed: number
}

/** 700: something is wrong with the account; 2000: nobody is logged in. */
export const userAmount = (token: string) => apiGet<Balance>('/user/amount', { token })

export interface CashLog {
  id: number
  typeStr: string
  behavior: 0 | 1
  amount: number
  remark?: string
  dateAdd: string
}

export const cashLogsV2 = (form: ListForm & { behavior?: 0 | 1; types?: string }) =>
  apiPost<Page<CashLog>>('/user/cashLog/v2', form)

export interface Withdrawal {
  id: number
  statusStr: string
  dateAdd: string
  money: number
}

export const withDrawLogs = (form: ListForm) => apiPost<Withdrawal[]>('/user/withDraw/list', form)

interface PaymentForm {
  token: string
  money: number | string
  payName: string
  remark: string
  /** JSON of what the back end does once the money is there: `type` 0 pays the order `id`. */
  nextAction: string
}
/** 50000: the WeChat user is no longer tied to the account. */
export const wxpayJsapi = (form: PaymentForm & { code: string }) =>
  apiPost<{
    appid: string
    timeStamp: string
    nonceStr: string
    prepayId: string
    sign: string
    outTradeId?: string
  }>('/pay/wx/jsapi', form)
export const wxpayQrcode = (form: PaymentForm & { code: '' }) =>
  apiPost<{ codeUrl: string; outTradeId: string }>('/pay/wx/qrcode', form)
/** Status 1 once the money has arrived. */
export const payQuery = (token: string, outTradeId: string) =>
  apiGet<{ status: 0 | 1 }>('/pay/query', { token, outTradeId })
