/*
 * Sets four prompts, drawn from a tenant's articles, around a question that the user answers.
 * Loading draws a board, or puts the sides kept from before back into it; later changes replace
 * the board, and a watcher stores its sides together with the ring. Saving needs a login, turns
 * the answer into a document, clears the typed texts and opens the new document's page.
 */
import { ref, watch } from 'vue'
import { rowsOf, unusable } from '@/backend/answers'
import { tenantArticles } from '@/backend/tenants'
import { useAnswer } from '@/backend/useAnswer'
import { usePage, useWaysOn } from '@/platform/pages'
import { writeAudio } from '@/records/audioLink'
import { marks } from '@/records/marks'
import { addDocument } from '@/records/newDocument'
import { signature } from '@/records/newRecord'
import { fieldText, keptText } from '@/session/keptText'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { sparkTenant } from '@/settings/settings'
import { escapeHtml } from '@/text/html'
import { newBoard, redraw, replaceSide, withSides, type Board, type Side } from './board'

/** What a page showed last. */
interface Shown {
  page?: number
  uid?: string
  sides: Board['sides']
  ring: number
}

/** A question between four drawn dimensions, and the thought that comes of it. */
export function useSpark(question: () => string) {
  const { openPage } = useWaysOn()
  const page = usePage()?.id
  const kept = keptText<Shown>('board')
  const last = kept.read()
  /**
   * A reload brings back what somebody was thinking about, and so does the login that a guest was sent to;
   * every other visit draws anew.
   */
  const shown = last && (last.page === page || last.uid !== store.uid) ? last : undefined
  const {
    value: board,
    problem,
    load,
  } = useAnswer(async () => {
    const query = { categoryId: categoryIds.sparks, page: 1, pageSize: 2000 }
    const found = await rowsOf(tenantArticles(sparkTenant, query))
    // "a|b" becomes the dimension ["a", "b"]; fewer than four such dimensions make no board.
    const made = newBoard(found.map(({ descript }) => descript.split('|')))
    if (!made) throw unusable('维度还不够，请稍后再试')
    // The kept sides replace the freshly drawn ones, which go back to the pool, so a redraw can't
    // bring up a dimension that is already shown.
    return shown ? withSides(made, shown.sides) : made
  })
  const ring = ref(shown?.ring ?? 0)
  // While there is no board nothing is written, so the sides kept from before aren't overwritten.
  watch([board, ring], () => {
    if (!board.value) return
    kept.write({ page, uid: store.uid, sides: board.value.sides, ring: ring.value })
  })
  const answer = fieldText('spark')
  /** Dimensions that were typed: another draw or a reload doesn't take them. */
  const own = {
    top: fieldText('dimension', 'top'),
    bottom: fieldText('dimension', 'bottom'),
    right: fieldText('dimension', 'right'),
    left: fieldText('dimension', 'left'),
  }
  const isSaving = ref(false)

  // The board is replaced rather than mutated, which is what the watcher reacts to. A redraw from
  // an empty pool returns the same board, so nothing is stored again.
  const change = (next: (board: Board) => Board) =>
    void (board.value = board.value && next(board.value))

  async function save() {
    if (isSaving.value || !(await requireLogin())) return
    isSaving.value = true
    const kind = 'zuhe'
    const [modeId, parentId] = [modeIds.spark, globalData.aichatCID]
    // Escaping comes first: the other way round, the inserted br tags would be escaped too.
    const studyCon = escapeHtml(answer.value).replaceAll('\n', '<br />')
    const made = await addDocument('author', {
      ...signature(),
      categoryId: globalData.itemcate,
      keywords: '思考社：火花答案',
      postJsonString: JSON.stringify({ studyCon }),
      descript: marks.normal,
      audio: writeAudio({ kind, modeId, parentId }),
      title: question(),
      status2: 0,
    })
    isSaving.value = false
    // Without a new document the typed texts stay, so saving can be tried again.
    if (!made) return
    for (const text of [answer, ...Object.values(own)]) text.value = ''
    keptText('start', 'spark').clear()
    openPage(`pages/think/${kind}`, { id: made.id, cateId: modeId, pid: parentId })
  }

  return {
    board,
    problem,
    ring,
    answer,
    own,
    isSaving,
    load,
    save,
    redraw: (side: Side) => change((now) => redraw(now, side)),
    write: (side: Side, lines: string[]) => change((now) => replaceSide(now, side, lines)),
  }
}
