// A comment is stored as it was typed; a reply to a reply names that one's writer behind "||".

/** Somewhere in the text this sign asks for the writer's name to be left out. */
const NAMELESS = '匿'

const typedPart = (content: string) => content.split('||', 1)[0]!

/** Whether the writer wants to stay unknown. The name of whoever is answered doesn't count. */
export const isAnonymous = (content: string) => typedPart(content).includes(NAMELESS)

const signs: Readonly<Record<string, string>> = {
  mdash: '—',
  ndash: '–',
  ldquo: '“',
  rdquo: '”',
  quot: '"',
  gt: '>',
  lt: '<',
  nbsp: ' ',
  hellip: '…',
  '#39': "'",
}

/** The text for others to read, and whom it answers. Some back ends escape it, even twice. */
export function readComment(content: string): { text: string; answers: string } {
  const clean = content
    .replaceAll('＆', '&')
    .replace(/&(?:amp;)+/g, '&')
    .replace(/<\/?p>/g, '')
    .replace(/&(#?\w+);/g, (whole, name: string) => signs[name] ?? whole)
    .replace(/<br\s*\/?>/g, '\n')
  return {
    text: typedPart(clean).replaceAll(NAMELESS, ''),
    answers: clean.split('||')[1] ?? '',
  }
}

/** What is stored: typed bars can't cut a text short. */
export const writeComment = (text: string, answers?: string) =>
  text.replaceAll('||', '｜｜') +
  (answers === undefined ? '' : `||${answers.replaceAll('|', '｜')}`)
