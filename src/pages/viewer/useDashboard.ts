/*
 * Loads one questionnaire together with its answer sheets, counts the answers, and lets collecting
 * be paused or resumed and single sheets be deleted. `open` has to come first, because it sets the
 * id that loading and `toggleStatus` read. A load returns the questionnaire and fills `sheets` and
 * `isCollecting` on the way; `counts` follows from both by itself.
 */
import { computed, ref, shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { yuyueItemPublish } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { answerSheets, deleteAnswerSheet, type AnswerSheet } from '@/backend/utility'
import { confirmed, toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { storedSurvey } from './storedSurvey'
import { isOpen, openEnd, pausedEnd, readSheet, tally } from './survey'

/** One questionnaire with all its answers, for its owner. */
export function useDashboard() {
  const sheets = shallowRef<AnswerSheet[]>([])
  const isCollecting = ref(false)
  let id = ''

  const {
    value: survey,
    problem,
    load,
    refresh,
  } = useAnswer(async () => {
    // Both requests run side by side, and if either rejects nothing below is assigned.
    const [{ info, survey: stored }, { result, totalRow }] = await Promise.all([
      storedSurvey(id),
      answerSheets(id),
    ])
    sheets.value = result.map(readSheet)
    // With 1000 sheets received out of a `totalRow` of 1200 the counts cover just those 1000, so
    // the owner is told.
    if (result.length < totalRow)
      toast(`共${totalRow}份答卷，内容过多，只显示最新的${result.length}份`)
    isCollecting.value = isOpen(info)
    return stored
  })
  const counts = computed(() => (survey.value ? tally(survey.value, sheets.value) : new Map()))
  function open(wanted: string) {
    id = wanted
    return load()
  }

  /** Changes the end alone: the questions stay as they are stored. */
  async function toggleStatus(on: boolean) {
    const form = { token: store.token, id, dateEndStr: on ? openEnd : pausedEnd }
    const answer = await answered(yuyueItemPublish(form))
    if (!isOk(answer)) return showRefusal(answer)
    // Set only after the back end has accepted, so a refusal leaves the state as it was.
    isCollecting.value = on
    toast(on ? '已恢复收集' : '已暂停收集')
  }

  async function deleteAnswer(sheet: AnswerSheet) {
    const content = '确定删除这条数据吗？无法恢复。'
    if (!(await confirmed({ title: '警告', content, confirmColor: 'var(--warning)' }))) return
    const answer = await deleteAnswerSheet(sheet.id)
    if (!isOk(answer)) return showRefusal(answer)
    // A new array is needed: a `shallowRef` doesn't notice a change inside the old one, and
    // `counts` would stay stale.
    sheets.value = sheets.value.filter((one) => one !== sheet)
    toast('删除成功')
  }

  return {
    survey,
    sheets,
    counts,
    isCollecting,
    problem,
    open,
    load,
    refresh,
    toggleStatus,
    deleteAnswer,
  }
}
