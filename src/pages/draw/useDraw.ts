/*
 * Keeps the state of a draw page: question, result, the lot behind it and the dialog's flags. draw
 * asks the given kind for a result and opens the dialog; start closes it, requires a login and
 * hands the question to the result. The lot travels in the address, so a draw can be repeated
 * after signing in.
 */
import { ref, shallowRef, watch, type Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { buildAddress, changeQuery, type usePage } from '@/platform/pages'
import type { StartingPoint } from '@/records/startingPoint'
import { requireLogin } from '@/session/session'
import type { DrawKind, Drawn, Lot } from './draws'

/** Whoever draws again waits a moment, as for a page that turns. */
const TURNING = 1000

export function useDraw(
  kind: DrawKind,
  mode: Readonly<Ref<StartingPoint | undefined>>,
  page: NonNullable<ReturnType<typeof usePage>>,
) {
  const question = ref(page.query.zhuti ?? '')
  const drawn = shallowRef<Drawn>()
  const lot = shallowRef<Lot>([])
  const isOpen = ref(false)
  const isDrawing = ref(false)
  const isStarting = ref(false)
  let hasDrawn = false
  let latest = 0

  // What comes after somebody has closed the dialog opens nothing again.
  watch(isOpen, (open) => {
    if (open) return
    latest += 1
    isDrawing.value = false
  })

  async function draw(by: Lot = [Math.random(), Math.random()]) {
    if (isDrawing.value || !mode.value) return
    const turn = ++latest
    isDrawing.value = true
    // False on the first draw and for quick kinds; Promise.all lets that pass without waiting.
    const turned = hasDrawn && !kind.isQuick && new Promise((done) => setTimeout(done, TURNING))
    try {
      const [found] = await Promise.all([kind.draw(mode.value, by), turned])
      // A closed dialog has raised latest and already cleared isDrawing, so a late result leaves
      // both alone.
      if (turn !== latest) return
      drawn.value = found
      lot.value = by
      isOpen.value = hasDrawn = true
    } catch (error) {
      console.warn(error)
      if (turn !== latest) return
      toast('没有抽到，请再试一次')
    }
    isDrawing.value = false
  }

  async function start() {
    isOpen.value = false
    if (isStarting.value || !drawn.value) return
    // Who has to sign in first finds the question again, and what was drawn for it.
    const here = { zhuti: question.value.trim() || undefined, lot: lot.value.join() }
    if (!(await requireLogin(buildAddress(page.path, here)))) return
    isStarting.value = true
    try {
      // The question is emptied only when something was begun; otherwise it stays for another try.
      if (await drawn.value.start(question.value.trim())) question.value = ''
    } finally {
      isStarting.value = false
    }
  }

  const { zhuti, lot: former } = page.query
  if (former) {
    watch(
      mode,
      () => {
        changeQuery(page, { zhuti })
        // '0.25,0.5' becomes [0.25, 0.5] again, the form in which start joined it.
        void draw(former.split(',').map(Number))
      },
      { once: true },
    )
  }

  return { question, drawn, lot, isOpen, isDrawing, draw, start }
}
