// Ready texts for the columns of a flow sheet: nothing is asked of the AI but a tag, nothing is paid.
import { readTag } from '@/ai/rulerLibrary'
import { isOk } from '@/backend/answers'
import type { ArticleQuery } from '@/backend/operations'
import { libraryContent, tenantArticle, tenantArticles } from '@/backend/tenants'
import { categoryIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { hexagramTenant, libraryTenant } from '@/settings/settings'
import { draw } from '@/text/draw'
import { textCell } from '../core/cellHtml'
import { hexagramColumns, type ColumnText } from './hexagram'

/** Later articles of the library are no material for sheets. */
const LIBRARY_END = '2024-07-08'
const MOST_ARTICLES = 6

/** So many articles of another tenant, each drawn once; none when the tenant doesn't answer. */
async function drawArticles(tenant: string, query: ArticleQuery, count: number) {
  const answer = await tenantArticles(tenant, { page: 1, ...query })
  const drawn = draw(isOk(answer) ? answer.data.result : [], count)
  const read = await Promise.all(drawn.map(({ id }) => tenantArticle(tenant, id)))
  return read.filter((article) => isOk(article)).map(({ data }) => data.info)
}

/** Articles of the library that fit a topic, one for each column. */
export async function getCreateList(topic: string): Promise<ColumnText[]> {
  const { checkTxt } = await import('@/ai/promptLibrary')
  const tagsLike = readTag(await checkTxt(topic))
  const categoryId = globalData.kaiweiCate
  const query = { categoryId, tagsLike, pageSize: 1000, dateAddEnd: LIBRARY_END }
  const articles = await drawArticles(libraryTenant, query, MOST_ARTICLES)
  return articles.map((article) => ({
    head: textCell(article.title),
    flow: `<p>${libraryContent(article)}</p>`,
  }))
}

/** One of the hexagrams, with one of its six lines. */
export async function getYao(): Promise<ColumnText[]> {
  const query = { categoryId: categoryIds.hexagrams, orderBy: 'older', pageSize: 64 } as const
  const [article] = await drawArticles(hexagramTenant, query, 1)
  return article ? hexagramColumns(article.content ?? '', Math.floor(Math.random() * 6)) : []
}
