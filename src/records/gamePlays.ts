import { ref } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsArticlesV3 } from '@/backend/operations'
import { onPageShow } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'

const KNOWN = 'hasPlays'

/**
 * Whether the person has played anything yet: until then no list of games shows. What the phone knows
 * counts at once, so that no tab moves away under a finger.
 */
export function useHasPlays() {
  const hasPlays = ref(!!store.uid && getStorage(KNOWN) === store.uid)
  onPageShow(async () => {
    const { token, uid } = store
    if (hasPlays.value || !token) return
    const categoryId = globalData.gameCID.gameRecords
    const answer = await answered(cmsArticlesV3({ token, uid, categoryId, page: 1, pageSize: 1 }))
    if (!isOk(answer) || uid !== store.uid) return
    setStorage(KNOWN, uid)
    hasPlays.value = true
  })
  return hasPlays
}
