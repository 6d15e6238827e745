/*
 * Sends requests to one service through `ask`, which reduces each answer to its result. A failed
 * request, an answer without data and a code other than 0 all come out as undefined, so callers
 * need no catch of their own.
 */
import { http } from '@/platform/http'
import { fiveElements } from '@/settings/tools'
import type { WuxingResult } from './result'

/** The service that reckons the five elements; undefined when it has no answer. */
async function ask<T>(path: string, json: object): Promise<T | undefined> {
  const answer = await http(`${fiveElements.address}${path}`, { json }).catch(() => undefined)
  const { code, result } = (answer?.data ?? {}) as { code?: number; result?: T }
  return code === 0 ? result : undefined
}

export const wuxingTest = (nickname: string, birthday: string) =>
  ask<string | number>('/wuxingTest', { nickname, birthday, user_id: fiveElements.uid })
export const wuxingTestResult = (id: string) => ask<WuxingResult>('/wuxingTestResult', { d_id: id })
export const casePcDetail = (contrast: string[]) =>
  ask<{ content: string }[] | ''>('/casePcDetail', { contrast })
