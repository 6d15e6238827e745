import { nextTick, watch, type Ref } from 'vue'
import { windowSize } from '@/platform/system'

type Part = Readonly<Ref<HTMLElement | null | undefined>>

export interface Sideways {
  /** The part that a finger moves. */
  body: Part
  /** Rows outside of it, which go along: inside they couldn't stay at the top of the page. */
  strips?: readonly Part[]
  /** The key of the open cell. */
  open: () => string
  /** How much of the left side is covered by what stays there. */
  covered?: () => number
  /** How much of the next column shows beside the open one, for the next tap. */
  peek?: number
  moved?: (left: number) => void
}

/** Moves the rows of a wide sheet sideways together, and brings a cell that opens into view. */
export function useSideways({
  body,
  strips = [],
  open,
  covered = () => 0,
  peek = 0,
  moved,
}: Sideways) {
  let offset = 0

  // A sheet that closes while it moves still hears of its last moves.
  function follow() {
    if (!body.value) return
    offset = body.value.scrollLeft
    for (const strip of strips) if (strip.value) strip.value.scrollLeft = offset
    moved?.(offset)
  }
  /** Typing in a head may push it sideways: then the body goes along. */
  function lead(event: Event) {
    const { scrollLeft } = event.target as HTMLElement
    if (body.value && Math.abs(scrollLeft - offset) > 1) body.value.scrollLeft = scrollLeft
  }

  async function show(key: string) {
    if (!key) return
    await nextTick()
    const parts = [body, ...strips].map((part) => part.value)
    const cell = parts
      .map((part) => part?.querySelector('.cell.open'))
      .find((found) => !!found)
      ?.getBoundingClientRect()
    if (!cell || !body.value) return
    const frame = body.value.getBoundingClientRect()
    const start = frame.left + covered()
    if (cell.right <= start) return // it is one of those that stay
    const beyond = Math.min(cell.right + peek - frame.right, cell.left - start)
    const away = cell.left < start ? cell.left - start : Math.max(0, beyond)
    if (away) body.value.scrollBy({ left: away, behavior: 'smooth' })
  }

  watch(open, show)
  // A window made narrower, or a phone that is turned, leaves the open cell in view.
  watch(
    () => windowSize.width,
    () => show(open()),
  )
  return { follow, lead }
}
