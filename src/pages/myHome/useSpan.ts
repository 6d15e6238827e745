import { onMounted, ref, shallowRef } from 'vue'
import { answered, isNone, isOk } from '@/backend/answers'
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
  const problem = ref('')
  let latest = 0

  async function choose(next: Span) {
    span.value = next
    records.value = undefined
    problem.value = ''
    const request = ++latest
    const { token, uid } = store
    if (!token) return void (records.value = [])
    const form = { ...query, ...daysOf(next), orderBy: 'newer', token, uid } as const
    const answer = await answered(cmsArticlesV3({ ...form, page: 1, pageSize: 10_000 }))
    if (request !== latest) return
    if (isOk(answer)) records.value = answer.data.result
    else if (isNone(answer)) records.value = []
    else problem.value = answer.msg
  }
  onMounted(() => choose(first))

  return { span, records, problem, choose }
}
