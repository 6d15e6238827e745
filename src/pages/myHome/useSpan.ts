import { onMounted, shallowRef } from 'vue'
import { rowsOf } from '@/backend/answers'
import { cmsArticlesV3, type ArticleQuery } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { onPageReturn } from '@/platform/pages'
import { isWithin, serviceDays, type Days } from '@/records/months'
import { changesSaved } from '@/records/rewrite'
import { store } from '@/session/store'

/** The person's records of one month or year at a time. Answers for another one come too late. */
export function useSpan<Span>(first: Span, daysOf: (span: Span) => Days, query: ArticleQuery = {}) {
  const span = shallowRef(first)
  const {
    value: records,
    problem,
    load,
    restart,
  } = useAnswer(async () => {
    const { token, uid } = store
    const days = daysOf(span.value)
    const form = { ...query, ...serviceDays(days), orderBy: 'newer', token, uid } as const
    const found = await rowsOf(cmsArticlesV3({ ...form, page: 1, pageSize: 10_000 }))
    return found.filter(isWithin(days))
  })

  async function choose(next: Span) {
    span.value = next
    if (store.token) await restart()
  }
  onMounted(() => choose(first))
  onPageReturn(async () => {
    await changesSaved()
    if (store.token) await load()
  })

  return { span, records, problem, choose }
}
