import { ref, shallowRef } from 'vue'
import { answered, dataOf, isNone, isOk, Refusal, rowsOf, showRefusal } from '@/backend/answers'
import { cmsArticleDetail, cmsArticlesV3, type Id } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { confirmed, hideLoading, showLoading, toast, whileLoading } from '@/platform/dialogs'
import { usePageTitle, rememberPlace } from '@/platform/pages'
import { addNewFlow2 } from '@/records/addNewFlow'
import { parseAudio } from '@/records/audioLink'
import { withoutPlace } from '@/records/cloudFolders'
import { documentForm } from '@/records/createDocument'
import { documentRoute } from '@/records/documentKinds'
import { getModeInfo } from '@/records/modes'
import { newRecord, signature, type Host } from '@/records/newRecord'
import { openRecord, openRoute } from '@/records/openRecord'
import { readMode } from '@/records/startingPoint'
import { store } from '@/session/store'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { modeTenant } from '@/settings/settings'
import { localDate } from '@/text/dates'
import { daysOf, readTraits, traitsText } from './people'

/** Kept by a page that shows what belongs to one record: found, or made where there is none. */
export async function makeProject(
  modeId: number,
  readers: Host,
  record: { title: string; keywords: string; income?: string; tags?: string },
): Promise<number | undefined> {
  const { title, ...fields } = record
  const mode = await getModeInfo({ modeId, subMain: modeTenant })
  if (!mode) {
    toast('网络请求失败，请稍后再试')
    return undefined
  }
  return addNewFlow2({
    ...signature(),
    ...fields,
    readers,
    token: store.token,
    modeId,
    name: mode.modeInfo.name,
    modeData: mode.modeData,
    thinkTitle: title,
    categoryId: modeId,
    descript: '三级',
  })
}

export interface DayTool {
  name: string
  modeId: Id
  parentId: Id
}

/** The days of one person, each a document. */
export function useDays() {
  const days = shallowRef(new Map<string, number>())
  /** The day on show, and its document: 0 while there is none. */
  const day = ref('')
  const shown = ref(0)
  const namePage = usePageTitle()
  let isBusy = false

  let asked: Id = 0
  const {
    value: person,
    problem,
    load: read,
    refresh,
  } = useAnswer(async () => {
    const { info } = await dataOf(cmsArticleDetail(asked, store.token))
    // A day bears its person's name, for colleagues too: a link may name a diary.
    if (parseAudio(info.audio).modeId !== String(modeIds.people.person))
      throw new Refusal({ code: 700, msg: '这不是一份人群数据', data: null })
    // Only who knows that there is no record may make one. Who has left the company of this person goes on alone.
    const list = await rowsOf(
      cmsArticlesV3({
        token: store.token,
        categoryId: modeIds.people.day,
        keywordsLike: String(asked),
        // Two phones may both begin a day: the first page of it has the words.
        orderBy: 'older',
        page: 1,
        // All of them: a day that isn't among them would be begun anew.
        pageSize: 10_000,
      }),
    )
    days.value = daysOf(asked, list)
    return info
  })
  async function load(id: Id) {
    asked = id
    await read()
    if (!person.value) return
    namePage(person.value.title)
    await open(localDate(new Date()))
  }

  /** Shows a day; one without a record gets it. */
  async function open(wanted: string): Promise<boolean> {
    const known = days.value.get(wanted)
    day.value = wanted
    shown.value = known ?? 0
    if (known) return true
    if (isBusy) return false
    isBusy = true
    const { id, title, tags, keywords } = person.value!
    const made = await makeProject(modeIds.people.day, person.value!, {
      title: `${wanted}我的一天`,
      keywords: `${id}|${traitsText(readTraits(keywords))}`,
      income: title,
      tags,
    })
    isBusy = false
    if (!made) return false
    days.value = new Map(days.value).set(wanted, made)
    if (day.value === wanted) shown.value = made
    return true
  }

  async function pick(wanted: string) {
    if (wanted === day.value) return
    if (days.value.has(wanted)) return void open(wanted)
    const name = person.value!.title
    day.value = wanted
    shown.value = 0
    const title = `${wanted}没有${name}的记录`
    if (await confirmed({ title, content: `确定要创建${wanted}的${name}吗？` })) await begin()
  }

  /** Makes the record of the day on show. */
  async function begin() {
    const wanted = day.value
    const making = async () => {
      await refresh() // somebody else may have begun the day since
      return !problem.value && open(wanted)
    }
    if (await whileLoading(making(), '创建中...'))
      toast(`${wanted}的${person.value!.title}创建成功`, { icon: 'success', duration: 2000 })
  }

  /** Opens what this person has for the day in a way of thinking; the first time it is made. */
  async function openTool({ modeId, parentId }: DayTool) {
    if (isBusy) return
    isBusy = true
    const isHere = rememberPlace()
    showLoading('')
    try {
      const { id } = person.value!
      const keywords = `${day.value}${modeId}${id}`
      const list = await answered(
        cmsArticlesV3({
          token: store.token,
          categoryId: globalData.itemcate,
          keywordsLike: keywords,
          descript: '三级',
          page: 1,
          pageSize: 100,
        }),
      )
      const found =
        isOk(list) && list.data.result.find((one) => withoutPlace(one.keywords) === keywords)
      if (found) return void (isHere() && openRecord(found))
      if (!isOk(list) && !isNone(list)) return showRefusal(list)
      const { mode } = await readMode(String(modeId), String(parentId))
      const { record } = documentForm({ mode, parentId, keywords, readers: 'organisation' })
      const answer = await newRecord(person.value!, { ...record, descript: '三级' })
      if (!isOk(answer)) return showRefusal(answer)
      const { type: kind } = mode.info
      if (isHere()) openRoute(documentRoute({ id: answer.data.id, kind, modeId, parentId }))
    } catch {
      toast('网络请求失败，请稍后再试')
    } finally {
      isBusy = false
      hideLoading()
    }
  }

  return { person, days, day, shown, problem, load, pick, begin, openTool }
}
