/** A file that is dropped beside a text would open in place of the app. */
export function turnAwayStrayFiles() {
  const turnAway = (event: DragEvent) => {
    const { target, dataTransfer } = event
    if (event.defaultPrevented || !dataTransfer?.types.includes('Files')) return
    if (target instanceof Element && target.closest('[contenteditable="true"], input')) return
    event.preventDefault()
    dataTransfer.dropEffect = 'none'
  }
  addEventListener('dragover', turnAway)
  addEventListener('drop', turnAway)
}
