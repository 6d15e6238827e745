import { http, type HttpOptions } from '@/platform/http'
import { getStorage } from '@/platform/storage'
import {
  API_BASE_URL,
  CMS_BASE_URL,
  COMMON_BASE_URL,
  overseas,
  ownMerchant,
  ownTenant,
} from '@/settings/settings'
import { answerIn, isSignedOut, type ApiResponse } from './answers'

export type { ApiResponse }

export type Method = 'get' | 'post'

/** Fields of a call. Absent and undefined fields aren't sent, which is not the same as "". */
export type Fields = object

let apiBase = API_BASE_URL

/** Users abroad reach the services through a proxy; for the API service this lasts until the next start. */
function routed(path: string): string {
  if (!overseas.proxy || getStorage('app_api_route') !== 'global' || !getStorage('token'))
    return path
  if (overseas.apiDomain) apiBase = apiBase.replace(overseas.apiDomain, overseas.proxy)
  return overseas.contentDomain ? path.replace(overseas.contentDomain, overseas.proxy) : path
}

let tellEnd = (_token: string) => {}
/** Who hears of a token that the back end no longer knows: that login ended elsewhere. */
export const onEndedLogin = (hear: typeof tellEnd) => void (tellEnd = hear)

/** What guests may read too. */
const PUBLIC = '/cms/news/detail/v2'

/**
 * Sends one call to the back end. Resolves with whatever it answers, refusals too; rejects only when
 * no answer came. A full address is used as it is.
 */
export async function request<T = unknown>(
  path: string,
  withTenant: boolean,
  method: Method,
  data: Fields = {},
): Promise<ApiResponse<T>> {
  const target = routed(path)
  const address = target.startsWith('http')
    ? target
    : `${apiBase}${withTenant ? `/${ownTenant}` : ''}${target}`
  const answer = await http(address, {
    method: method === 'get' ? 'GET' : 'POST',
    form: data as HttpOptions['form'],
  })
  const heard = answerIn<T>(answer)
  const { token } = data as { token?: string }
  if (!token || !isSignedOut(heard)) return heard
  const asGuest = path.endsWith(PUBLIC)
    ? await request<T>(path, withTenant, method, { ...data, token: undefined })
    : heard
  if (asGuest.code === 0) return asGuest
  tellEnd(token)
  return heard
}

/** The current address of the API service under the app's own tenant, for addresses of pictures. */
export const apiAddress = (path: string) => `${apiBase}/${ownTenant}${path}`

export const apiGet = <T>(path: string, fields?: Fields) => request<T>(path, true, 'get', fields)
export const apiPost = <T>(path: string, fields?: Fields) => request<T>(path, true, 'post', fields)

/** The common service; its paths begin with the tenant or the merchant number. */
export const commonTenant = <T>(path: string, fields: Fields, method: Method = 'post') =>
  request<T>(`${COMMON_BASE_URL}${ownTenant}${path}`, false, method, fields)
export const commonMerchant = <T>(path: string, fields: Fields, method: Method = 'post') =>
  request<T>(`${COMMON_BASE_URL}${ownMerchant}${path}`, false, method, fields)

/** The content service, likewise. */
export const cmsTenant = <T>(path: string, fields: Fields, method: Method = 'post') =>
  request<T>(`${CMS_BASE_URL}${ownTenant}${path}`, false, method, fields)
export const cmsMerchant = <T>(path: string, fields: Fields, method: Method = 'post') =>
  request<T>(`${CMS_BASE_URL}${ownMerchant}${path}`, false, method, fields)
