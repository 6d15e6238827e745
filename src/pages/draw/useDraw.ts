import { ref, shallowRef, watch, type Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { buildAddress, type Query } from '@/platform/pages'
import type { StartingPoint } from '@/records/startingPoint'
import { requireLogin } from '@/session/session'
import type { DrawKind, Drawn } from './draws'

/** Whoever draws again waits a moment, as for a page that turns. */
const TURNING = 1000

export function useDraw(
  kind: DrawKind,
  mode: Readonly<Ref<StartingPoint | undefined>>,
  page: { path: string; query: Query },
) {
  const question = ref(page.query.zhuti ?? '')
  const drawn = shallowRef<Drawn>()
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

  async function draw(numbers?: number[]) {
    if (isDrawing.value || !mode.value) return
    const turn = ++latest
    isDrawing.value = true
    const turned = hasDrawn && !kind.isQuick && new Promise((done) => setTimeout(done, TURNING))
    try {
      const [found] = await Promise.all([kind.draw(mode.value, numbers), turned])
      if (turn !== latest) return
      drawn.value = found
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
    // Who has to sign in first finds the question again.
    const zhuti = question.value.trim() || undefined
    if (!(await requireLogin(buildAddress(page.path, { zhuti })))) return
    isStarting.value = true
    if (await drawn.value.start(question.value.trim())) question.value = ''
    isStarting.value = false
  }

  return { question, drawn, isOpen, isDrawing, draw, start }
}
