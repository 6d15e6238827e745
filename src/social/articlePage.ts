import type { Article, Id } from '@/backend/operations'
import type { QueryInput } from '@/platform/pages'
import { globalData } from '@/settings/globalData'

/** Where people write posts to the makers and to each other. */
export const boards = [globalData.feedBackCateId, globalData.raceFeedBackCateId]

type Published = { id: Id } & Partial<Pick<Article, 'categoryId' | 'keywords'>>

/** The page on which everybody reads a published article, at its comments when asked for. */
export function articlePage(
  { id, categoryId = 0, keywords = '' }: Published,
  atComments = false,
): { path: string; query: QueryInput } {
  const query = atComments ? { id, bottom: 1 } : { id }
  if (boards.includes(categoryId)) return { path: 'pages/post/detail', query }
  if (keywords.includes('招聘信息')) return { path: 'pages/help/detail', query: { id, cateId: 0 } }
  if (/我的作品|报告|短视频/.test(keywords)) return { path: 'pages/wenDetail/index', query }
  return { path: 'pages/ping/index', query: { id } }
}
