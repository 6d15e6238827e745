import { dataOf } from '@/backend/answers'
import { cmsArticlesV3, yuyueItemDetail, type Article, type Id } from '@/backend/operations'
import { readAll } from '@/backend/readAll'
import { changesSaved } from '@/records/rewrite'
import { store } from '@/session/store'
import type { Requirements } from '../requirements'

/** What people can apply for, with its agreement and what it asks for. */
export async function readItem(id: Id) {
  const { info, extJson = {} } = await dataOf(yuyueItemDetail(id, store.token))
  const requirements: Requirements = Object.entries(extJson).map(([name, value]) => [
    name,
    String(value),
  ])
  return { title: info.title, content: info.content ?? '', requirements }
}

/** All that the user has made. */
export async function readOwnWork(): Promise<Article[]> {
  await changesSaved()
  const { token, uid } = store
  return readAll((size) => cmsArticlesV3({ orderBy: 'newer', token, uid, ...size }))
}
