/*
 * Holds the chosen span and reads its records through one useAnswer loader. The loader looks at
 * the span when it runs, so choose sets it before restarting. Without a token the span still
 * changes, but nothing is asked.
 */
import { onMounted, shallowRef } from 'vue'
import type { ArticleQuery } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { onPageReturn } from '@/platform/pages'
import { madeOn } from '@/records/madeOn'
import type { Days } from '@/records/months'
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
  } = useAnswer(() => madeOn(daysOf(span.value), { ...query, pageSize: 10_000 }))

  async function choose(next: Span) {
    span.value = next
    if (store.token) await restart()
  }
  onMounted(() => choose(first))
  // Waits for pending changes first, so that the reading comes after them.
  onPageReturn(async () => {
    await changesSaved()
    if (store.token) await load()
  })

  return { span, records, problem, choose }
}
