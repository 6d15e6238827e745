import { onBeforeUnmount, watch, type Ref } from 'vue'
import { overReload } from '@/platform/overReload'

const PAUSE = 100
const ATTEMPTS = 100
/** What comes late above the place still moves it for so many steps. */
const STEADY = 5
const hands = ['pointerdown', 'wheel', 'keydown'] as const

/** Phones load an app anew that rested for a while: each page then stands where its reader left it. */
export function useScrollPlace(
  id: number,
  scroller: Readonly<Ref<HTMLElement | null>>,
  isShown: () => boolean,
) {
  const kept = overReload<number>('scrollPlace', id)
  const wanted = kept.read() ?? 0
  let isWaiting = wanted > 0
  let place = 0
  let timer: ReturnType<typeof setInterval> | undefined

  function rest() {
    isWaiting = false
    clearInterval(timer)
    scroller.value?.style.removeProperty('--far')
    for (const hand of hands) removeEventListener(hand, rest)
  }

  /** The text comes bit by bit; whoever touches the page in the meantime goes elsewhere. */
  function seek() {
    if (!isWaiting || timer) return
    let left = ATTEMPTS
    timer = setInterval(() => {
      const box = scroller.value
      if (!box || !left--) return rest()
      // What is only drawn near the screen has its real height from now on.
      box.style.setProperty('--far', 'visible')
      if (box.scrollHeight - box.clientHeight < wanted) return
      box.scrollTop = wanted
      left = Math.min(left, STEADY)
    }, PAUSE)
    for (const hand of hands) addEventListener(hand, rest)
  }
  watch(isShown, (shown) => shown && seek(), { immediate: true, flush: 'post' })

  // Nothing is measured here: a page that closes has its last words to send.
  function keep() {
    if (document.hidden && !isWaiting) kept.keep(Math.round(place))
  }
  // A reload hides the page first.
  document.addEventListener('visibilitychange', keep)
  onBeforeUnmount(() => {
    rest()
    document.removeEventListener('visibilitychange', keep)
  })

  /** Is told how far the page is scrolled. */
  return (top: number) => void (place = top)
}
