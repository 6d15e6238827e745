/** Who taps twice on what closes a dialog means nothing that lies, or comes up, below the finger. */
export function ignoreSecondTaps() {
  let dialog: HTMLDialogElement | null = null
  /** It may be open again by then, with another question. */
  let hasClosed = false
  function tapped(event: MouseEvent) {
    if (event.detail < 2) {
      if (event.type === 'click') return
      dialog = (event.target as Element).closest('dialog')
      hasClosed = false
    } else if (dialog && (hasClosed || !dialog.open)) {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  addEventListener('mousedown', tapped, { capture: true })
  addEventListener('click', tapped, { capture: true })
  addEventListener('close', ({ target }) => (hasClosed ||= target === dialog), { capture: true })
}
