import { onBeforeUnmount, watch, type Ref } from 'vue'
import { keyboardHeight } from '@/platform/system'

const ROOM = 8

/** The box of the line that the caret stands in. */
function caretBox(): DOMRect | undefined {
  const selection = getSelection()
  if (!selection?.rangeCount || !selection.focusNode) return undefined
  const box = selection.getRangeAt(0).getBoundingClientRect()
  if (box.height) return box
  // An empty line has a place, but its range has none.
  const { focusNode } = selection
  const line = focusNode instanceof Element ? focusNode : focusNode.parentElement
  return line?.getBoundingClientRect()
}

function scrollerOf(element: Element | null): Element | null {
  for (let one = element; one; one = one.parentElement) {
    const isLonger = one.scrollHeight > one.clientHeight
    if (isLonger && /auto|scroll/.test(getComputedStyle(one).overflowY)) return one
  }
  return null
}

/** Keeps what is being typed above a bar that lies over the end of the page. */
export function useVisibleCaret(bar: Readonly<Ref<HTMLElement | null>>) {
  let frame = 0
  function reveal() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => {
      const cell = document.activeElement?.closest('.cell.open')
      const box = cell && caretBox()
      if (!box || !bar.value) return
      const hidden = box.bottom + ROOM - bar.value.getBoundingClientRect().top
      if (hidden > 0) scrollerOf(cell)?.scrollBy(0, hidden)
    })
  }
  const stop = () => {
    cancelAnimationFrame(frame)
    document.removeEventListener('selectionchange', reveal)
  }
  watch(bar, (shown) => {
    stop()
    if (!shown) return
    document.addEventListener('selectionchange', reveal)
    reveal()
  })
  watch(keyboardHeight, reveal)
  onBeforeUnmount(stop)
}
