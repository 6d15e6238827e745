import { computed, ref, shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { yuyueItemDetail, yuyueItemPublish, type EntryItem } from '@/backend/operations'
import { answerSheets, deleteAnswerSheet, type AnswerSheet } from '@/backend/utility'
import { confirmed, toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { isOpen, openEnd, pausedEnd, readSheet, readSurvey, tally, type Survey } from './survey'

/** One questionnaire with all its answers, for its owner. */
export function useDashboard() {
  const info = shallowRef<EntryItem>()
  const survey = shallowRef<Survey>()
  const sheets = shallowRef<AnswerSheet[]>([])
  const isCollecting = ref(false)
  const problem = ref('')
  const counts = computed(() => (survey.value ? tally(survey.value, sheets.value) : new Map()))
  let id = ''

  async function load(wanted = id) {
    id = wanted
    problem.value = ''
    const [item, list] = await Promise.all([answered(yuyueItemDetail(id)), answerSheets(id)])
    const found = isOk(item) ? readSurvey(item.data.info.content) : undefined
    if (!found || !isOk(list)) return (problem.value = isOk(item) ? list.msg : item.msg)
    const { result, totalRow } = list.data
    sheets.value = result.map(readSheet)
    if (result.length < totalRow)
      toast(`共${totalRow}份答卷，内容过多，只显示最新的${result.length}份`)
    info.value = item.data!.info
    isCollecting.value = isOpen(info.value)
    return (survey.value = found)
  }

  /** Changes the end alone: the questions stay as they are stored. */
  async function toggleStatus(on: boolean) {
    const form = { token: store.token, id, dateEndStr: on ? openEnd : pausedEnd }
    const answer = await answered(yuyueItemPublish(form))
    if (!isOk(answer)) return showRefusal(answer)
    isCollecting.value = on
    toast(on ? '已恢复收集' : '已暂停收集')
  }

  async function deleteAnswer(sheet: AnswerSheet) {
    const content = '确定删除这条数据吗？无法恢复。'
    if (!(await confirmed({ title: '警告', content, confirmColor: 'var(--warning)' }))) return
    const answer = await deleteAnswerSheet(sheet.id)
    if (!isOk(answer)) return showRefusal(answer)
    sheets.value = sheets.value.filter((one) => one !== sheet)
    toast('删除成功')
  }

  return { survey, sheets, counts, isCollecting, problem, load, toggleStatus, deleteAnswer }
}
