import { ref, shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { tenantArticles } from '@/backend/tenants'
import { openPage } from '@/platform/pages'
import { writeAudio } from '@/records/audioLink'
import { newRecord, signature } from '@/records/newRecord'
import { fieldText } from '@/session/keptText'
import { requireLogin } from '@/session/session'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { sparkTenant } from '@/settings/settings'
import { escapeHtml } from '@/text/html'
import { newBoard, redraw, replaceSide, type Board, type Side } from './board'

/** A question between four drawn dimensions, and the thought that comes of it. */
export function useSpark(question: () => string) {
  const board = shallowRef<Board>()
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const ring = ref(0)
  const answer = fieldText('spark')
  const isSaving = ref(false)

  async function load() {
    state.value = 'loading'
    const query = { categoryId: categoryIds.sparks, page: 1, pageSize: 2000 }
    const list = await answered(tenantArticles(sparkTenant, query))
    const found = isOk(list) ? list.data.result : []
    board.value = newBoard(found.map(({ descript }) => descript.split('|')))
    state.value = board.value ? 'ready' : 'failed'
  }

  const change = (next: (board: Board) => Board) =>
    void (board.value = board.value && next(board.value))

  async function save() {
    if (isSaving.value || !(await requireLogin())) return
    isSaving.value = true
    const kind = 'zuhe'
    const [modeId, parentId] = [modeIds.spark, globalData.aichatCID]
    const studyCon = escapeHtml(answer.value).replaceAll('\n', '<br />')
    const made = await newRecord('author', {
      ...signature(),
      categoryId: globalData.itemcate,
      keywords: '思考社：火花答案',
      postJsonString: JSON.stringify({ studyCon }),
      descript: '更新',
      audio: writeAudio({ kind, modeId, parentId }),
      title: question(),
      status2: 0,
    })
    isSaving.value = false
    if (!isOk(made)) return showRefusal(made)
    answer.value = ''
    openPage(`pages/think/${kind}`, { id: made.data.id, cateId: modeId, pid: parentId })
  }

  return {
    board,
    state,
    ring,
    answer,
    isSaving,
    load,
    save,
    redraw: (side: Side) => change((now) => redraw(now, side)),
    write: (side: Side, lines: string[]) => change((now) => replaceSide(now, side, lines)),
  }
}
