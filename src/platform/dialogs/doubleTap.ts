import { pageStack } from '../pages'

// A finger comes down again within so many pixels; a browser also counts taps that are wider apart.
const SAME_PLACE = 20
// Not every phone counts taps: some tell of each one as the first.
const QUICK = 350

/** Its number: a page opened later has a higher one, a page one went back to a lower one. */
const frontPage = () => pageStack.value.pages.at(-1)?.id ?? 0

const dialogOf = ({ target }: MouseEvent) => (target as Element).closest('dialog')

// What unfolds something is so by itself.
const ONCE = '[data-once], summary, button[aria-expanded]'
const isOnce = ({ target }: MouseEvent) => !!(target as Element).closest(ONCE)

/**
 * The second of two quick taps at one place isn't heard where the first has opened a page or opened or closed a
 * dialog: nobody means what lies below the finger by then. Nor is it where one of both hits something marked
 * `data-once`, which does something else after the first tap or has given way to another.
 */
export function ignoreSecondTaps() {
  let first = { x: 0, y: 0, page: 0, dialog: null as HTMLDialogElement | null, isOnce: false }
  /** The first one's dialog. It may be open again by then, with another question. */
  let hasClosed = false
  let isTouch = false
  let isSecond = false
  let touchedAt = -QUICK

  function pressed(event: MouseEvent) {
    const { x, y, timeStamp } = event
    const isQuick = event.detail > 1 || (isTouch && timeStamp - touchedAt < QUICK)
    isSecond = isQuick && Math.hypot(x - first.x, y - first.y) < SAME_PLACE
    touchedAt = isTouch ? timeStamp : -QUICK
    if (isSecond) return heardAgain(event)
    first = { x, y, page: frontPage(), dialog: dialogOf(event), isOnce: isOnce(event) }
    hasClosed = false
  }
  function heardAgain(event: MouseEvent) {
    const { page, dialog } = first
    const isElsewhere =
      frontPage() > page || dialogOf(event) !== dialog || hasClosed || dialog?.open === false
    if (!isElsewhere && !first.isOnce && !isOnce(event)) return
    event.preventDefault()
    event.stopPropagation()
  }
  const touched = ({ pointerType }: PointerEvent) => void (isTouch = pointerType === 'touch')
  addEventListener('pointerdown', touched, { capture: true })
  addEventListener('mousedown', pressed, { capture: true })
  // Keys and the app itself click without a tap.
  const clicked = (event: MouseEvent) => event.detail && isSecond && heardAgain(event)
  addEventListener('click', clicked, { capture: true })
  const closed = ({ target }: Event) => void (hasClosed ||= target === first.dialog)
  addEventListener('close', closed, { capture: true })
}
