import { http, type HttpOptions } from '@/platform/http'
import type { AdminRight } from '@/settings/deployment'
import { ADMIN_BASE_URL, CMS_BASE_URL } from '@/settings/settings'
import { answerIn, orGone } from './answers'
import type {
  Article,
  Certificate,
  Entry,
  Goods,
  Id,
  Order,
  OrderDetail,
  OrderGoods,
  Organisation,
  Page,
  Paging,
  RefundCase,
} from './operations'

/**
 * Sends one call as an administrator, also such as have no function here. `xtoken` lives in the page
 * that fetched it and nowhere else.
 */
export async function adminRequest<T>(
  path: string,
  xtoken: string,
  form: object,
  method: 'GET' | 'POST' = 'POST',
) {
  const answer = await http(path.startsWith('http') ? path : `${ADMIN_BASE_URL}${path}`, {
    method,
    headers: { 'X-Token': xtoken },
    form: form as HttpOptions['form'],
  })
  return answerIn<T>(answer)
}

/**
 * Exchanges a login for a token of the administration, refused for most people. Where it isn't good for
 * everything, the answer names the rights.
 * Pages take `adminSession`.
 */
export const getXtoken = (form: { token: string }) =>
  adminRequest<{ token: string; uid?: number; rights?: AdminRight[] }>('/login/token', '', form)

export const delArticle = (xtoken: string, form: { id: Id }) =>
  orGone(adminRequest(`${CMS_BASE_URL}hostedUser/newsList/del`, xtoken, form))
export const addUser = (
  xtoken: string,
  form: { nick: string; mobile: string; xiaoqu: string; pwd: string; remark: string },
) => adminRequest<{ id: number }>('/user/apiExtUser/addNewUser', xtoken, form)
export const modifyUser = (
  xtoken: string,
  form: { id: Id; nick?: string; remark?: string; grade?: number },
) => adminRequest('/user/apiExtUser/modify', xtoken, form)

interface OrderQuery extends Paging {
  goodsId?: Id
  status?: Id
  refundStatus?: Id
  isPay?: 1
  dateAddBegin?: string
  dateAddEnd?: string
}

/** An order as administrators see it. */
export interface ManagedOrder extends Order {
  remarkAdmin: string
  goodsList?: OrderGoods[]
}

export interface AdminOrderDetail {
  order: ManagedOrder & { payNumber?: string }
  goodsList: OrderGoods[]
  /** The receiver and the parcel. */
  apiExtOrderLogistics: NonNullable<OrderDetail['logistics']>
  refundApplies: RefundCase[]
  logisticsTraces?: OrderDetail['logisticsTraces']
}

export const orderList = (xtoken: string, form: OrderQuery) =>
  adminRequest<Page<ManagedOrder>>('/user/apiExtOrder/list', xtoken, form)
export const orderRemark = (xtoken: string, form: { id: Id; remarkAdmin: string }) =>
  adminRequest('/user/apiExtOrder/remarkAdmin', xtoken, form)
/** One order; here the id comes first. */
export const orderDetail = (id: Id, xtoken: string) =>
  adminRequest<AdminOrderDetail>('/user/apiExtOrder/detail', xtoken, { id }, 'GET')
/** Ships an order; `maskMobile` are the last four digits of the receiver's number. */
export const fahuo = (
  xtoken: string,
  form: { id: Id; expressCompanyId: Id; number: string; maskMobile: string },
) => adminRequest('/user/apiExtOrder/fahuo', xtoken, form)
/** Decides an order's open after-sale case: `agree` gives the money back, or sends the goods once more. */
export const refundDecide = (xtoken: string, form: { id: Id; agree: boolean }) =>
  adminRequest('/user/apiExtOrder/refundDecide', xtoken, form)
export const goodsList = (xtoken: string, form: Paging & { categoryIdSel: Id }) =>
  adminRequest<Page<Goods>>('/user/apiExtShopGoods/list', xtoken, form)
/** A payment of any user, with who paid. */
export interface UserPayment {
  id: number
  uid: number
  /** In yuan. */
  money: number
  /** 1 once it has arrived. */
  status: number
  dateAdd: string
  payName: string
  nick: string
  mobile: string
  /** JSON of what was paid for. */
  nextAction: string
}

export const userPayList = (
  xtoken: string,
  form: Paging & { dateAddBegin?: string; dateAddEnd?: string },
) => adminRequest<Page<UserPayment>>('/user/apiExtUserPay/list', xtoken, form)

/** The entries handed in to an item, by everybody. */
export const yuyueList = (
  xtoken: string,
  form: Paging & { yuyueId?: Id; status?: number; remark?: string; dateAddBegin?: string },
) => adminRequest<Page<Entry>>('/user/yuyueJoin/list', xtoken, form)
/** One entry; here the id comes first. */
export const yuyueInfo = (id: Id, xtoken: string) =>
  adminRequest<{ info: Entry; extJson: Record<string, string> }>(
    '/user/yuyueJoin/info',
    xtoken,
    { id },
    'GET',
  )
/** Accepts a waiting entry, refuses it, or takes it away; the same decision twice does no harm. */
export const acceptEntry = (xtoken: string, id: Id) =>
  adminRequest('/user/yuyueJoin/servered', xtoken, { id })
export const refuseEntry = (xtoken: string, id: Id) =>
  adminRequest('/user/yuyueJoin/cancel', xtoken, { id })
export const deleteEntry = (xtoken: string, id: Id) =>
  orGone(adminRequest('/user/yuyueJoin/del', xtoken, { id }))

export interface CertificateForm {
  certName: string
  certNo: string
  name: string
  idcard: string
  /** Its holder; for an accepted entry that is who handed it in. */
  uid: Id
  /** The issuer's article. */
  prize: Id
  cover: number
  speciality: number
  type: string
  stamp: 1
  logo: 1
  sex: 1
  grade: 0
  /** The accepted entry, which gets one certificate only. */
  entryId?: Id
}

export const addCertificate = (xtoken: string, form: CertificateForm) =>
  adminRequest<{ id: number }>('/user/makerCertificate/add', xtoken, form)
export const listCertificates = (xtoken: string, form: Paging & { certName: string }) =>
  adminRequest<Page<Certificate>>('/user/makerCertificate/list', xtoken, form)
export const deleteCertificate = (xtoken: string, id: Id) =>
  orGone(adminRequest('/user/makerCertificate/del', xtoken, { id }))

/** Lets somebody use the administration in a role. */
export const appointStaff = (
  xtoken: string,
  form: { isSuperAdmin: false; uid: Id; username: Id; realname: string; roleIds: number },
) => adminRequest('/user/admin/save', xtoken, form)

/** Articles of any user, newest first. */
export const findArticles = (
  xtoken: string,
  form: Paging & { keywords: Id; categoryId: Id; orderBy: 'newer' },
) => adminRequest<Page<Article>>('/user/apiExtNews/list', xtoken, form)
/** Writes an article in somebody's name; with an `id` it changes the fields sent. */
export const saveArticle = (
  xtoken: string,
  form: Partial<
    Pick<Article, 'title' | 'categoryId' | 'descript' | 'content' | 'keywords' | 'tags' | 'pic'>
  > & { id?: Id; uid?: Id; extJsonStr?: string },
) => adminRequest<{ id: number }>('/user/apiExtNews/save', xtoken, form)

/** An organisation with its size and who administers it. */
export interface ListedOrganisation extends Organisation {
  adminUid: number
  dateAdd: string
  members: number
  adminNick: string
  adminMobile: string
}

export const organizeInfoList = (xtoken: string, form: Paging) =>
  adminRequest<Page<ListedOrganisation>>('/user/organizeInfo/list', xtoken, form)
