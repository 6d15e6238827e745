import type { Directive } from 'vue'

export interface PressPoint {
  x: number
  y: number
  target: Element
}

interface PressOptions {
  /** A mouse button held down counts too, not only the right one. */
  mouse?: boolean
  /** A finger may drift up and down as long as nothing scrolls; only moving sideways ends the press. */
  drift?: boolean
  /** A mouse also selects there: its button is held longer, and the right one opens the browser's own menu. */
  text?: boolean
}

const TIME = 500
const MOUSE_TIME = 600
const SHAKE = 5

// There the phone's own menu selects and pastes.
const isTextField = (target: EventTarget | null) =>
  target instanceof Element && target.closest('input, textarea, [contenteditable="true"]') !== null

/** The finger still rests where something opens now: lifting it is no tap on that. */
function ignoreRelease() {
  const ignore = (event: MouseEvent) => {
    if (!event.detail) return // a key
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const end = () => removeEventListener('click', ignore, { capture: true })
  addEventListener('click', ignore, { capture: true })
  addEventListener('pointerdown', end, { capture: true, once: true })
}

/**
 * Runs when a finger rests half a second on the element, or after a click with the right button. The
 * release doesn't count as a tap, and a finger that moves scrolls.
 */
export function onLongPress(
  element: HTMLElement,
  run: (point: PressPoint) => void,
  { mouse = false, drift = false, text = false }: PressOptions = {},
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  let isDone = false
  let isMouse = false

  const press = (event: MouseEvent) => {
    isDone = true
    ignoreRelease()
    run({ x: event.clientX, y: event.clientY, target: event.target as Element })
  }
  const stop = () => clearTimeout(timer)

  element.style.setProperty('-webkit-touch-callout', 'none')
  element.addEventListener('pointerdown', (event) => {
    isDone = false
    isMouse = event.pointerType === 'mouse'
    stop()
    const counts = isMouse ? (mouse || text) && event.button === 0 : event.isPrimary
    if (!counts || isTextField(event.target)) return
    start = { x: event.clientX, y: event.clientY }
    timer = setTimeout(() => press(event), text && isMouse ? MOUSE_TIME : TIME)
  })
  element.addEventListener('pointermove', (event) => {
    const rise = drift && event.pointerType !== 'mouse' ? 0 : event.clientY - start.y
    if (Math.hypot(event.clientX - start.x, rise) > SHAKE) stop()
  })
  for (const end of ['pointerup', 'pointercancel', 'pointerleave'] as const) {
    element.addEventListener(end, stop)
  }
  element.addEventListener('contextmenu', (event) => {
    if (isTextField(event.target) || (text && isMouse)) return
    event.preventDefault() // the phone's own menu for links and pictures, too
    stop()
    if (!isDone) press(event)
  })
}

/** `v-long-press="open"`, or with `.mouse` or `.text`: see `onLongPress`. */
export const vLongPress: Directive<HTMLElement, (point: PressPoint) => void, 'mouse' | 'text'> = {
  mounted(element, binding) {
    const run = { current: binding.value }
    runs.set(element, run)
    onLongPress(element, (point) => run.current(point), binding.modifiers)
  },
  updated(element, binding) {
    runs.get(element)!.current = binding.value
  },
}

const runs = new WeakMap<HTMLElement, { current: (point: PressPoint) => void }>()
