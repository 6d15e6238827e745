import { onMounted } from 'vue'
import { parseAudio } from '@/records/audioLink'
import { modeIds } from '@/settings/catalogue'
import { useSheetAi } from '@/sheets/fill/useSheetAi'
import type { Combination } from '@/documents/useCombination'

/**
 * In one way of thinking a new document gets its heads by itself: the first sheet nine that the AI finds
 * close to the topic, the second nine that have nothing to do with it.
 */
export function useFirstHeads({ opened, param, cells, isUntouched }: Combination) {
  // By its own record: a link names whatever way of thinking it likes, and the answers cost points.
  const { modeId } = parseAudio(opened.value?.article.audio)
  const isWanted = Number(modeId) === modeIds.topicFirst && isUntouched.value
  const [close, far] = [0, 1].map((group) =>
    useSheetAi({
      sheet: () => cells.groups.value[group]![0]!,
      store: () => cells.store.value!,
      about: () => param.value!,
      byItself: true,
    }),
  )
  onMounted(async () => {
    if (!isWanted || !cells.groups.value[0]?.[0]) return
    if (cells.groups.value[1]?.[0]) await far!.putUnrelated()
    await close!.fillHeads()
  })
}
