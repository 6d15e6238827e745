import { http, type HttpOptions } from '@/platform/http'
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

/** Why the service behind the makers' server won't do it; each says so in its own place. */
export function reasonIn(result: unknown): string {
  const { message, msg, task } = (result ?? {}) as Record<string, unknown>
  const error = (task as { error?: unknown } | undefined)?.error
  const reason = message || msg || error || ''
  return typeof reason === 'string' ? reason : JSON.stringify(reason)
}

type Fields = Record<string, string | number | boolean | undefined>

async function ask<Result>(
  path: string,
  options: HttpOptions,
): Promise<MakerAnswer<Result> | undefined> {
  const answer = await http(`${UTILITY_BASE_URL}${path}`, options).catch(() => undefined)
  const data = answer?.data as Partial<MakerAnswer<unknown>> | undefined
  // Lists may come without a word on how it went.
  const code = data?.code ?? (data?.result && 0)
  if (typeof code !== 'number') return undefined
  // A refusal may come without one; an empty list reads as an empty record, too.
  const result = parsed(data!.result) ?? []
  return { code, message: data!.message || reasonIn(result), result: result as Result }
}

const who = () => ({ subMain: globalData.subDomain, uid: store.uid, token: store.token })

/** Asks the makers' server; undefined when nobody answers. Some of its results come as JSON text. */
export const askMaker = <Result>(path: string, json: Record<string, unknown> = {}) =>
  ask<Result>(path, { json: { ...who(), ...json } })

/** The same for lists of works and what is thrown away there: those are forms. */
export const askShelf = <Result>(path: string, fields: Fields = {}) =>
  ask<Result>(path, { form: { ...who(), ...fields } })
