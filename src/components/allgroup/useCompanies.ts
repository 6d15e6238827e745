/*
 * Loads companies and their paid records for administrators, and keeps the tag of each company.
 * The report waits for both lists, while the tag definitions and the companies' tags arrive
 * separately and fill in reactively. Choosing a tag writes it to the back end first and changes
 * the shared map after that has succeeded.
 */
import { onMounted, ref, shallowRef, watch } from 'vue'
import { isOk, showRefusal } from '@/backend/answers'
import { organizeInfoList, userPayList } from '@/backend/admin'
import { readPageList } from '@/backend/pageText'
import { readAll } from '@/backend/readAll'
import { quickGetJsonList, quickSetJson } from '@/backend/second'
import { useAnswer } from '@/backend/useAnswer'
import { toast } from '@/platform/dialogs'
import { today } from '@/platform/today'
import { checkAccessToken } from '@/session/accessToken'
import { adminSession } from '@/session/adminSession'
import { isCompany } from '@/session/organisation'
import { store } from '@/session/store'
import { ownTenant, reportExcludedUids } from '@/settings/settings'
import { builtInTags, businessDay, type Company, type Payment, type Tag } from './report'

const TAGS_PAGE = 307
const TYPE = 'groupTagPaymentRecords'

interface TagRecord {
  tagLabelId?: string
  purchaseRecords: unknown[]
  adminUid: number
}

/** All companies with their tags, and what was paid; for administrators. */
export function useCompanies() {
  const tags = shallowRef<Tag[]>(builtInTags)
  /** Of each company that has one. */
  const tagIds = ref(new Map<number, string>())

  const {
    value: report,
    problem,
    load,
  } = useAnswer(async () => {
    const { xtoken } = await adminSession('organisations')
    // Not awaited, so a slow or failing tag page doesn't hold up the report; an empty list leaves
    // the built-in tags too.
    void readPageList<Tag>(TAGS_PAGE).then(
      (list) => list.length && (tags.value = list),
      () => {}, // the built-in ones stand
    )
    const paidSince = { dateAddBegin: '2024-01-01', dateAddEnd: businessDay() }
    const [groups, paid] = await Promise.all([
      readAll((size) => organizeInfoList(xtoken, size)),
      readAll((size) => userPayList(xtoken, { ...paidSince, ...size })),
    ])
    const companies: Company[] = groups.filter(isCompany)
    // Also left to run on its own: the report is shown before the tags of its companies are known.
    void readTagIds(companies)
    const payments: Payment[] = paid.filter(
      ({ status, uid }) => status === 1 && !reportExcludedUids.includes(String(uid)),
    )
    return { companies, payments }
  })

  // A failed read becomes undefined, so one company's failure doesn't end the reading of the rest.
  const recordOf = (id: number) =>
    quickGetJsonList<TagRecord>({ type: TYPE, ref_id: id, domain: ownTenant }).catch(
      () => undefined,
    )

  async function readTagIds(companies: Company[]) {
    await checkAccessToken().catch(() => {})
    const waiting = [...companies]
    const readNext = async (): Promise<void> => {
      // Ten readers share this queue. Taking an entry happens without an await in between, so no
      // two readers get the same one.
      const company = waiting.shift()
      if (!company) return
      const tag = (await recordOf(company.id))?.data?.[0]?.content.tagLabelId
      if (tag) tagIds.value.set(company.id, tag)
      return readNext()
    }
    // A few at a time: there may be thousands.
    await Promise.all(Array.from({ length: 10 }, readNext))
  }

  /** Gives a company a tag; "" takes it away. */
  async function handleTagSelect({ id, adminUid }: Company, tagLabelId: string) {
    const known = await recordOf(id)
    const record = known?.data?.[0]
    // 404 passes as "no record yet". Any other failure stops here, because writing without the
    // known record would lose its id and purchaseRecords.
    if (known?.code !== 0 && known?.code !== 404) return toast('操作失败，请稍后再试')
    // Order matters: stored fields replace the defaults, and the new tag replaces the stored one.
    const content = { purchaseRecords: [], adminUid, ...record?.content, tagLabelId }
    const place = { type: TYPE, ref_id: id, domain: ownTenant, hosted_uid: store.uid }
    const answer = await quickSetJson({ ...place, id: record?.id, content }).catch(() => undefined)
    if (!isOk(answer)) return showRefusal(answer)
    // An empty tag stays in the map as "", which tagsOf counts as untagged.
    tagIds.value.set(id, tagLabelId)
  }

  onMounted(load)
  // What was paid today and yesterday is counted anew each day.
  watch(today, load)
  return { report, problem, tags, tagIds, load, handleTagSelect }
}
