import { pageStack } from '../pages'

// A finger comes down again within so many pixels; a browser also counts taps that are wider apart.
const SAME_PLACE = 20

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
  function tapped(event: MouseEvent) {
    if (event.detail < 2) {
      if (event.type === 'click') return
      place = event
      dialog = dialogOf(event)
      hasClosed = false
      page = frontPage()
      wasOnce = isOnce(event)
    } else if (isNear(event) && (wasOnce || isOnce(event) || isElsewhere(event))) {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  addEventListener('mousedown', tapped, { capture: true })
  addEventListener('click', tapped, { capture: true })
  addEventListener('close', ({ target }) => (hasClosed ||= target === dialog), { capture: true })
}
