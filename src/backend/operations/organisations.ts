import { cmsTenant, commonTenant } from '../request'
import type { Id, Page, Paging } from './records'

export interface Organisation {
  id: number
  /** The personal organisation is named after its user's id. */
  name: string
  /** "organize" marks a company, a key and an id with a comma between them a circle. */
  remark: string
  pic?: string
  adminUid?: number
  dateAdd?: string
  dateEnd?: string
}

export interface Member {
  uid: number
  isAdmin: boolean
  userInfo?: { uid: number; id: number; nick: string; avatarUrl?: string; mobile?: string }
}

/** `type` 0: founded by the user, 1: joined, absent: both. */
export const getmyGroup = (form: Paging & { token: string; type?: 0 | 1 }) =>
  cmsTenant<Page<Organisation>>('/organizeInfo/myOrganizeInfo', form)
export const createGroup = (form: { name: Id; priceId: number; token: string; remark?: string }) =>
  commonTenant<{ id: number }>('/organizeInfo/create', form)
/** Founds an organisation administered by the user; 41000: the name is taken. */
export const organizeCreateV2 = (form: { token: string; name: string; remark: string }) =>
  cmsTenant<{ id: number }>('/organizeInfo/createV2', form)
/**
 * 30000: the join key has expired. The key of a link makes nobody a member and names no organisation; with
 * `asGuest` no key does.
 */
export const joinGroup = (form: { joinKey: string; token: string; asGuest?: boolean }) =>
  cmsTenant<{ organizeId?: number } | null>('/organizeInfo/join', form)
/** The join key, good for that many minutes; `renew` makes a new one. */
export const getgroupKey = (organizeId: Id, minutes: number, renew: boolean, token: string) =>
  cmsTenant<string>('/organizeInfo/joinKey', { organizeId, minutes, renew, token }, 'get')
/** The lasting key that opens one document of the organisation to others. */
export const getNewsKey = (newsId: Id, organizeId: Id, minutes: number, token: string) =>
  cmsTenant<string>(
    '/organizeInfo/joinKey',
    { newsId, organizeId, minutes, renew: false, token },
    'get',
  )
export const getgroupDetail = (organizeId: Id, token: string) =>
  cmsTenant<{ organizeInfo: Organisation }>(
    '/organizeInfo/organizeDetail',
    { organizeId, token },
    'get',
  )

interface OrganisationForm {
  organizeId: Id
  token: string
}

export const getgroupMember = (form: OrganisationForm & Paging) =>
  cmsTenant<Page<Member>>('/organizeInfo/members', form)
export const modifyGroup = (
  form: OrganisationForm & { name?: string; remark: string; pic?: string },
) => cmsTenant('/organizeInfo/modify', form)
export const deleteGroup = (form: OrganisationForm) =>
  cmsTenant('/organizeInfo/deleteOrganize', form)
export const addAdmin = (form: OrganisationForm & { uid: Id; isAdmin: boolean }) =>
  cmsTenant('/organizeInfo/grantAdmin', form)
export const kickOne = (form: OrganisationForm & { uid: Id }) =>
  cmsTenant('/organizeInfo/kick', form)
export const exitGroup = (form: OrganisationForm) => cmsTenant('/organizeInfo/kickSelf', form)
/** The user's own name inside that organisation. */
export const changeNick = (form: OrganisationForm & { nick: string }) =>
  cmsTenant('/organizeInfo/nick', form)

export interface Notice {
  id: number
  title: string
  /** JSON text. */
  content: string
}
