import { decodeHTMLAttribute } from 'entities'
import { findClip } from '../../src/sheets/core/clipText.ts'
import { extractTextFromHTML } from '../../src/text/html.ts'
import { decodePart } from '../../src/text/query.ts'
import { AesTools } from '../../src/text/scramble.ts'
import { parseJson } from '../bounds/json.ts'
import { eachTag, eachText } from './storedTexts.ts'

/** Links to some kinds of documents have scrambled ids. */
function plainId(given: string): number {
  const isPlain = /^\d+$/.test(given)
  const plain = isPlain || !/^\w{7,40}$/.test(given) ? given : AesTools.decrypt(given, 'Aes64')
  return /^0*\d{7,15}$/.test(plain) ? Number(plain) : 0
}

/** The documents that an address opens, however an editor has left it, and whatever stands around it. */
function opened(address: string): string[] {
  const plain = decodeHTMLAttribute(address)
    .replace(/font-size:[^;"']*;?\s*/g, '')
    .replaceAll('＆', '&')
  if (!plain.includes('pages/')) return []
  return plain.split(/[?&#]/).flatMap((pair) => {
    const [name = '', value = ''] = pair.replace(/^(?:amp;)+/, '').split('=')
    const isId = /^(?:id|gameId|thinkID)$/.test(decodePart(name))
    return (isId && /\w+/.exec(decodePart(/^[\s\w%+]*/.exec(value)![0]))?.[0]) || []
  })
}

/** Longer than any link, and than all links of a document. */
const [LONGEST_LINK, MOST_LINKS] = [20_000, 2_000_000]

/** Where the link leads that begins here, and how long its tag is; undefined for one without an end. */
function linkAt(html: string, start: number): { href: string; length: number } | undefined {
  let link: ReturnType<typeof linkAt>
  eachTag(html.slice(start, start + LONGEST_LINK), ({ attrs, location }) => {
    const href = attrs.find(({ name }) => name === 'href')?.value ?? ''
    link = { href, length: location!.endOffset }
    return false
  })
  return link
}

/** The articles that a text leads to: its links, and the documents of its cells and steps. Undefined for too many. */
export function namesIn(stored: string, most = Infinity, isClip = false): number[] | undefined {
  const given = new Set<string>()
  let left = MOST_LINKS
  const add = (ids: string[]) => ids.forEach((id) => given.add(id))

  const isWhole = eachText(stored, (text, field) => {
    if (given.size > most || left < 0) return false
    if ((field === 'id' || field === 'lsid') && Number.isInteger(Number(text))) {
      given.add(String(Number(text)))
    }
    // In HTML only links are followed.
    if (!/<[a-z]/i.test(text) || /^\s*(?:\/?pages\/|https?:)/i.test(text)) add(opened(text))
    // From wherever one can begin: what stands before may hide a link from us, and not from browsers.
    for (const { index } of text.matchAll(/<a[\s/]/gi)) {
      const link = linkAt(text, index)
      const isCut = !link && text.length > index + LONGEST_LINK
      left -= isCut ? Infinity : (link?.length ?? text.length - index)
      if (left < 0) break
      if (link) add(/^\d+$/.test(link.href) ? [link.href] : opened(link.href))
    }
    // Copied out of a text, cells are pasted as cells.
    const clip =
      !isClip && /[#&]/.test(text) && findClip(decodeHTMLAttribute(extractTextFromHTML(text)))
    if (clip) {
      const inClip = namesIn(clip.json, most, true)
      if (inClip) add(inClip.map(String))
      else left = -1
    }
    return true
  })
  if (!isWhole || given.size > most || left < 0) return undefined
  const ids = new Set(Array.from(given, plainId))
  ids.delete(0)
  return [...ids]
}

/** The ids in a field that holds nothing else. */
export const idsIn = (field: string) =>
  Array.from(field.matchAll(/\d{7,15}/g), ([id]) => Number(id))

/** A cell that was deleted stays stored, with all that stood in it. */
export function isGone(cell: string): boolean {
  // Most cells stand, and reading their JSON would cost more than this look.
  if (!/"isuse":\s?false/.test(cell)) return false
  try {
    return (parseJson(cell) as { isuse?: unknown } | null)?.isuse === false
  } catch {
    return false
  }
}
