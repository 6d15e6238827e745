/*
 * Asks for one page of the signed-in user's records, then drops from the answer whatever lies
 * outside the days.
 */
import { rowsOf } from '@/backend/answers'
import { cmsArticlesV3, type Article, type ArticleQuery } from '@/backend/operations'
import { store } from '@/session/store'
import { isWithin, serviceDays, type Days } from './months'

/** The user's own records of some days, the newest first. */
export async function madeOn(days: Days, query: ArticleQuery): Promise<Article[]> {
  const { token, uid } = store
  // The query is spread first, so its own page or order gives way to these.
  const form = { ...query, ...serviceDays(days), orderBy: 'newer', page: 1, token, uid } as const
  return (await rowsOf(cmsArticlesV3(form))).filter(isWithin(days))
}
