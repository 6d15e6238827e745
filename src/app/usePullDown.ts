/*
 * Follows one finger from touchstart to touchend through a shared start point, which exists only
 * while a touch may still become a pull. The distance goes out as a ref, and refreshing blocks a
 * new pull until the refresh has settled.
 */
import { onBeforeUnmount, onMounted, ref, type Ref } from 'vue'

const FAR_ENOUGH = 56

/** Pulling a page down at its top refreshes it. Gives how far it is pulled, in px. */
export function usePullDown(
  scroller: Readonly<Ref<HTMLElement | null>>,
  isWanted: () => boolean,
  refresh: () => Promise<unknown>,
) {
  const pulled = ref(0)
  const refreshing = ref(false)
  let start: { x: number; y: number } | undefined

  function began(event: TouchEvent) {
    const touch = event.touches[0]!
    const atTop = scroller.value!.scrollTop <= 0 && !isInsideScrolled(event.target as Element)
    start =
      event.touches.length === 1 && atTop && !refreshing.value && isWanted()
        ? { x: touch.clientX, y: touch.clientY }
        : undefined
  }

  /** A list inside the page that is scrolled down moves itself first. */
  function isInsideScrolled(from: Element) {
    for (
      let step: Element | null = from;
      step && step !== scroller.value;
      step = step.parentElement
    )
      if (step.scrollTop > 0) return true
    return false
  }

  function moved(event: TouchEvent) {
    if (!start) return
    const touch = event.touches[0]!
    const down = touch.clientY - start.y
    // Decided only before the pull shows: an upward or mostly sideways move gives the touch back
    // to the browser for good.
    if (!pulled.value && (down < 0 || Math.abs(touch.clientX - start.x) > Math.abs(down))) {
      start = undefined
      return
    }
    if (down < 8) return
    event.preventDefault()
    // The page moves half as far as the finger, after 8 px of slack: 120 px of finger give 56,
    // just enough to refresh, and from 168 px on it stays at 80.
    pulled.value = Math.min(80, (down - 8) / 2)
  }

  async function ended() {
    if (!start) return
    start = undefined
    if (pulled.value < FAR_ENOUGH) {
      pulled.value = 0
      return
    }
    pulled.value = FAR_ENOUGH
    refreshing.value = true
    // A failed refresh is logged, so the lines below still run and the page goes back up.
    await refresh().catch(console.error)
    refreshing.value = false
    pulled.value = 0
  }

  onMounted(() => {
    const element = scroller.value!
    element.addEventListener('touchstart', began, { passive: true })
    // A passive listener could not call preventDefault, and the browser would scroll along with
    // the pull.
    element.addEventListener('touchmove', moved, { passive: false })
    element.addEventListener('touchend', ended)
    element.addEventListener('touchcancel', ended)
    onBeforeUnmount(() => {
      element.removeEventListener('touchstart', began)
      element.removeEventListener('touchmove', moved)
      element.removeEventListener('touchend', ended)
      element.removeEventListener('touchcancel', ended)
    })
  })

  return { pulled, refreshing }
}
