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

/** What scrolls around a cell, the page at the end. */
function scrollersOf(cell: Element): Element[] {
  const all: Element[] = []
  for (let one: Element | null = cell; one; one = one.parentElement) {
    const isLonger = one.scrollHeight > one.clientHeight
    if (isLonger && /auto|scroll/.test(getComputedStyle(one).overflowY)) all.push(one)
  }
  return all
}

/** Where a part of the sheet scrolls by itself, the line has to stand in that part first. */
function showInParts(cell: Element) {
  for (const part of scrollersOf(cell).slice(0, -1)) {
    const line = caretBox()!
    const { top, bottom } = part.getBoundingClientRect()
    const below = line.bottom + ROOM - bottom
    part.scrollTop += below > 0 ? below : Math.min(0, line.top - ROOM - top)
  }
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
      let box = caretBox()
      if (!cell || !box || !bar.value) return
      if (box.top !== seen) {
        showInParts(cell)
        box = caretBox()!
      }
      const below = box.bottom + ROOM - edgeOf(bar.value)
      // Within a line nothing new can be covered, and looking costs more than the letter.
      const above = box.top === seen ? 0 : coveredAbove(box, cell)
      seen = box.top
      const way = below > 0 ? below : above > 0 ? -above - ROOM : 0
      if (!way) return
      scrollersOf(cell).at(-1)?.scrollBy(0, way)
      if (looks === 1) reveal(2) // from far away it may come to stand below the heads
      else if (looks === 2 && below > 0) settled(() => reveal(3))
    })
  }
  const look = () => reveal()
  const stop = () => {
    cancelAnimationFrame(frame)
    settled.cancel()
    document.removeEventListener('selectionchange', look)
  }
  watch(bar, (shown) => {
    stop()
    if (!shown) return
    document.addEventListener('selectionchange', look)
    reveal()
  })
  watch([keyboardHeight, isKeyboardUp, () => windowSize.width], look)
  onBeforeUnmount(stop)
}
