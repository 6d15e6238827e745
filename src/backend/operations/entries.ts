import { orGone } from '../answers'
import { apiGet, apiPost } from '../request'
import type { ExtJson, Id, Page, Paging } from './records'

/** Something people can hand in an entry to: a questionnaire, a feedback form, an application. */
export interface EntryItem {
  id: number
  title: string
  content?: string
  descript?: string
  pic?: string
  pics?: string
  status?: number
  numberJoined: number
  createTime?: string
  dateEnd?: string
}

/** Makes an item, or changes what is sent of the one with that id. */
export const yuyueItemPublish = (form: {
  token: string
  id?: Id
  categoryId?: Id
  title?: string
  content?: string
  descript?: string
  pics?: string
  status?: number
  dateBeginStr?: string
  dateEndStr?: string
  isMemberLimit?: boolean
  limitUserTotal?: number
  /** Names a new item: sent again, it is the same one. */
  once?: string
}) => apiPost<{ id: number }>('/yuyue/publish', form)
export const yuyueItems = (
  form: Paging & { token?: string; categoryId: Id; orderBy?: string; my?: boolean },
) => apiPost<Page<EntryItem>>('/yuyue/items', form)
export const yuyueItemDetail = (id: Id, token = '') =>
  apiGet<{ info: EntryItem; extJson?: ExtJson }>('/yuyue/info', { id, token })
export const yuyueItemDelete = (token: string, id: Id) =>
  orGone(apiPost('/yuyue/del', { token, id }))

export interface Entry {
  id: number
  yuyueId: number
  uid?: number
  /** 1 waiting, 2 served. */
  status: number
  remark?: string
  dateAdd?: string
  extJson?: ExtJson
}

/** Hands in an entry; the answers travel as JSON. */
export const yuyueJoin = (form: {
  token?: string
  yuyueId: Id
  extJsonStr: string
  remark?: string
  /** Names the entry: sent again, it takes its own place. */
  once?: string
}) => apiPost('/yuyue/join', form)
export const yuyueMyJoinLogs = (form: Paging & { token: string; yuyueId?: Id }) =>
  apiPost<Page<Entry>>('/yuyue/join/list', form)
