import { apiGet, request } from '../request'
import type { Id } from './records'

/** One value of the system's settings. */
export const queryConfigValue = (key: string) => apiGet<string>('/config/value', { key })
export const queryConfigBatch = (keys: string) =>
  apiGet<{ key: string; value: string }[]>('/config/values', { keys })

export interface Banner {
  picUrl: string
  linkUrl: string
}

/** 700: no banner of that type. */
export const banners = (form: { type: string }) => apiGet<Banner[]>('/banner/list', form)

export interface Region {
  id: number
  name: string
}

export const province = () => request<Region[]>('/common/region/v2/province', false, 'get')
/** The regions inside one. */
export const nextRegion = (pid: Id) =>
  request<Region[]>('/common/region/v2/child', false, 'get', { pid })
