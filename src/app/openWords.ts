/**
 * A keyboard holds a word open while it is written: pinyin until a word is chosen, and on many phones
 * every English word. Its keys are the keyboard's own, and what follows must know what stands there.
 */
export function mindOpenWords() {
  let field: HTMLElement | null = null
  const open = ({ target }: Event) => void (field = target as HTMLElement)
  addEventListener('compositionstart', open, { capture: true })
  addEventListener('compositionend', () => void (field = null), { capture: true })

  function tellWord({ target }: Event) {
    // Bound fields wait for the end of a word, and take a change for it.
    if (!field?.isContentEditable) return field?.dispatchEvent(new Event('change'))
    // Tools leave the focus in a text, and its editor does nothing to an open word. It tells one itself when the
    // phone sleeps, and the caret stays behind it.
    if (!(target instanceof Element) || field.contains(target)) return
    const text = field
    text.blur()
    text.focus({ preventScroll: true })
  }
  for (const end of ['pointerdown', 'visibilitychange', 'popstate'])
    addEventListener(end, tellWord, { capture: true })

  addEventListener(
    'keydown',
    (event) => {
      // No other property says so in every browser: some end the word before its last key.
      if (event.keyCode !== 229) return event.key === 'Enter' && tellWord(event)
      event.stopImmediatePropagation()
      if (event.key === 'Escape') event.preventDefault() // would empty a search field
    },
    { capture: true },
  )
}
