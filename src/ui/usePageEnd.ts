import type { Ref } from 'vue'

const NEAR = 60

/**
 * Tells when the person has come to the end of a page: once, until the content has grown or they
 * have left the end. Give what comes back to the scroll, wheel and touchend events.
 */
export function usePageEnd(scroller: Readonly<Ref<HTMLElement | null>>, reached: () => void) {
  let endedAt = -1

  function look() {
    const { scrollTop, clientHeight, scrollHeight } = scroller.value!
    if (scrollTop + clientHeight < scrollHeight - NEAR) endedAt = -1
    else if (endedAt !== scrollHeight) {
      endedAt = scrollHeight
      reached()
    }
  }

  return {
    look,
    /** A page shorter than the window never scrolls, but has an end too. */
    lookAfterWheel(event: WheelEvent) {
      if (event.deltaY > 0) look()
    },
  }
}
