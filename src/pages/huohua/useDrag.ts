import { onBeforeUnmount, ref } from 'vue'

type Axis = 'x' | 'y' | 'both'
/** How far something may go from where it lies, in px to either side. */
type Reach = () => number

const FRICTION = 0.94
const TAP = 6

/** Lets a finger move something along an axis, with a swing at the end; a touch that doesn't move is a tap. */
export function useDrag(axis: Axis, reach: Reach, tap: (event: MouseEvent) => void = () => {}) {
  const at = ref({ x: 0, y: 0 })
  let from: { x: number; y: number; startX: number; startY: number } | undefined
  let speed = { x: 0, y: 0 }
  let frame = 0
  let way = 0

  const within = (value: number) => Math.max(-reach(), Math.min(reach(), value))
  function place(x: number, y: number) {
    at.value = { x: axis === 'y' ? 0 : within(x), y: axis === 'x' ? 0 : within(y) }
  }

  function down(event: PointerEvent) {
    cancelAnimationFrame(frame)
    ;(event.currentTarget as Element).setPointerCapture(event.pointerId)
    from = { x: event.clientX, y: event.clientY, startX: at.value.x, startY: at.value.y }
    speed = { x: 0, y: 0 }
    way = 0
  }
  function move(event: PointerEvent) {
    if (!from) return
    const x = event.clientX - from.x
    const y = event.clientY - from.y
    way = Math.max(way, Math.hypot(x, y))
    const before = at.value
    place(from.startX + x, from.startY + y)
    speed = { x: at.value.x - before.x, y: at.value.y - before.y }
  }
  function swing() {
    speed = { x: speed.x * FRICTION, y: speed.y * FRICTION }
    place(at.value.x + speed.x, at.value.y + speed.y)
    if (Math.hypot(speed.x, speed.y) > 0.3) frame = requestAnimationFrame(swing)
  }
  function up() {
    if (!from) return
    from = undefined
    if (way >= TAP && axis === 'both') swing()
  }
  // A menu that opened before the click would take that as a tap beside it.
  const click = (event: MouseEvent) => void (way < TAP && tap(event))
  onBeforeUnmount(() => cancelAnimationFrame(frame))

  return {
    at,
    on: { pointerdown: down, pointermove: move, pointerup: up, pointercancel: up, click },
  }
}
