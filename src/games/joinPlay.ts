/*
 * Keeps records beside a shared play, in one category and tied to it by its id. joinPlay hands
 * fileJoined a test that recognises such a record and a function that describes a new one.
 * relaxRecord does its own search and makes a record only when the search says that there is none.
 */
import { answered, isNone, isOk } from '@/backend/answers'
import { cmsArticlesV3, type Article, type Id } from '@/backend/operations'
import { JOINED } from '@/records/cloudFolders'
import { fileJoined } from '@/records/joinedRecord'
import { marks } from '@/records/marks'
import { newRecord } from '@/records/newRecord'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { oneByOne } from '@/text/oneByOne'
import type { Play } from './playRecord'

const categoryId = globalData.gameCID.energyChainRecords

/** Files somebody else's play among the visitor's own, once, so that they find it again. */
export function joinPlay({ id, info }: Play, address: string): Promise<void> {
  const isIt = (record: Article) => record.categoryId === categoryId
  // The play must have been loaded: without its info this line throws.
  const { title, income } = info!
  return fileJoined({ id, address, isIt }, () => ({
    categoryId,
    title: title + JOINED,
    keywords: String(id),
    income,
    descript: '游戏',
  }))
}

/** The quiet corner of a shared play: each of its players has their own. */
export const relaxRecord = (play: Play): Promise<Id | undefined> =>
  oneByOne(`relax|${play.id}`, async () => {
    const { token, uid } = store
    // The same text goes into the new record's address, so that the next search finds it.
    const address = String(play.id)
    const query = { categoryId, address, uid, token, page: 1, pageSize: 1 }
    const found = await answered(cmsArticlesV3(query))
    if (isOk(found)) return found.data.result[0]?.id
    // A search that failed doesn't prove that there is no record; making one here could leave a
    // second.
    if (!isNone(found)) return undefined
    const made = await newRecord('author', {
      categoryId,
      address,
      title: '心理松弛',
      income: 'relax',
      descript: marks.part,
      keywords: ',',
      author: '0',
      audio: '0',
      tags: '0',
    })
    return isOk(made) ? made.data.id : undefined
  })
