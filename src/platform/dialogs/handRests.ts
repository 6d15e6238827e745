const isTyping = () =>
  !!document.activeElement?.matches('input, textarea, [contenteditable="true"]')

/** Resolves once nobody types: a question that nobody asked for would swallow the words. */
export async function handRests() {
  while (isTyping()) {
    await new Promise((done) => document.addEventListener('focusout', done, { once: true }))
    await new Promise((done) => setTimeout(done, 300)) // from one field to the next
  }
}
