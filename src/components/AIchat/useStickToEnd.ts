import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { isCellOpen } from '@/sheets/ui/useOpenCell'

/** Keeps a growing list at its end, unless the reader has scrolled up. */
export function useStickToEnd(scroller: Ref<HTMLElement | null>, content: Ref<HTMLElement | null>) {
  let isAtEnd = true
  let lastTop = 0
  const toEnd = () => {
    isAtEnd = true
    scroller.value?.scrollTo({ top: scroller.value.scrollHeight })
  }
  // Tells once a frame, after the layout: growing text, a picture that came, the keyboard.
  let observer: ResizeObserver | undefined
  onMounted(() => {
    // Whoever writes in a table of the list stays there.
    observer = new ResizeObserver(() => isAtEnd && !isCellOpen.value && toEnd())
    observer.observe(scroller.value!)
    observer.observe(content.value!)
  })
  onBeforeUnmount(() => observer?.disconnect())

  function scrolled() {
    const { scrollTop, scrollHeight, clientHeight } = scroller.value!
    // The list may have grown since it was scrolled: only a way up is the reader's.
    if (scrollHeight - scrollTop - clientHeight < 40) isAtEnd = true
    else if (scrollTop < lastTop) isAtEnd = false
    lastTop = scrollTop
  }
  /** Shows what stands above the list; growing text leaves it in sight. */
  function toTop() {
    isAtEnd = false
    lastTop = 0
    scroller.value?.scrollTo({ top: 0 })
  }
  return { toEnd, toTop, scrolled }
}
