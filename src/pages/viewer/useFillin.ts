import { ref, watch } from 'vue'
import { answered, asAnswer, dataOf, isOk } from '@/backend/answers'
import { yuyueJoin, yuyueMyJoinLogs } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { $showModal, toast, whileLoading } from '@/platform/dialogs'
import { useWaysOn } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { keptText } from '@/session/keptText'
import { store } from '@/session/store'
import { secret } from '@/text/ids'
import { storedSurvey } from './storedSurvey'
import { isOpen, missingQuestion, withKept, type Answers } from './survey'

/** Somebody who is signed in has answered before, perhaps on a line that lost the word of it. */
const ALREADY = 20104

/** Answers a questionnaire, also without a login. They stay on the phone until they are accepted. */
export function useFillin() {
  const { goBack } = useWaysOn()
  const answers = ref<Answers>({})
  const isPaused = ref(false)
  const isDone = ref(false)
  const isSending = ref(false)
  let id = ''

  const flag = () => `vote-${id}`
  const kept = () => keptText<Answers>('answers', id)
  /** What these answers are called when they are sent again. */
  const name = () => keptText<string>('answersName', id)

  const {
    value: survey,
    problem,
    load,
  } = useAnswer(async () => {
    const { token } = store
    const [found, mine] = await Promise.all([
      asAnswer(storedSurvey(id)),
      token ? answered(yuyueMyJoinLogs({ token, yuyueId: id, page: 1, pageSize: 1 })) : undefined,
    ])
    // Who is signed in answers once, whatever phone it was on: better said now than after the last question.
    // But answers of this phone that it never heard of may have grown since, and take their place again.
    isDone.value = isOk(mine) && !name().read()
    if (isDone.value) return undefined
    const { info, survey: stored } = await dataOf(Promise.resolve(found))
    answers.value = withKept(stored, kept().read())
    isPaused.value = !isOpen(info)
    return stored
  })

  async function open(wanted: string) {
    id = wanted
    isDone.value = getStorage(flag()) === 'ok'
    if (isDone.value) toast('你已填写')
    else await load()
  }

  watch(answers, (value) => survey.value && kept().write(value), { deep: true })

  async function submit() {
    if (isSending.value || !survey.value) return
    const missing = missingQuestion(survey.value, answers.value)
    if (missing) return toast(`请填写：${missing.title}`)
    isSending.value = true
    const extJsonStr = JSON.stringify(answers.value)
    const once = name().read() ?? secret()
    name().write(once)
    const form = { token: store.token, yuyueId: id, remark: id, extJsonStr, once }
    const answer = await whileLoading(answered(yuyueJoin(form)), '提交中')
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

  return { survey, answers, isPaused, isDone, isSending, problem, open, load, submit }
}
