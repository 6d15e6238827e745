import { answered, isNone, isOk } from '@/backend/answers'
import { jsonListV2 } from '@/backend/operations'
import { purse, readPurse } from '@/session/purse'
import { store } from '@/session/store'
import { ownTenant, projectEdition } from '@/settings/settings'
import { USAGE } from '@/shop/core/answerUsage'

/**
 * Whether an assistant may be asked: with points, and the first time without any. The back end decides in the
 * end; asking here first leaves the words where they were typed.
 */
export async function mayAsk(): Promise<boolean> {
  if (purse.score > 0 || ownTenant === projectEdition) return true
  const answer = await answered(readPurse())
  // Without a network the question waits for it.
  if (!isOk(answer) || purse.score > 0) return true
  const { token, uid } = store
  return isNone(await answered(jsonListV2({ token, type: USAGE, refId: uid })))
}
