import { extractTextFromHTML, isEditedHtml, textToHtml } from '@/text/html'
import { changeCells, allCells } from './cells'
import type { Sheet } from './model'

/** Plain text as a cell keeps it; an empty text leaves the cell empty. */
export const textCell = (text: string) => (text ? `<p>${textToHtml(text)}</p>` : '')

/** Text of a template that shows until somebody writes something: its editor opens empty. */
export const isPlaceholder = (html: string) => html !== '' && !isEditedHtml(html)

const articleSigns: Record<string, string> = {
  mdash: '—',
  ndash: '–',
  deg: '°',
  reg: '®',
  yen: '¥',
  ldquo: '“',
  rdquo: '”',
  hellip: '…',
  nbsp: ' ',
}

/**
 * What an editor gives, as it is stored: without font sizes (the reader chooses those) and without
 * the leftovers of articles pasted from the web, whose paragraphs may be joined. References that
 * guard markup ("&lt;") stay.
 */
export function cleanEditorHtml(html: string, joinParagraphs = false): string {
  let clean = html.replace(/font-size:[^;"']*;?\s*/g, '')
  if (clean.includes('section class') || clean.includes('ql-cursor')) {
    clean = clean
      .replaceAll('＆', '&amp;')
      .replace(/&(\w+);/g, (whole, name: string) => articleSigns[name] ?? whole)
    if (joinParagraphs) clean = clean.replaceAll('</p><p>', '')
  }
  return clean.replaceAll('<li>', "<li style='margin-bottom:0.3em'>")
}

/** The text without colours, sizes and paragraphs; bold, lists, links and pictures stay. */
export function cleanHtmlFormat(html: string): string {
  return html
    .replace(/<[^>]*>/g, (tag) => tag.replace(/\s+style\s*=\s*("[^"]*"|'[^']*'|[^\s>]+)/gi, ''))
    .replace(/\s*<\/?p(\s[^>]*)?>\s*/gi, '')
    .trim()
}

/** What the voice reads: a short pause after each paragraph. */
export const speechText = (html: string) => extractTextFromHTML(html.replaceAll('</p>', '。'))

export function getFrontChars(text: string, count: number): string {
  return text.length > count ? text.slice(0, count) : text
}

// Struck-through text is private: only who wrote it may read it. Its author is noted on the run.

interface PrivateRun {
  start: number
  end: number
  author: string
}

function privateRuns(html: string): PrivateRun[] {
  const runs: PrivateRun[] = []
  let depth = 0
  for (const tag of html.matchAll(/<(\/?)s(\s[^>]*)?>/gi)) {
    if (tag[1]) {
      if (depth > 0 && --depth === 0) runs.at(-1)!.end = tag.index + tag[0].length
    } else if (depth++ === 0) {
      const author = /\sdata-author=["']?([^"'\s>]+)/.exec(tag[2] ?? '')?.[1] ?? ''
      runs.push({ start: tag.index, end: html.length, author })
    }
  }
  return runs
}

/** Notes `uid` as the author of private text that has none yet. */
export function signPrivate(html: string, uid: string): string {
  if (!uid || !html.includes('<s')) return html
  return html.replace(/<s(\s[^>]*)?>/gi, (tag, rest: string = '') =>
    rest.includes('data-author=') ? tag : `<s${rest} data-author="${uid}">`,
  )
}

/** True when the text holds private text of somebody else: `uid` may then not edit the cell. */
export function hasOthersPrivate(html: string, uid: string, owner: string): boolean {
  return privateRuns(html).some((run) => (run.author || owner) !== uid)
}

/** The text as `uid` may see it. Private text without a noted author belongs to the owner. */
export function maskPrivate(html: string, uid: string, owner: string): string {
  let from = 0
  let masked = ''
  for (const run of privateRuns(html)) {
    if ((run.author || owner) === uid) continue
    masked += `${html.slice(from, run.start)}*`
    from = run.end
  }
  return from ? masked + html.slice(from) : html
}

/** The sheet as `uid` may see it; what is copied, exported or read aloud comes from this. */
export function maskSheet(sheet: Sheet, uid: string, owner: string): Sheet {
  const changes = allCells(sheet)
    .filter(({ html }) => html.includes('<s'))
    .map(({ key, html }) => [key, { html: maskPrivate(html, uid, owner) }] as const)
  return changes.length ? changeCells(sheet, new Map(changes)) : sheet
}
