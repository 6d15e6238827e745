import { http } from '@/platform/http'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { UTILITY_BASE_URL } from '@/settings/settings'

/** An answer of the makers' server; `code` 0 when it did what was asked. */
export interface MakerAnswer<Result> {
  code: number
  message: string
  result: Result
}

function parsed(result: unknown): unknown {
  if (typeof result !== 'string') return result
  try {
    return JSON.parse(result)
  } catch {
    return result
  }
}

/** Asks the makers' server; undefined when nobody answers. Some of its results come as JSON text. */
export async function askMaker<Result>(
  path: string,
  json: Record<string, unknown> = {},
): Promise<MakerAnswer<Result> | undefined> {
  const who = { subMain: globalData.subDomain, uid: store.uid, token: store.token }
  const answer = await http(`${UTILITY_BASE_URL}${path}`, { json: { ...who, ...json } }).catch(
    () => undefined,
  )
  const data = answer?.data as MakerAnswer<unknown> | undefined
  if (typeof data?.code !== 'number') return undefined
  return { code: data.code, message: data.message ?? '', result: parsed(data.result) as Result }
}
