import type { Directive } from 'vue'

export interface PressPoint {
  x: number
  y: number
  target: Element
}

const TIME = 500
const SHAKE = 5

/**
 * `v-long-press="open"`: a finger that rests half a second, or a click with the right button. The
 * release doesn't count as a tap, and a finger that moves scrolls.
 */
export const vLongPress: Directive<HTMLElement, (point: PressPoint) => void> = {
  mounted(element, binding) {
    let timer: ReturnType<typeof setTimeout> | undefined
    let start = { x: 0, y: 0 }
    let isDone = false
    const run = { current: binding.value }
    runs.set(element, run)

    const press = (event: MouseEvent) => {
      isDone = true
      run.current({ x: event.clientX, y: event.clientY, target: event.target as Element })
    }
    const stop = () => clearTimeout(timer)

    element.style.setProperty('-webkit-touch-callout', 'none')
    element.addEventListener('pointerdown', (event) => {
      isDone = false
      stop()
      if (event.pointerType === 'mouse' || !event.isPrimary) return
      start = { x: event.clientX, y: event.clientY }
      timer = setTimeout(() => press(event), TIME)
    })
    element.addEventListener('pointermove', (event) => {
      if (Math.hypot(event.clientX - start.x, event.clientY - start.y) > SHAKE) stop()
    })
    for (const end of ['pointerup', 'pointercancel', 'pointerleave'] as const) {
      element.addEventListener(end, stop)
    }
    element.addEventListener('contextmenu', (event) => {
      event.preventDefault() // the phone's own menu for links and pictures, too
      stop()
      if (!isDone) press(event)
    })
    element.addEventListener(
      'click',
      (event) => {
        if (!isDone) return
        isDone = false
        event.preventDefault()
        event.stopImmediatePropagation()
      },
      { capture: true },
    )
  },
  updated(element, binding) {
    runs.get(element)!.current = binding.value
  },
}

const runs = new WeakMap<HTMLElement, { current: (point: PressPoint) => void }>()
