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
 * Who taps twice on what opens or closes a page or a dialog means nothing that lies, or comes up, below
 * the finger. Nor does anything hear the second tap where one of both hits a button that is marked `data-once`:
 * by then it does something else, or another one has come up in its place.
 */
export function ignoreSecondTaps() {
  let dialog: HTMLDialogElement | null = null
  /** It may be open again by then, with another question. */
  let hasClosed = false
  let page = 0
  let wasOnce = false
  let place = { x: 0, y: 0 }
  const isNear = ({ x, y }: MouseEvent) => Math.hypot(x - place.x, y - place.y) < SAME_PLACE
  const isElsewhere = (event: MouseEvent) =>
    frontPage() > page || dialogOf(event) !== dialog || hasClosed || dialog?.open === false
  let isTouch = false
  let isSecond = false
  let pressedAt = -QUICK
  const isQuick = (event: MouseEvent) => isTouch && event.timeStamp - pressedAt < QUICK
  function pressed(event: MouseEvent) {
    isSecond = event.detail > 1 || (isQuick(event) && isNear(event))
    pressedAt = isTouch ? event.timeStamp : -QUICK
    if (isSecond) return tappedAgain(event)
    place = event
    dialog = dialogOf(event)
    hasClosed = false
    page = frontPage()
    wasOnce = isOnce(event)
  }
  function tappedAgain(event: MouseEvent) {
    if (!isNear(event) || !(wasOnce || isOnce(event) || isElsewhere(event))) return
    event.preventDefault()
    event.stopPropagation()
  }
  const touched = ({ pointerType }: PointerEvent) => void (isTouch = pointerType === 'touch')
  addEventListener('pointerdown', touched, { capture: true })
  addEventListener('mousedown', pressed, { capture: true })
  // Keys and the app itself click without a tap.
  const clicked = (event: MouseEvent) => event.detail && isSecond && tappedAgain(event)
  addEventListener('click', clicked, { capture: true })
  addEventListener('close', ({ target }) => (hasClosed ||= target === dialog), { capture: true })
}
