import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticlesV3, yuyueItemDetail, type Article, type Id } from '@/backend/operations'
import { readAll } from '@/backend/readAll'
import { changesSaved } from '@/records/rewrite'
import { store } from '@/session/store'
import type { Requirements } from '../requirements'

/** What people can apply for, with its agreement and what it asks for; undefined after telling why not. */
export async function readItem(id: Id) {
  const answer = await answered(yuyueItemDetail(id, store.token))
  if (!isOk(answer)) return void showRefusal(answer)
  const { info, extJson = {} } = answer.data
  const requirements: Requirements = Object.entries(extJson).map(([name, value]) => [
    name,
    String(value),
  ])
  return { title: info.title, content: info.content ?? '', requirements }
}

/** All that the user has made; undefined after telling why it can't be read. */
export async function readOwnWork(): Promise<Article[] | undefined> {
  await changesSaved()
  const { token, uid } = store
  return readAll((size) => cmsArticlesV3({ orderBy: 'newer', token, uid, ...size }))
}
