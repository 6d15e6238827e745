import { answered, isNone, isOk } from '@/backend/answers'
import { cmsArticlesV3, type Id } from '@/backend/operations'
import { JOINED } from '@/records/cloudFolders'
import { newRecord } from '@/records/newRecord'
import { ownRecord } from '@/records/ownRecord'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { oneByOne } from '@/text/oneByOne'
import type { Play } from './playRecord'

const categoryId = globalData.gameCID.energyChainRecords

/** Files somebody else's play among the visitor's own, once, so that they find it again. */
export const joinPlay = (play: Play): Promise<void> =>
  oneByOne(`join|${play.id}`, async () => {
    const keywords = String(play.id)
    const known = await ownRecord(keywords, { categoryId })
    if (!isOk(known) || known.data) return
    const { title, income } = play.info!
    await newRecord('author', {
      categoryId,
      title: title + JOINED,
      keywords,
      income,
      descript: '游戏',
    })
  })

/** The quiet corner of a shared play: each of its players has their own. */
export const relaxRecord = (play: Play): Promise<Id | undefined> =>
  oneByOne(`relax|${play.id}`, async () => {
    const { token, uid } = store
    const address = String(play.id)
    const query = { categoryId, address, uid, token, page: 1, pageSize: 1 }
    const found = await answered(cmsArticlesV3(query))
    if (isOk(found)) return found.data.result[0]?.id
    if (!isNone(found)) return undefined
    const made = await newRecord('author', {
      categoryId,
      address,
      title: '心理松弛',
      income: 'relax',
      descript: '二级',
      keywords: ',',
      author: '0',
      audio: '0',
      tags: '0',
    })
    return isOk(made) ? made.data.id : undefined
  })
