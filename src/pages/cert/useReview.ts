import { computed, reactive, shallowRef } from 'vue'
import { acceptEntry, deleteEntry, refuseEntry, yuyueInfo } from '@/backend/admin'
import { answered, dataOf, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import type { Entry } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { $showModal, confirmed, hideLoading, showLoading } from '@/platform/dialogs'
import { onPageLoad, onPageReturn, usePage, useWaysOn } from '@/platform/pages'
import { adminSession, type AdminSession } from '@/session/adminSession'
import { fieldText } from '@/session/keptText'
import type { AdminRight } from '@/settings/deployment'
import { sendNotice } from '@/social/notices'

export interface Application {
  entry: Entry
  answers: Record<string, string>
}

interface Ways {
  right: AdminRight
  /**
   * What accepting brings about, before the application itself counts as accepted: an acceptance that
   * was cut off is repeated whole, so no step may do its work twice. Gives the notice to the applicant.
   */
  grant(application: Application, session: AdminSession): Promise<ApiResponse<string>>
  tag: 'apply' | 'yuyue'
  refused(application: Application, reason: string): string
  granted: string
}

/** Anybody can hand in anything: what is no text must not keep the rest from its reviewer. */
const answersIn = (extJson: object): Application['answers'] =>
  Object.fromEntries(Object.entries(extJson).filter(([, answer]) => typeof answer === 'string'))

const tell = (content: string) =>
  $showModal({ title: '提示', content, showCancel: false }).catch(() => {})

/** One application in front of its reviewer: accept it, refuse it with a reason, take it away. */
export function useReview(ways: Ways) {
  const { goBack } = useWaysOn()
  let id = ''
  let session: AdminSession | undefined
  const {
    value: application,
    problem,
    load,
  } = useAnswer(async (): Promise<Application> => {
    session = await adminSession(ways.right)
    const { info, extJson } = await dataOf(yuyueInfo(id, session.xtoken))
    return { entry: info, answers: answersIn(extJson) }
  })
  const refusal = reactive({ isOpen: false, reason: fieldText('refusal', usePage()?.query.id) })
  const isBusy = shallowRef(false)
  onPageLoad((query) => {
    id = query.id ?? ''
    void load()
  })
  // Another reviewer may have decided meanwhile.
  onPageReturn(() => isBusy.value || load())

  async function decided(status: number, notice: string, told: string) {
    const { entry, answers } = application.value!
    application.value = { entry: { ...entry, status }, answers }
    void sendNotice(entry.uid ?? 0, ways.tag, notice)
    await tell(told)
    goBack()
  }

  async function accept() {
    if (isBusy.value) return
    isBusy.value = true
    showLoading('')
    const { entry } = application.value!
    const granted = await answered(ways.grant(application.value!, session!))
    const answer = isOk(granted) ? await answered(acceptEntry(session!.xtoken, entry.id)) : granted
    hideLoading()
    isBusy.value = false
    if (!isOk(granted) || !isOk(answer)) return showRefusal(answer)
    await decided(2, granted.data, ways.granted)
  }

  async function refuse() {
    const { entry } = application.value!
    const answer = await answered(refuseEntry(session!.xtoken, entry.id))
    if (!isOk(answer)) return showRefusal(answer)
    void decided(3, ways.refused(application.value!, refusal.reason), '已驳回')
    refusal.reason = ''
    return true
  }

  async function remove() {
    if (!(await confirmed({ title: '提示', content: '确定要删除吗？' }))) return
    const answer = await answered(deleteEntry(session!.xtoken, application.value!.entry.id))
    if (!isOk(answer)) return showRefusal(answer)
    await tell('已删除')
    goBack()
  }

  const status = computed(() => application.value?.entry.status)
  return { application, status, problem, load, isBusy, refusal, accept, refuse, remove }
}
