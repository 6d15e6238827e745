/** Tags without an end. */
const single = /^<(br|img|hr)\b/i

/** A tag around a whole line or several; others give words a look. */
export const holdsLine = (tag: string) => /^<\/?(p|div|ol|ul|li)\b/i.test(tag)

const nameOf = (tag: string) => /\w+/.exec(tag)?.[0] ?? ''
const endOf = (tag: string) => `</${nameOf(tag)}>`

/** The same text with each tag closed before those around it, where two people gave it crossing looks. */
export function nestTags(html: string): string {
  const open: string[] = []
  const nested = html.replace(/<(\/?)(\w+)[^>]*>/g, (tag, end: string, name: string) => {
    if (single.test(tag)) return tag
    if (!end) {
      open.push(tag)
      return tag
    }
    const at = open.findLastIndex((one) => nameOf(one) === name)
    if (at < 0) return ''
    const inner = open.splice(at).slice(1)
    // A look goes on behind the end of another one, but not behind the end of its line.
    const next = holdsLine(tag) ? [] : inner
    open.push(...next)
    return [...inner.toReversed().map(endOf), tag, ...next].join('')
  })
  return nested + open.toReversed().map(endOf).join('')
}
