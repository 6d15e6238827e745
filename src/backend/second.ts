import { http, type HttpOptions } from '@/platform/http'
import { getStorage } from '@/platform/storage'
import { QUICK_API_BASE_URL } from '@/settings/settings'
import type { ExtJson, Id } from './operations'

/** What an operation of the second back end gives: 0 on success, 404 for nothing found. */
export interface QuickAnswer<T = unknown> {
  code: number
  data?: T
  msg?: string
}

/**
 * Sends one call to the second back end. Served calls resolve with the operation's own answer, all
 * others with what came, so that a reader of `code` sees a failure.
 */
export async function quickApiRequest<T = unknown>(
  path: string,
  withTenant: boolean,
  method: 'get' | 'post',
  data: object = {},
  extraHeaders: Record<string, string> = {},
): Promise<QuickAnswer<T>> {
  const saved = getStorage<{ accessToken?: string }>('lifeData')
  const address = path.startsWith('http')
    ? path
    : `${QUICK_API_BASE_URL}${withTenant ? '/' : ''}${path}`
  const headers = { 'x-access-token': (saved && saved.accessToken) || '', ...extraHeaders }
  const options: HttpOptions =
    method === 'get'
      ? { method: 'GET', headers, form: data as HttpOptions['form'] }
      : { method: 'POST', headers, json: data }
  const { data: body } = await http(address, options)
  const envelope = body as { code?: number; result?: QuickAnswer<T> } | null
  return envelope?.code === 0 && envelope.result ? envelope.result : (body as QuickAnswer<T>)
}

const send = <T>(name: string, form: object) =>
  quickApiRequest<T>(`/quickApi/${name}`, false, 'post', form)

/** Signs in there with the login of the main back end. */
export const loginUser = (form: { uid: Id; token: string }) =>
  send<{ token: string }>('quickLoginUser', form)
export const registerUser = (form: {
  uid: Id
  account_id: Id
  status: 1
  type: 0
  phone: string
  account: string
  password: string
  nickname: string
  avatar_url?: string
  sub_main: string
}) => send('quickRegisterUser', form)

/** A token of the agent platform, or null when none is given. */
export async function getCozeAccessToken(botId: string, uid: Id): Promise<string | null> {
  const answer = (await send('quickCozeToken', { bot_id: botId, uid })) as QuickAnswer & {
    token?: { access_token?: string }
  }
  return (answer.code === 0 && answer.token?.access_token) || null
}
export const setCozeKeyConfig = (form: {
  id?: Id
  phone: string
  realname: string
  hosted_uid: Id
  appId: string
  keyid: string
  privateKey: string
}) => send('quickSetCozeConfig', form)
export const setCozeKeyConfigBotItem = (form: {
  id?: Id
  bot_id: string
  key_id: Id
  bot_name: string
}) => send('quickSetCozeConfigBotItem', form)

/** Changes the user's points; a negative `score` takes some away. */
export const hostedAdjustUserScore = (form: {
  uid: Id
  score: number
  remark: string
  subDomain: string
}) => send('hostedAdjustUserScore', form)

export interface QuickRecord<T = ExtJson> {
  id: number
  content: T
}

/** Creates a record without `id`, rewrites it with one. */
export const quickSetJson = (form: {
  id?: Id
  hosted_uid: Id
  type: string
  ref_id: Id
  content: object
  domain: string
}) => send<QuickRecord>('quickSetJson', form)
/** 404: there is none. */
export const quickGetJsonList = <T = ExtJson>(form: { type: string; ref_id: Id; domain: string }) =>
  send<QuickRecord<T>[]>('quickGetJsonList', form)
