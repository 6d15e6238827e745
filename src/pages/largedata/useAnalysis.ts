/*
 * Runs a search over people's days and keeps both the filter and the texts found in one record.
 * load has to succeed first, since search writes back to the record that it sets; it also restores
 * the last search from income and content and looks up the document for the conclusions. search
 * turns the filter into a query, shows the texts that come back and then stores them. A failed
 * load ends up in problem, while a refused search or save goes to showRefusal.
 */
import { ref, shallowRef } from 'vue'
import { answered, isNone, isOk, showRefusal } from '@/backend/answers'
import { cmsArticlesV3, type Article, type Id } from '@/backend/operations'
import { problemOf } from '@/backend/useAnswer'
import { toast } from '@/platform/dialogs'
import { parseAudio } from '@/records/audioLink'
import { isWithin } from '@/records/months'
import { readRecord, rewrite } from '@/records/rewrite'
import { settleOrganisation } from '@/session/organisation'
import { store } from '@/session/store'
import { modeIds } from '@/settings/catalogue'
import type { Problem } from '@/ui/WaitingSign.vue'
import { emptyFilter, filterQuery, readFilter, readFound, writeFilter } from './people'
import { makeProject } from './useDays'

/** More isn't read at once. */
export const MOST = 1000

/** A search over the days of all people, kept with what it found, and a document for the conclusions. */
export function useAnalysis() {
  const record = shallowRef<Article>()
  const filter = ref(emptyFilter())
  const found = shallowRef<string[]>([])
  const hasSearched = ref(false)
  const findings = ref(0)
  const problem = shallowRef<Problem>()
  const isSearching = ref(false)

  async function load(id: Id) {
    problem.value = undefined
    const answer = await readRecord(id)
    if (!isOk(answer)) return (problem.value = problemOf(answer))
    const { info } = answer.data
    // What a search finds takes the place of the record's text: a link may name a diary.
    if (parseAudio(info.audio).modeId !== String(modeIds.people.analysis))
      return (problem.value = { msg: '这不是一份人群大数据分析', icon: 'warning' })
    record.value = info
    // A filled income means that a search was kept. Even an empty filter is written as five bars,
    // "|||||", so a search without conditions is restored too.
    if (info.income) {
      filter.value = readFilter(info.income)
      found.value = readFound(info.content)
      hasSearched.value = true
    }
    return openFindings(info)
  }

  async function openFindings(record: Article) {
    const { id } = record
    const categoryId = modeIds.people.findings
    const list = await answered(
      cmsArticlesV3({
        token: store.token,
        categoryId,
        keywords: String(id),
        page: 1,
        pageSize: 1,
      }),
    )
    // The document is tied to this record by the id in its keywords. One is made only when the
    // answer says that there is none; after any other refusal findings stays as it was, because a
    // document may exist.
    if (isOk(list)) findings.value = list.data.result[0]!.id
    else if (!isNone(list)) showRefusal(list)
    else {
      const made = { title: '人群大数据分析', keywords: String(id) }
      findings.value = (await makeProject(categoryId, record, made)) ?? 0
    }
  }

  async function search() {
    if (isSearching.value) return
    isSearching.value = true
    await settleOrganisation()
    const { from, to } = filter.value
    const answer = await answered(
      cmsArticlesV3({
        ...filterQuery(filter.value),
        page: 1,
        pageSize: MOST,
        categoryId: modeIds.people.day,
        token: store.token,
        hasContent: true,
        // What is found stands in the record: its readers get the days of their own organisation.
        organizeId: record.value!.organizeId || store.groupId,
      }),
    )
    isSearching.value = false
    // Finding nothing is a result too: it goes on and replaces the stored texts with an empty
    // list. Any other refusal ends here, with found and the record unchanged.
    if (!isOk(answer) && !isNone(answer)) return showRefusal(answer)
    // The dates are checked once more on the rows themselves and blank contents drop out, so found
    // can be shorter than the answer.
    found.value = isOk(answer)
      ? answer.data.result
          .filter(isWithin({ first: from, last: to }))
          .flatMap(({ content }) => (content?.trim() ? content : []))
      : []
    hasSearched.value = true
    if (!found.value.length) toast('未查到相关数据')
    const kept = { income: writeFilter(filter.value), content: JSON.stringify(found.value) }
    const saved = await rewrite(record.value!.id, kept)
    if (!isOk(saved)) showRefusal(saved)
  }

  /** On the screen only: what was searched last stays stored. */
  function clear() {
    filter.value = emptyFilter()
    found.value = []
    hasSearched.value = false
  }

  return { record, filter, found, hasSearched, findings, problem, isSearching, load, search, clear }
}
