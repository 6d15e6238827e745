import { computed, ref, shallowRef } from 'vue'
import { answered, isOk, NO_ANSWER } from '@/backend/answers'
import { jsonListV2, scoreLogs, type ScoreLog } from '@/backend/operations'
import { getJsonArrayByType } from '@/backend/userData'
import { toast } from '@/platform/dialogs'
import { readPurse } from '@/session/purse'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { ownTenant, projectEdition } from '@/settings/settings'
import { serviceTime } from '@/text/dates'
import { coversMonth, mergedRows, monthlyUsage, type AiUsage } from './pointsLog'

const PAGE = 20
export const isProject = ownTenant === projectEdition

/** The person's points: what came, what went and what for. */
export function usePointsLog() {
  const list = shallowRef<ScoreLog[]>([])
  const commercialList = shallowRef<ScoreLog[]>([])
  const myAiUsageData = shallowRef<AiUsage>()
  const loadStatus = ref<'loadmore' | 'loading' | 'nomore'>('loadmore')
  let page = 0

  async function more() {
    if (loadStatus.value !== 'loadmore') return
    loadStatus.value = 'loading'
    void readPurse().catch(() => {})
    const form = { token: store.token, page: page + 1, pageSize: PAGE }
    const answer = await answered(scoreLogs(form))
    if (!isOk(answer)) {
      toast(answer.code === NO_ANSWER ? '网络错误' : answer.msg || '加载失败')
      loadStatus.value = 'nomore'
      return
    }
    page++
    const { result = [], totalPage = 1 } = answer.data
    list.value = page === 1 ? result : [...list.value, ...result]
    loadStatus.value = page >= totalPage ? 'nomore' : 'loadmore'
  }

  /** The free points of the project edition, and as much of the log as the month's sum needs. */
  async function loadFree() {
    const { token, uid } = store
    const [usage, free] = await Promise.all([
      answered(jsonListV2<AiUsage>({ token, type: 'myAiUsage', refId: uid })),
      getJsonArrayByType<ScoreLog>(token, 'myAiUsageGroupFreeRecords').catch(() => undefined),
    ])
    if (isOk(usage)) myAiUsageData.value = usage.data.result[0]?.jsonData
    if (free === undefined) toast('网络错误')
    commercialList.value = free ?? []
    while (loadStatus.value === 'loadmore' && !coversMonth(list.value, serviceTime())) await more()
  }

  async function start() {
    if (!(await requireLogin())) {
      loadStatus.value = 'nomore'
      return
    }
    page = 0
    loadStatus.value = 'loadmore'
    await more()
    if (isProject) await loadFree()
  }

  return {
    rows: computed(() => mergedRows(list.value, commercialList.value)),
    monthlyTotalUsage: computed(() => monthlyUsage(list.value, myAiUsageData.value, serviceTime())),
    loadStatus,
    start,
    more,
  }
}
