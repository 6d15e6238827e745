import { rowsOf } from '@/backend/answers'
import { cmsArticlesV3, type Article } from '@/backend/operations'
import { readPageText } from '@/backend/pageText'
import { store } from '@/session/store'
import { coachBases } from '@/settings/deployment'
import { parseKinds } from './coachKinds'

/** The page that lists the kinds of certificates with their pictures. */
export const certKindsPageId = 12

export const readKinds = () => readPageText(certKindsPageId).then(parseKinds)

/** The article that lets somebody issue certificates; the newest counts. Undefined for who has none. */
export async function readIssuer(uid: number): Promise<Article | undefined> {
  const articles = cmsArticlesV3({
    token: store.token,
    keywords: String(uid),
    categoryId: coachBases.categoryId,
    orderBy: 'newer',
    page: 1,
    pageSize: 1,
  })
  return (await rowsOf(articles))[0]
}
