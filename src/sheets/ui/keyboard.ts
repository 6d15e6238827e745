// Phones open their keyboard only for a focus that happens inside the tap, and close it as soon as
// nothing has the focus. The editor of a cell comes a moment after the tap, so this field holds the
// keyboard in between.
let field: HTMLTextAreaElement | undefined

/** Call it in the tap itself, before anything on the page changes. */
export function holdKeyboard({ y }: { y: number }) {
  if (!field) {
    field = document.createElement('textarea')
    field.tabIndex = -1
    field.setAttribute('aria-hidden', 'true')
    // 16 px: smaller fields make some phones zoom in.
    field.style.cssText =
      'position:fixed;left:0;width:1px;height:1px;padding:0;border:0;opacity:0;font-size:16px;pointer-events:none'
  }
  field.style.top = `${y}px`
  document.body.append(field)
  field.focus({ preventScroll: true })
}

/** The editor has the focus now. Gives what was typed before it came. */
export function letKeyboardGo(): string {
  const typed = field?.value ?? ''
  field?.remove()
  field = undefined
  return typed
}
