import { answered, isOk, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleCreateV2,
  cmsArticleDetail,
  type ArticleDetail,
  type ArticleForm,
  type Id,
} from '@/backend/operations'
import { store } from '@/session/store'
import { oneByOne } from '@/text/oneByOne'

export type Change = Omit<ArticleForm, 'id' | 'token'>

/**
 * Changes some fields of an article; all others stay as they are stored. A change that depends on what
 * is stored is a function: it gets the article read afresh, and undefined from it writes nothing.
 * Changes of one article run one after the other. Never rejects: the answer is that of the write, or
 * of the read when that was refused.
 */
export const rewrite = (
  id: Id,
  change: Change | ((stored: ArticleDetail) => Change | undefined),
  token: string = store.token,
): Promise<ApiResponse> => {
  const run = oneByOne(`article|${id}`, () => answered(write(id, change, token)))
  running.add(run)
  void run.finally(() => running.delete(run))
  return run
}

const running = new Set<Promise<unknown>>()

/**
 * Resolves when the changes on their way have arrived, so that a list read next shows them: a page
 * that closes sends its last ones just then. Without a network it doesn't wait for long.
 */
export async function changesSaved(): Promise<void> {
  const pause = (time: number) => new Promise((done) => setTimeout(done, time))
  await pause(0)
  if (running.size) await Promise.race([Promise.all(running), pause(3000)])
}

async function write(
  id: Id,
  change: Change | ((stored: ArticleDetail) => Change | undefined),
  token: string,
): Promise<ApiResponse> {
  if (typeof change !== 'function') return cmsArticleCreateV2({ ...change, token, id })
  const read = await cmsArticleDetail(id, token)
  if (!isOk(read)) return read
  const fields = change(read.data)
  return fields ? cmsArticleCreateV2({ ...fields, token, id }) : read
}
