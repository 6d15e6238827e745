/**
 * A keyboard holds a word open while it is written: pinyin until a word is chosen, and on many phones
 * every English word. Its keys are the keyboard's own, and what follows must know what stands there.
 */
export function mindOpenWords() {
  let field: EventTarget | null = null
  addEventListener('compositionstart', ({ target }) => void (field = target), { capture: true })
  addEventListener('compositionend', () => void (field = null), { capture: true })

  // Bound fields wait for the end of a word, and take a change for it.
  const tellWord = () => void field?.dispatchEvent(new Event('change'))
  for (const end of ['pointerdown', 'visibilitychange', 'popstate'])
    addEventListener(end, tellWord, { capture: true })

  addEventListener(
    'keydown',
    (event) => {
      // No other property says so in every browser: some end the word before its last key.
      if (event.keyCode !== 229) return event.key === 'Enter' && tellWord()
      event.stopImmediatePropagation()
      if (event.key === 'Escape') event.preventDefault() // would empty a search field
    },
    { capture: true },
  )
}
