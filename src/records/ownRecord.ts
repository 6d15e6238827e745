import { asAnswer, rowsOf, type ApiResponse } from '@/backend/answers'
import { cmsArticlesV3, type Article, type ArticleQuery } from '@/backend/operations'
import { store } from '@/session/store'
import { withoutPlace } from './cloudFolders'

/**
 * The person's own record with just these keywords, also when it was put into a folder since; none
 * that lies in the recycle bin.
 */
export function ownRecord(
  keywords: string,
  place: Pick<ArticleQuery, 'categoryId' | 'descript' | 'audio' | 'orderBy'>,
): Promise<ApiResponse<Article | undefined>> {
  const { token, uid } = store
  const query = { token, uid, ...place, keywordsLike: keywords, page: 1, pageSize: 100 }
  const isIt = (record: Article) => withoutPlace(record.keywords) === keywords
  return asAnswer(rowsOf(cmsArticlesV3(query)).then((records) => records.find(isIt)))
}
