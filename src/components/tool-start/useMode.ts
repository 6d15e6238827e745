import { computed, ref, shallowRef } from 'vue'
import { openPage } from '@/platform/pages'
import { readMode, type StartingPoint } from '@/records/startingPoint'

export interface StartLink {
  text: string
  act: () => unknown
}

/**
 * A way of thinking that has a beginning of its own, for a `<ToolStart>`: between its lesson and what was
 * written with it stand the links that only this one has.
 */
export function useMode(modeId: number, parentId: number, own: StartLink[] = []) {
  const cateId = String(parentId)
  const mode = shallowRef<StartingPoint>()
  const hasFailed = ref(false)

  async function load() {
    hasFailed.value = false
    mode.value = await readMode(String(modeId), cateId).catch(() => undefined)
    hasFailed.value = !mode.value
  }
  void load()

  const links = computed((): StartLink[] => {
    const id = mode.value?.helpid
    const lesson = { text: '教学', act: () => openPage('pages/help/detail', { id, cateId }) }
    const records = () => openPage('pages/modeRecords/index', { id: modeId, cateId })
    return [...(id ? [lesson] : []), ...own, { text: '思考记录', act: records }]
  })
  return { mode, hasFailed, load, links }
}
