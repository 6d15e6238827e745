import { onMounted, shallowRef } from 'vue'
import { answered, isNone, isOk, showRefusal } from '@/backend/answers'
import { cmsArticlesV3, type Article, type ArticleQuery } from '@/backend/operations'
import { store } from '@/session/store'

/** The person's records of one month or year at a time. Answers for another one come too late. */
export function useSpan<Span>(
  first: Span,
  daysOf: (span: Span) => Pick<ArticleQuery, 'dateAddBegin' | 'dateAddEnd'>,
  query: ArticleQuery = {},
) {
  const span = shallowRef(first)
  const records = shallowRef<Article[]>()
  let latest = 0

  async function choose(next: Span) {
    span.value = next
    records.value = undefined
    const request = ++latest
    const { token, uid } = store
    if (!token) return void (records.value = [])
    const form = { ...query, ...daysOf(next), orderBy: 'newer', token, uid } as const
    const answer = await answered(cmsArticlesV3({ ...form, page: 1, pageSize: 10_000 }))
    if (request !== latest) return
    if (!isOk(answer) && !isNone(answer)) showRefusal(answer)
    records.value = isOk(answer) ? answer.data.result : []
  }
  onMounted(() => choose(first))

  return { span, records, choose }
}
