import { getCurrentScope, onScopeDispose, ref, shallowReactive } from 'vue'
import { answered, showRefusal } from '@/backend/answers'
import { confirmed, toast } from '@/platform/dialogs'
import { goBack, onBackPress, rememberPlace } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { order } from '@/session/order'
import { answerGoods, openCharge, readAnswerPrice, readPurse } from '@/session/purse'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { answering, type PaidAnswer, type Question } from './answering'
import { helper } from './relay'

export type { PaidAnswer, Question }

const keptNumber = (key: string) => ({
  enumerable: true,
  get: () => Number(getStorage(key)) || 0,
  set: (value: number) => setStorage(key, value),
})

/** Smooth also in a window that isn't drawn, where no frame ever comes. */
function nextFrame(run: () => void) {
  if (document.hidden) setTimeout(run, 200)
  else requestAnimationFrame(run)
}

const { ask, checkPoints } = answering({
  requireLogin,
  readPurse: () => answered(readPurse()),
  readPrice: readAnswerPrice,
  order: () => order('answer', { goodsJsonStr: answerGoods(), autoDeliver: true }),
  confirmed,
  recharge: openCharge,
  tell: (message) => toast(message),
  showRefusal,
  stream: (name, request, options) =>
    helper[name](
      { uid: store.uid, subMain: globalData.subDomain, user: `vudi-${store.uid}`, ...request },
      options,
    ),
  nextFrame,
  kept: Object.defineProperties(
    { toldPrice: 0, openOrder: 0 },
    {
      toldPrice: keptNumber('aiToldPrice'),
      openOrder: keptNumber('aiOpenOrder'),
    },
  ),
})

/** Whether the user may ask at all; else they were asked to sign in or to recharge. */
export { checkPoints }

/** Answers that somebody waits for, and that end with their page; each tells whether that is in front. */
const awaited = new Map<AbortController, () => boolean>()

const confirmLeaving = () => confirmed({ content: 'AI还在生成中，是否退出当前页面？' })

/** Asks whoever leaves while the AI is at work: that ends the answer, and what is paid for with it. */
export const askBeforeLeaving = (isAtWork: () => boolean) =>
  onBackPress(() => {
    if (!isAtWork()) return false
    void confirmLeaving().then((isLeaving) => {
      if (isLeaving) goBack()
    })
    return true
  })

/** The same where another part of a page takes the place of the one that the AI writes in. */
export const mayEndAnswers = async () =>
  ![...awaited.values()].some((isHere) => isHere()) || confirmLeaving()

/**
 * Asks the AI for one page or component: one answer at a time, a second tap does nothing, and leaving
 * ends what is under way.
 */
export function usePaidAnswer(
  options: {
    /** A new question may follow as soon as the answer to the last one flows. */
    several?: boolean
    /** The answer is finished and kept although its page is gone. */
    outlivesPage?: boolean
    /** Nobody asked for it, so nobody who leaves is asked about it. */
    byItself?: boolean
  } = {},
) {
  /** From the tap until the answer begins to flow. */
  const isAsking = ref(false)
  const running = shallowReactive(new Set<AbortController>())
  const endsWithPage = !options.outlivesPage && !!getCurrentScope()

  async function askHere(question: Omit<Question, 'signal'>): Promise<PaidAnswer> {
    if (isAsking.value || (running.size && !options.several)) return { ending: 'unasked', text: '' }
    isAsking.value = true
    const line = new AbortController()
    running.add(line)
    if (endsWithPage && !options.byItself) awaited.set(line, rememberPlace())
    let hasBegun = false
    const begin = () => {
      if (!hasBegun) isAsking.value = false
      hasBegun = true
    }
    try {
      return await ask({
        ...question,
        signal: line.signal,
        onText(added, whole) {
          begin()
          question.onText?.(added, whole)
        },
      })
    } finally {
      begin()
      running.delete(line)
      awaited.delete(line)
    }
  }

  const stop = () => running.forEach((line) => line.abort())
  if (endsWithPage) {
    onScopeDispose(stop)
    if (!options.byItself) askBeforeLeaving(() => running.size > 0)
  }

  return { ask: askHere, stop, isAsking, running }
}
