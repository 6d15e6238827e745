import { getCurrentScope, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { answered, isNone, isOk, NO_ANSWER, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsArticleCreateV2 } from '@/backend/operations'
import { confirmed, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { overReload } from '@/platform/overReload'
import { order } from '@/session/order'
import { openCharge, readPurse } from '@/session/purse'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { uuid } from '@/text/ids'
import { askMaker, type MakerAnswer } from './askMaker'
import { ILLEGAL, type Kind, type Progress } from './kinds'
import { usePrice } from './usePrice'

interface Completion {
  choices?: { message: { content: string } }[]
}

const EVERY = 2000
/** After a lost line the same thing is asked again: the server does it once. */
const AGAIN = [1000, 3000]

const pause = (time: number) => new Promise((done) => setTimeout(done, time))

async function persist<Answer>(call: () => Promise<Answer>, isLost: (answer: Answer) => boolean) {
  let answer = await call()
  for (const time of AGAIN) {
    if (!isLost(answer)) break
    await pause(time)
    answer = await call()
  }
  return answer
}

/** Who wasn't heard has written nothing illegal. */
const whyNot = (answer: MakerAnswer<unknown> | undefined, refusal: string) =>
  answer?.code === 0 ? refusal : answer?.message || '没有连上，请稍后再试'

const tell = (content: string, title = '提示') => confirmed({ title, content, showCancel: false })

/** Asks whoever has too few points to get some. */
export async function hasPoints(needed: number): Promise<boolean> {
  const answer = await answered(readPurse())
  if (!isOk(answer)) return showRefusal(answer)
  const { score, balance } = answer.data
  if (score >= needed) return true
  hideLoading()
  const question = { title: '提示', content: '当前可用积分不足。是否充值？' }
  void confirmed(question).then((wants) => wants && openCharge(balance >= 1 ? 2 : 1))
  return false
}

export interface Order {
  /** How often the price of the kind is paid. */
  units?: number
  name: string
  /** What the person typed, to be looked through before anything is paid. */
  typed: string
  /** So many works come of it; each gets a draft that stands for it. */
  works?: number
  /** What else stands in the drafts. */
  draft?: Record<string, string>
  wish: Record<string, unknown>
  /** What takes long and may fail, such as an upload, comes once the points suffice and before they go. */
  prepare?: () => Promise<Pick<Order, 'wish' | 'draft'> | undefined>
}

/** What a page shows of its work. */
export interface Creation<Work = unknown> {
  isBusy: Ref<boolean>
  isRunning: Ref<boolean>
  percent: Ref<number>
  work: Ref<Work | undefined>
}

/**
 * The one road to a work of the AI: login, check of the text, points, draft, order, job, progress,
 * result. A press while something is under way does nothing. Leaving ends the waiting, not the work.
 */
export function useCreation<Work>(kind: Kind<Work>) {
  const { read: readPrice, points } = usePrice(kind.name)
  /** From the press until the job is accepted. */
  const isBusy = ref(false)
  /** While the job is made. */
  const isRunning = ref(false)
  const percent = ref(0)
  const work = shallowRef<Work>()
  const page = new AbortController()
  const shownJob = overReload<string>(`job-${kind.name}`)
  if (getCurrentScope()) onScopeDispose(() => page.abort())

  async function isFit(txt: string) {
    if (!txt.trim()) return true
    const answer = await askMaker<{ errcode?: number }>('/checkTxtWeixin', { txt })
    if (answer?.result.errcode === 0) return true
    toast(whyNot(answer, ILLEGAL), { icon: 'fail' })
    return false
  }

  /** The drafts that stand for the works; undefined when one couldn't be made. */
  async function makeDrafts(title: string, works: number, more = {}) {
    const ids: number[] = []
    for (let made = 0; made < works; made += 1) {
      const { token } = store
      const draft = { token, categoryId: globalData.itemcate, isDraft: true, title }
      const answer = await answered(
        cmsArticleCreateV2({ ...draft, content: 'video', video: '', descript: ' ', ...more }),
      )
      if (!isOk(answer)) return void showRefusal(answer)
      ids.push(Number(answer.data.id))
    }
    return ids.join()
  }

  async function pay(goodsId: string, number: number): Promise<number | undefined> {
    const form = { goodsJsonStr: JSON.stringify([{ goodsId, number }]), autoDeliver: true }
    const isLost = ({ code }: ApiResponse) => code === NO_ANSWER
    const answer = await persist(() => order(kind.name, form), isLost)
    if (isOk(answer)) return answer.data.id
    showRefusal(answer)
    return undefined
  }

  /** What the AI says about the words of a work; undefined when it won't have them. */
  async function judge(words: unknown) {
    if (!kind.question || !words) return ''
    const { ask, refusal, isAnswerEnglish } = kind.question
    const answer = await askMaker<Completion>('/checkTxt', { txt: `${String(words)}${ask}` })
    const said = answer?.result.choices?.[0]?.message.content
    if (said && !said.startsWith('是')) return isAnswerEnglish ? said : ''
    toast(whyNot(answer, said ? refusal : ILLEGAL), { icon: 'fail' })
    return undefined
  }

  /** Pays and hands the job over; gives what came of an accepted one. */
  async function send({ units = 1, name, typed, works = 0, ...order }: Order) {
    showLoading(kind.waiting)
    if (!(await isFit(typed))) return undefined
    const promptEn = await judge(order.wish.prompt)
    if (promptEn === undefined) return undefined
    const price = await readPrice()
    if (!price) return void toast('暂时没有读到价格，请稍后再试')
    const fee = price.points * units
    if (!(await hasPoints(fee))) return undefined
    const prepared = order.prepare ? await order.prepare() : { wish: {} }
    if (!prepared) return undefined
    const draft = { ...order.draft, ...prepared.draft }
    const cmsId = works ? await makeDrafts(kind.draft ?? name, works, draft) : ''
    if (cmsId === undefined) return undefined
    const order_id = kind.isPaidLater ? 0 : await pay(price.goodsId, units)
    if (order_id === undefined) return undefined
    const pageKey = kind.isPaidLater ? uuid(16) : undefined
    const head = { order_id, pageKey, fee, name, cmsId: cmsId || undefined }
    const job = { ...head, promptEn: promptEn || undefined, ...order.wish, ...prepared.wish }
    const answer = await persist(
      () => askMaker<never>(kind.path, job),
      (told) => !told,
    )
    // The server may take a request that the service behind it then refuses.
    const accepted = answer?.code === 0 && kind.accepted((answer.result ?? {}) as never)
    if (accepted) return accepted
    const isServices = answer?.code === 0 && !!answer.message
    void tell(answer?.message || '提交失败', isServices ? '失败' : '提示')
    return undefined
  }

  async function follow(jobId: string) {
    isRunning.value = true
    shownJob.keep(jobId)
    try {
      for (;;) {
        await pause(EVERY)
        if (page.signal.aborted) return
        const answer = await askMaker<never>(kind.progressPath!, { jobId, model: kind.model })
        // The work goes on, whoever hears of it: a lost or refused question is asked again.
        if (answer && isNone(answer)) return // thrown away meanwhile
        if (answer?.code !== 0) continue
        const told: Progress<Work> = kind.read!(answer.result)
        percent.value = told.percent
        if (told.failure) return void tell(told.failure, '生成失败')
        if (!told.work) continue
        work.value = told.work
        if (kind.done) toast(kind.done, { icon: 'success' })
        return
      }
    } finally {
      isRunning.value = false
      shownJob.forget()
    }
  }
  const left = shownJob.read()
  if (left) void follow(left)

  /** True once the job is accepted; `percent` and `work` tell the rest. */
  async function create(wanted: Order): Promise<boolean> {
    if (isBusy.value || isRunning.value) return false
    isBusy.value = true
    let accepted: string | true | undefined
    try {
      if (!(await requireLogin())) return false
      work.value = undefined
      percent.value = 0
      accepted = await send(wanted)
    } finally {
      isBusy.value = false
      hideLoading()
    }
    if (accepted && accepted !== true) void follow(accepted)
    return !!accepted
  }

  return { create, isBusy, isRunning, percent, work, points }
}
