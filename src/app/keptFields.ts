/**
 * Safari keeps a page that one leaves for another site, and on the way back it empties every field that takes
 * no suggestions, also those that the page itself has filled.
 */
export function keepFields() {
  let fields: [HTMLInputElement, string][] = []
  addEventListener('pagehide', () => {
    const all = document.querySelectorAll<HTMLInputElement>('input[autocomplete="off"]')
    fields = [...all].filter(({ type }) => type !== 'password').map((field) => [field, field.value])
  })
  addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return
    // It empties them a moment later.
    setTimeout(() => {
      for (const [field, text] of fields) if (!field.value) field.value = text
    })
  })
}
