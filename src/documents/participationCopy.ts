import { answered, isOk } from '@/backend/answers'
import { anonymousUserInfo, type Article, type Id } from '@/backend/operations'
import { writeAudio } from '@/records/audioLink'
import { JOINED, withoutPlace } from '@/records/cloudFolders'
import type { KindName } from '@/records/documentKinds'
import { fileJoined } from '@/records/joinedRecord'
import { marks } from '@/records/marks'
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
export const participationCopy = (document: VisitedDocument): Promise<void> =>
  fileJoined(document, async () => {
    const { id, uid, title, keywords, categoryId, descript = marks.normal, address } = document
    const known = await answered(anonymousUserInfo(uid))
    return {
      categoryId,
      title: title + JOINED,
      keywords: `${withoutPlace(keywords)},${id}`,
      audio: writeAudio(document, sharedPath(address)),
      descript,
      author: isOk(known) ? known.data.userInfo.nick : '',
    }
  })

/** Files an open document of somebody else among the visitor's records; nothing waits for it. */
export function visit(
  { id, uid, title, keywords }: Pick<Article, 'id' | 'uid' | 'title' | 'keywords'>,
  place: Omit<VisitedDocument, 'id' | 'uid' | 'title' | 'keywords'>,
) {
  participationCopy({ id, uid, title, keywords, ...place }).catch(() => {})
}
