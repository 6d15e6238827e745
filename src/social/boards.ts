import { answered, isOk } from '@/backend/answers'
import { cmsPage, type Id } from '@/backend/operations'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { feedBackAdminUids } from '@/settings/settings'

/** Lists who looks after the boards for which the deployment names nobody. */
const READERS = 1028

/** Whether this person reads what everybody writes on a board; all others read their own. */
export async function readsBoard(board: Id): Promise<boolean> {
  if (!store.uid) return false
  if (Number(board) === globalData.feedBackCateId) return feedBackAdminUids.includes(store.uid)
  const page = await answered(cmsPage(READERS))
  return isOk(page) && page.data.info.content.split(/\D+/).includes(store.uid)
}
