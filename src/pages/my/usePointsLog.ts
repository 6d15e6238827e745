/*
 * Joins the paged score log with the free uses that the project edition keeps apart. The first
 * page of the log is read before the free data, whose loading then continues through the log as
 * far as the month's sum requires. Rows and sum are computed from the pages present, so they
 * change as more arrive.
 */
import { computed, shallowRef } from 'vue'
import { answered, dataOf, isOk } from '@/backend/answers'
import { jsonListV2, scoreLogs, type ScoreLog } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { usePages } from '@/backend/usePages'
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
  const { value: balance, load: readBalance } = useAnswer(() => dataOf(readPurse()))
  const {
    rows: logs,
    state,
    problem,
    next,
    reload,
    refresh,
  } = usePages((page) => {
    // Every page read asks for the balance too; it isn't awaited, so the log doesn't wait for it.
    void readBalance()
    return scoreLogs({ token: store.token, page, pageSize: PAGE })
  })
  const commercialList = shallowRef<ScoreLog[]>([])
  const myAiUsageData = shallowRef<AiUsage>()

  /** The free points of the project edition, and as much of the log as the month's sum needs. */
  async function loadFree() {
    const { token, uid } = store
    // The two reads fail separately: usage that isn't read leaves the former value, and a failed
    // list becomes undefined.
    const [usage, free] = await Promise.all([
      answered(jsonListV2<AiUsage>({ token, type: 'myAiUsage', refId: uid })),
      getJsonArrayByType<ScoreLog>(token, 'myAiUsageGroupFreeRecords').catch(() => undefined),
    ])
    if (isOk(usage)) myAiUsageData.value = usage.data.result[0]?.jsonData
    if (free === undefined) toast('网络错误')
    commercialList.value = free ?? []
    // Stops when the last entry is older than this month or no page is left. In January 2027, an
    // entry of 2026-12-30 at the end is enough.
    while (state.value === 'more' && !coversMonth(logs.value, serviceTime())) await next()
  }

  async function start() {
    if (!(await requireLogin())) return
    // Must finish first, since the loop over further pages looks at the state and rows it leaves.
    await reload()
    if (isProject) await loadFree()
  }

  return {
    rows: computed(() => mergedRows(logs.value, commercialList.value)),
    monthlyTotalUsage: computed(() => monthlyUsage(logs.value, myAiUsageData.value, serviceTime())),
    balance,
    state,
    problem,
    start,
    refresh,
    next,
  }
}
