import { getStorage } from '@/platform/storage'
import { isStale } from '../answers'
import { commonMerchant, commonTenant, type ApiResponse } from '../request'
import type { Id, Page, Paging } from './records'

/** A record of the user's JSON store. */
export interface JsonRecord<T = unknown> {
  id: number
  type: string
  refId?: Id
  /** The value as text. */
  content: string
  /** The value as the back end returned it. */
  jsonData: T
  revision: number
  dateUpdate: string
}

const asText = (value: unknown): string => {
  if (value === null || value === undefined) return ''
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

function readRecord<T>(record: JsonRecord<T>) {
  record.jsonData = record.content as T
  record.content = asText(record.content)
}

/** 700: the user has no such record. */
export async function jsonListV2<T = unknown>(
  form: Paging & { token: string; type?: Id; refId?: Id; orderBy?: string },
): Promise<ApiResponse<Page<JsonRecord<T>>>> {
  const answer = await commonTenant<Page<JsonRecord<T>>>('/json/list', form)
  if (answer.code === 0 && Array.isArray(answer.data?.result)) {
    answer.data.result.forEach(readRecord)
  }
  return answer
}

/**
 * Creates a record without `id`, rewrites that one with it. `content` is JSON text. With the revision
 * that it grew from (0: there was none), 30000 and the stored record when there is something newer.
 */
export async function jsonSet(form: {
  token: string
  type: Id
  refId?: Id
  content: string
  id?: Id
  revision?: number
}) {
  const answer = await commonTenant<{ id: number }>('/json/set', form)
  if (isStale(answer)) readRecord(answer.data as unknown as JsonRecord)
  return answer
}
export const jsonDelete = (token: string, id: Id) => commonTenant('/json/delete', { token, id })

/** Keeps a text for some weeks. The token lets the back end guard keys that begin with an article's id. */
export const tempDataSetV2 = (key: Id, content: string) =>
  commonMerchant('/tempData/set', { key, content, token: getStorage<string>('token') })
export const tempDataGetV2 = (key: Id) =>
  commonMerchant<string>('/tempData/get', { key, token: getStorage<string>('token') }, 'get')
