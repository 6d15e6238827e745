type Step = readonly [find: string | RegExp, put: string]

const tags: Step = [/<[^>]*>?/g, '']
const blanks: Step = [/\s+/g, ' ']
const title: Step[] = [
  ['&ldquo;', '“'],
  ['&rdquo;', '”'],
  ['＆', '&'],
  ['&amp;', ''],
  ['&mdash;', '—'],
  ['&ndash;', '–'],
  ['&gt;', '>'],
  ['&lt;', '<'],
  ['&quot;', '"'],
]

/**
 * Ways to turn stored text into plain text. Records were written by many editors, so each reader has
 * its own list, and the order of the steps decides what a doubly escaped text becomes.
 */
const profiles = {
  /** Titles in lists and menus. */
  title,
  /** Text content that an old editor escaped once too often. */
  content: [
    ['font-size:', ''],
    ['＆', '&'],
    ['amp;', ''],
    ['&mdash;', '—'],
    ['&ndash;', '–'],
    ['&lrm;', ''],
    ['&deg;', '°'],
    ['&reg;', '®'],
    ['&yen;', '¥'],
    ['&ldquo;', '“'],
    ['&rdquo;', '”'],
    ['&gt;', '>'],
    ['&lt;', '<'],
    ['&quot;', '"'],
    ['&nbsp;', ' '],
    ['&hellip;', '…'],
    ['&#39;', "'"],
  ],
  tags: [tags],
  /** Plain text of a cell: entities first become characters, then blanks are tidied. */
  cell: [
    tags,
    ['&nbsp;', ' '],
    ['&amp;', '&'],
    ['&lt;', '<'],
    ['&gt;', '>'],
    ['&quot;', '"'],
    ['&#39;', "'"],
    blanks,
    [/^ | $/g, ''],
  ],
  /** Like `cell`, but a blank that was written as an entity stays at the end. */
  clipboard: [
    tags,
    blanks,
    [/^ | $/g, ''],
    ['&nbsp;', ' '],
    ['&amp;', '&'],
    ['&lt;', '<'],
    ['&gt;', '>'],
  ],
} satisfies Record<string, readonly Step[]>

export type TextProfile = keyof typeof profiles

/** Plain text by one of the profiles; "" for anything that isn't text. */
export function plainText(text: unknown, profile: TextProfile): string {
  if (typeof text !== 'string') return ''
  return (profiles[profile] as readonly Step[]).reduce(
    (result, [find, put]) => result.replaceAll(find, put),
    text,
  )
}

export const decodeHtmlEntities = (text: unknown) => plainText(text, 'title')
/** Code names that records are stored under until somebody names them, and what people read. */
const spoken = new Map([
  ['rizez', '能量一圈'],
  ['rizez——过日子', '过日子'],
  ['新的zevo', '新的掌心故事'],
])
export const spokenTitle = (title: string) => spoken.get(title) ?? title
/** "" for a title of blanks, under which documents without one are stored. */
export const formatTitle = (title: unknown) => spokenTitle(decodeHtmlEntities(title)).trim()
export const stripHtmlTags = (text: unknown) => plainText(text, 'tags').trim()
export const extractTextFromHTML = (html: unknown) => plainText(html, 'cell')
export const cleanHtmlToText = (html: unknown) => plainText(html, 'clipboard')

const characters: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
}

/** Decodes exactly one level of character references, named and numbered. */
export function decodeReferences(text: string): string {
  return text.replace(/&(?:#(\d+)|#x([\da-f]+)|(\w+));/gi, (whole, decimal, hex, name: string) => {
    if (name) return characters[name.toLowerCase()] ?? whole
    const code = decimal ? Number(decimal) : Number.parseInt(hex as string, 16)
    return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : whole
  })
}

const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** Makes a text safe to stand inside HTML. */
export const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => references[sign]!)

/** Typed text as HTML: escaped, with its line breaks. */
export const textToHtml = (text: string) => escapeHtml(text).replace(/\r\n?|\n/g, '<br>')

/** Plain text of HTML, line by line. */
export const linesOf = (html: string) =>
  html
    .replace(/<\/(p|li)>|<br\s*\/?>/g, '\n')
    .split('\n')
    .map(extractTextFromHTML)
    .join('\n')
    .trim()

/** True for HTML from an editor, false for plain text such as a placeholder. */
export const isEditedHtml = (text: unknown) => typeof text === 'string' && text.indexOf('</') > 0

/** True when HTML shows nothing: no text and no picture, recording or line. */
export const isBlankHtml = (html: string) =>
  !/<(img|video|audio|iframe|hr)\b/i.test(html) && !plainText(html, 'cell')
