import { computed } from 'vue'
import { useAnswer } from '@/backend/useAnswer'
import { openPage } from '@/platform/pages'
import { readMode } from '@/records/startingPoint'

export interface StartLink {
  text: string
  act: () => unknown
}

/**
 * A way of thinking that has a beginning of its own, for a `<ToolStart>`: between its lesson and what was
 * written with it stand the links that only this one has. What is begun among the latter is as private as here.
 */
export function useMode(modeId: number, parentId: number, own: StartLink[] = [], isPrivate?: true) {
  const cateId = String(parentId)
  const { value: mode, problem, load } = useAnswer(() => readMode(String(modeId), cateId))
  void load()

  const links = computed((): StartLink[] => {
    const id = mode.value?.helpid
    const lesson = { text: '教学', act: () => openPage('pages/help/detail', { id, cateId }) }
    const records = () => openPage('pages/modeRecords/index', { id: modeId, cateId, isPrivate })
    return [...(id ? [lesson] : []), ...own, { text: '思考记录', act: records }]
  })
  return { mode, problem, load, links }
}
