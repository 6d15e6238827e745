import { relaunch } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

/** What a game finds when its player came from a conversation, and what it leaves for that. */
export const FROM = 'from_flow_info'
export const PICTURE = 'game_mascot_image'

interface Visit {
  fromFlow?: boolean
  cateId: number | string
  id: number | string
  timestamp: number
}

/** A visit that began longer ago has ended on its own. */
const LONGEST = 4 * 3600_000

/** Brings the player back to the conversation that led here, with the card; false when none did. */
export function backToFlow(card: string, now = Date.now()): boolean {
  const visit = getStorage<Visit>(FROM)
  if (!visit || !visit.fromFlow || now - visit.timestamp >= LONGEST) return false
  if (card) setStorage(PICTURE, card)
  removeStorage(FROM)
  relaunch('/pages/flow/flow', { cateId: visit.cateId, id: visit.id })
  return true
}
