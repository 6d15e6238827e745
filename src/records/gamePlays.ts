import { answered, isOk } from '@/backend/answers'
import { cmsArticlesV3 } from '@/backend/operations'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'

/** Whether the person has played anything yet: until then no list of games shows. */
export async function hasPlays(): Promise<boolean> {
  const { token, uid } = store
  if (!token) return false
  const categoryId = globalData.gameCID.gameRecords
  return isOk(await answered(cmsArticlesV3({ token, uid, categoryId, page: 1, pageSize: 1 })))
}
