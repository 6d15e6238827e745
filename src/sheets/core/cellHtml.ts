import { articleSigns } from '@/text/articleHtml'
import { extractTextFromHTML, isEditedHtml, textToHtml } from '@/text/html'
import { othersRuns, replaceRuns, withoutPrivate } from '@/text/privateText'
import { changeCells, allCells } from './cells'
import type { Sheet } from './model'

/** Plain text as a cell keeps it; an empty text leaves the cell empty. */
export const textCell = (text: string) => (text ? `<p>${textToHtml(text)}</p>` : '')

/** Blanks as they were typed: how a cell keeps them follows from what stands beside them. */
export const plainBlanks = (html: string) => html.replace(/&nbsp;|\t/g, ' ')

/** Lines can break at the blanks of such a text, and none gets lost when it is read again. */
export const keepBlanks = (html: string) =>
  plainBlanks(html)
    .replace(/ (?= |<\/(?:p|li)>)/g, '&nbsp;')
    .replace(/(<(?:p|li)(?: [^>]*)?>) /g, '$1&nbsp;')

/** Text of a template that shows until somebody writes something: its editor opens empty. */
export const isPlaceholder = (html: string) => html !== '' && !isEditedHtml(html)

/**
 * What an editor gives, as it is stored: without font sizes (the reader chooses those) and without
 * the leftovers of articles pasted from the web, whose paragraphs may be joined. References that
 * guard markup ("&lt;") stay.
 */
export function cleanEditorHtml(html: string, joinParagraphs = false): string {
  // Only in tags: whoever writes of a "font-size:" would lose what follows, or the mark of private words.
  let clean = html.replace(/<[^<>]*>/g, (tag) => tag.replace(/font-size:[^;"']*;?\s*/g, ''))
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
    .replace(/<[^>]*>/g, (tag) =>
      tag.replace(/(\S)(?:\s+style\s*=\s*(?:"[^"]*"|'[^']*'|[^\s>]+))+/gi, '$1'),
    )
    .replace(/(?:\s|<\/?p(?:\s[^>]*)?>)+/gi, (found) => (found.includes('<') ? '' : found))
    .trim()
}

/** What the voice reads: a short pause after each paragraph. */
export const speechText = (html: string) => extractTextFromHTML(html.replaceAll('</p>', '。'))

export function getFrontChars(text: string, count: number): string {
  return text.length > count ? text.slice(0, count) : text
}

/** Notes `uid` as the author of private text that has none yet. */
export function signPrivate(html: string, uid: string): string {
  if (!uid || !html.includes('<s')) return html
  return html.replace(/<s(\s[^<>]*)?>/gi, (tag, rest: string = '') =>
    rest.includes('data-author=') ? tag : `<s${rest} data-author="${uid}">`,
  )
}

/** True when the text holds private text of somebody else: `uid` may then not edit the cell. */
export const hasOthersPrivate = (html: string, uid: string, owner: string) =>
  othersRuns(html, uid, owner).length > 0

/** The text as `uid` may see it. */
export const maskPrivate = (html: string, uid: string, owner: string) =>
  replaceRuns(html, othersRuns(html, uid, owner), () => '*')

/** A cell's words where others may read them, as in the title of a document that it leads to. */
export const openWords = (html: string) => extractTextFromHTML(withoutPrivate(html))

/** The sheet as `uid` may see it; what is copied, exported or read aloud comes from this. */
export function maskSheet<S extends Sheet>(sheet: S, uid: string, owner: string): S {
  const changes = allCells(sheet)
    .filter(({ html }) => html.includes('<s'))
    .map(({ key, html }) => [key, { html: maskPrivate(html, uid, owner) }] as const)
  return changes.length ? changeCells(sheet, new Map(changes)) : sheet
}
