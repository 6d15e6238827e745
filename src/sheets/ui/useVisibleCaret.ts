import { onBeforeUnmount, watch, type Ref } from 'vue'
import { isKeyboardUp, keyboardHeight, windowSize } from '@/platform/system'
import { later } from '@/text/later'

const ROOM = 8
/** By then the rows below a text that was pasted made room for it, and the page is as long as it gets. */
const SETTLED = 500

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

/**
 * Others add rows and columns, or write much above: where one writes stays under the finger. Call it
 * before that shows, and the result after it.
 */
export function holdInPlace(cell: Element): () => void {
  const before = cell.getBoundingClientRect()
  const isSeen = before.bottom > 0 && before.top < windowSize.height
  return () => {
    // It may have been drawn anew in another line.
    const now = cell.isConnected ? cell : document.querySelector('.cell.open')
    if (!isSeen || !now) return
    const { left, top } = now.getBoundingClientRect()
    if (top !== before.top) scrollerOf(now)?.scrollBy(0, top - before.top)
    const strip = left === before.left ? null : now.closest('.strip, .body, .rings, .circles')
    if (strip) strip.scrollLeft += left - before.left
  }
}

/** Circles scroll by themselves: the line has to stand in them first. */
function showInCircles(circles: Element) {
  const line = caretBox()
  const { top, bottom } = circles.getBoundingClientRect()
  const below = line ? line.bottom + ROOM - bottom : 0
  circles.scrollTop += below > 0 ? below : Math.min(0, (line?.top ?? top) - ROOM - top)
}

/** How much of a line is covered by what stays at the top of the page: its bar, the heads of a sheet. */
function coveredAbove(line: DOMRect, cell: Element): number {
  const top = Math.max(0, line.top)
  const cover = document.elementFromPoint(line.left + 1, top + 1)?.closest('.band, header')
  const edge = cover && !cover.contains(cell) ? cover.getBoundingClientRect().bottom : top
  return edge - line.top
}

/** Where the bar begins, or the sign of the AI at work that lies right above it. */
function edgeOf(bar: HTMLElement): number {
  const { top } = bar.getBoundingClientRect()
  for (const sign of document.getElementsByClassName('above-toolbar')) {
    const box = sign.getBoundingClientRect()
    if (Math.abs(top - box.bottom) < 20) return box.top
  }
  return top
}

/** Keeps what is being typed between the top of the page and a bar that lies over its end. */
export function useVisibleCaret(bar: Readonly<Ref<HTMLElement | null>>) {
  let frame = 0
  let seen = NaN // no line yet: also one at the very top of the screen is new
  const settled = later(SETTLED)
  function reveal(looks = 1) {
    cancelAnimationFrame(frame)
    settled.cancel()
    frame = requestAnimationFrame(() => {
      const cell = document.activeElement?.closest('.cell.open')
      const circles = cell?.closest('.circles')
      if (circles) showInCircles(circles)
      const box = cell && caretBox()
      if (!box || !bar.value) return
      const end = Math.min(box.bottom, circles?.getBoundingClientRect().bottom ?? box.bottom)
      const below = end + ROOM - edgeOf(bar.value)
      // Within a line nothing new can be covered, and looking costs more than the letter.
      const above = box.top === seen ? 0 : coveredAbove(box, cell)
      seen = box.top
      const way = below > 0 ? below : above > 0 ? -above - ROOM : 0
      if (way) scrollerOf(circles?.parentElement ?? cell)?.scrollBy(0, way)
      if (way && looks === 1) reveal(2) // from far away it may come to stand below the heads
      else if (looks < 3 && (circles || (way && below > 0))) settled(() => reveal(3))
    })
  }
  const look = () => reveal()
  const stop = () => {
    cancelAnimationFrame(frame)
    settled.cancel()
    document.removeEventListener('selectionchange', look)
    document.removeEventListener('touchmove', settled.cancel)
  }
  watch(bar, (shown) => {
    stop()
    if (!shown) return
    document.addEventListener('selectionchange', look)
    document.addEventListener('touchmove', settled.cancel) // a finger goes where it likes
    reveal()
  })
  watch([keyboardHeight, isKeyboardUp, () => windowSize.width], look)
  onBeforeUnmount(stop)
}
