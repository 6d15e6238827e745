import { ref, shallowRef, watch } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { yuyueItemDetail, yuyueJoin, yuyueMyJoinLogs } from '@/backend/operations'
import { $showModal, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { goBack } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { keptText } from '@/session/keptText'
import { store } from '@/session/store'
import { secret } from '@/text/ids'
import { isOpen, missingQuestion, readSurvey, withKept, type Answers, type Survey } from './survey'

/** Somebody who is signed in has answered before, perhaps on a line that lost the word of it. */
const ALREADY = 20104

/** Answers a questionnaire, also without a login. They stay on the phone until they are accepted. */
export function useFillin() {
  const survey = shallowRef<Survey>()
  const answers = ref<Answers>({})
  const isPaused = ref(false)
  const isDone = ref(false)
  const isSending = ref(false)
  const problem = ref('')
  let id = ''

  const flag = () => `vote-${id}`
  const kept = () => keptText<Answers>('answers', id)
  /** What these answers are called when they are sent again. */
  const name = () => keptText<string>('answersName', id)

  async function load(wanted = id) {
    id = wanted
    problem.value = ''
    isDone.value = getStorage(flag()) === 'ok'
    if (isDone.value) return toast('你已填写')
    const { token } = store
    const [answer, mine] = await Promise.all([
      answered(yuyueItemDetail(id)),
      token ? answered(yuyueMyJoinLogs({ token, yuyueId: id, page: 1, pageSize: 1 })) : undefined,
    ])
    // Who is signed in answers once, whatever phone it was on: better said now than after the last question.
    // But answers of this phone that it never heard of may have grown since, and take their place again.
    if (isOk(mine) && !name().read()) return (isDone.value = true)
    const found = isOk(answer) ? readSurvey(answer.data.info.content) : undefined
    if (!found) return (problem.value = isOk(answer) ? '这份问卷还没有题目' : answer.msg)
    answers.value = withKept(found, kept().read())
    isPaused.value = !isOpen(answer.data!.info)
    return (survey.value = found)
  }

  watch(answers, (value) => survey.value && kept().write(value), { deep: true })

  async function submit() {
    if (isSending.value || !survey.value) return
    const missing = missingQuestion(survey.value, answers.value)
    if (missing) return toast(`请填写：${missing.title}`)
    isSending.value = true
    showLoading('提交中')
    const extJsonStr = JSON.stringify(answers.value)
    const once = name().read() ?? secret()
    name().write(once)
    const form = { token: store.token, yuyueId: id, remark: id, extJsonStr, once }
    const answer = await answered(yuyueJoin(form))
    hideLoading()
    isSending.value = false
    const tell = (title: string, content: string) =>
      $showModal({ title, content, showCancel: false }).catch(() => {})
    if (!isOk(answer) && answer.code !== ALREADY) return tell(answer.msg, '填好的内容还在这里。')
    kept().clear()
    name().clear()
    await tell('提示', isOk(answer) ? '问卷已提交' : answer.msg)
    setStorage(flag(), 'ok')
    goBack()
  }

  return { survey, answers, isPaused, isDone, isSending, problem, load, submit }
}
