import { computed, shallowRef } from 'vue'
import { isNone, isOk, showRefusal, whyClosed } from '@/backend/answers'
import type { Article, Id } from '@/backend/operations'
import { isEvening, readEvening, type Evening, type EveningStep } from '@/games/evening'
import { changeEvening } from '@/games/evenings'
import { tellAtRest } from '@/platform/dialogs/handRests'
import { onPageShow, openPage } from '@/platform/pages'
import { readRecord } from '@/records/rewrite'
import { store } from '@/session/store'

/** Each step of an evening is a page of its own, so that the phone's back leads from one to the other. */
export const openStep = (step: EveningStep, gameId?: Id) =>
  openPage('/pages/energy/index', { ...(gameId && { gameId }), step })

/** The play of a page, as it is stored whenever the page shows. */
export function useEvening(id: Id) {
  const play = shallowRef<Evening>()
  const article = shallowRef<Article>()
  /** Why there is none to show. */
  const refusal = shallowRef('')

  /** Another player deleted it: what is said from now on, nobody finds again. */
  let isGone = false
  function tellGone() {
    isGone = true
    return tellAtRest('这次游戏刚刚被删除了。还没说完的话，请先复制再离开。')
  }

  async function read() {
    const answer = await readRecord(id)
    refusal.value = isOk(answer) || play.value ? '' : whyClosed(answer)
    if (isNone(answer) && play.value && !isGone) void tellGone()
    if (!isOk(answer)) return
    if (!isEvening(answer.data.info)) return void (refusal.value = '它不在游戏记录里')
    article.value = answer.data.info
    play.value = readEvening(answer.data.info)
  }
  onPageShow(read)

  /** Changes what the play holds; a refusal is told. */
  async function change(values: Parameters<typeof changeEvening>[1]): Promise<boolean> {
    const answer = await changeEvening(id, values)
    if (isOk(answer)) play.value = { ...play.value!, ...values }
    else showRefusal(answer)
    return isOk(answer)
  }

  const isMine = computed(() => String(play.value?.owner) === store.uid)
  return { play, article, isMine, refusal, read, change }
}

export type OpenEvening = ReturnType<typeof useEvening>
