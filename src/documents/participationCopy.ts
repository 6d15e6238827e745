import { answered, isNone, isOk } from '@/backend/answers'
import { anonymousUserInfo, cmsArticlesV3, type Article, type Id } from '@/backend/operations'
import { writeAudio } from '@/records/audioLink'
import { JOINED, withoutPlace } from '@/records/cloudFolders'
import type { KindName } from '@/records/documentKinds'
import { newRecord } from '@/records/newRecord'
import { store } from '@/session/store'
import { sharedPath } from './shareLink'

export interface VisitedDocument {
  id: Id
  /** Whose it is. */
  uid: Id
  title: string
  keywords: string
  kind: KindName
  modeId: Id
  /** Third field of the copy's `audio`. */
  parentId: Id
  /** Where the copies are filed. */
  categoryId: Id
  descript?: string
  /** The page that opens the document, as it was opened. */
  address: string
}

/**
 * Files somebody else's document among the visitor's own records, once. Runs beside the loading;
 * nothing depends on it.
 */
export async function participationCopy(document: VisitedDocument): Promise<void> {
  const { id, uid: owner, title, keywords, categoryId, descript = '更新', address } = document
  const { token, uid } = store
  const found = await cmsArticlesV3({
    token,
    uid,
    orderBy: 'newer',
    keywordsLike: String(id),
    page: 1,
    pageSize: 100,
  })
  // The search also finds longer ids that contain this one. A copy may lie in a folder by now.
  const isCopy = (record: { keywords: string }) =>
    withoutPlace(record.keywords).split(',').at(-1) === String(id)
  if (!isNone(found) && !(isOk(found) && !found.data.result.some(isCopy))) return
  const known = await answered(anonymousUserInfo(owner))
  await newRecord('author', {
    categoryId,
    title: title + JOINED,
    keywords: `${withoutPlace(keywords)},${id}`,
    audio: writeAudio(document, sharedPath(address)),
    descript,
    author: isOk(known) ? known.data.userInfo.nick : '',
  })
}

/** Files an open document of somebody else among the visitor's records; nothing waits for it. */
export function visit(
  { id, uid, title, keywords }: Pick<Article, 'id' | 'uid' | 'title' | 'keywords'>,
  place: Omit<VisitedDocument, 'id' | 'uid' | 'title' | 'keywords'>,
) {
  participationCopy({ id, uid, title, keywords, ...place }).catch(() => {})
}
