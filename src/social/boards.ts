import type { Id } from '@/backend/operations'
import { isNamedOn } from '@/session/isNamedOn'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { feedBackAdminUids } from '@/settings/settings'

/** Lists who looks after the boards for which the deployment names nobody. */
const READERS = 1028

/** Whether this person reads what everybody writes on a board; all others read their own. */
export const readsBoard = async (board: Id): Promise<boolean> =>
  Number(board) === globalData.feedBackCateId
    ? feedBackAdminUids.includes(store.uid)
    : isNamedOn(READERS)
