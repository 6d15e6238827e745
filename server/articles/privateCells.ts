import type { Token } from 'parse5'
import { parseField } from '../../src/sheets/core/fields.ts'
import {
  othersRuns,
  privateRuns,
  replaceRuns,
  withoutPrivate,
  type PrivateRun,
} from '../../src/text/privateText.ts'
import { parseJson } from '../bounds/json.ts'
import { Refusal } from '../operation.ts'
import { eachTag } from './storedTexts.ts'

/** Most cells hold no private text, and reading their JSON would cost more than this look. */
const PRIVATE = /<s[\s>\\]/

/** The text in a cell's record, and the record with another text in its place. */
function textOf(content: string, sign = PRIVATE) {
  if (!sign.test(content)) return undefined
  try {
    const record = parseJson(content) as { data?: unknown } | null
    if (typeof record?.data !== 'string') return undefined
    return { html: record.data, with: (data: string) => JSON.stringify({ ...record, data }) }
  } catch {
    return undefined
  }
}

const attribute = /\s+[\w:-]+(?:\s*=\s*(?:"[^"<>]*"|'[^'<>]*'|[^\s"'<>=`]+))?/.source
/** Begins like a tag, and isn't one with an end and no sign of another inside. */
const strange = new RegExp(`<(?!/?[a-z][\\w:-]*(?:${attribute})*\\s*/?>)`, 'gi')

/** HTML in which all signs of tags belong to whole ones. Some browsers write ">" in an address as it is. */
export const plainHtml = (html: string) =>
  html.search(strange) < 0
    ? html
    : html.replace(/>(?<=="[^"<>]*>)(?=[^"<>]*")/g, '&gt;').replace(strange, '&lt;')

/**
 * A cell's record with its text in plain HTML. Phones join it with what somebody writes there at the same time:
 * a tag left open would take their private words into the address of a picture.
 */
export function withPlainHtml(content: string): string {
  const text = textOf(content, /</)
  const html = text && plainHtml(text.html)
  return text && html !== text.html ? text.with(html!) : content
}

/** More private places than any cell has: each costs more than its letters. */
const MOST_RUNS = 10_000

export function needFewRuns(content: string): void {
  let count = 0
  for (const _ of textOf(content)?.html.matchAll(/<s[\s>]/gi) ?? []) {
    if (++count > MOST_RUNS) throw tooMany()
  }
}

/** A cell's record with nothing written in it. */
export function withoutText(content: string): string {
  try {
    return JSON.stringify({ ...(parseJson(content) as object), data: '' })
  } catch {
    return content // no cell that the app wrote
  }
}

/** A cell's record as `uid` may read it: of what others keep private only the author is left. */
export function veiled(content: string, uid: number, owner: number | null): string {
  const text = textOf(content)
  const runs = text ? othersRuns(text.html, String(uid), String(owner)) : []
  if (!text || !runs.length) return content
  const star = ({ author }: { author: string }) => `<s data-author="${author || owner}">*</s>`
  return text.with(replaceRuns(text.html, runs, star))
}

/** What cells are written with. Within other elements browsers read tags in ways of their own, or leave them out. */
const known = new Set(
  'a b blockquote br del div em font h1 h2 h3 h4 h5 h6 i img li ol p s small span strong sub sup u ul'.split(
    ' ',
  ),
)
/** More than anybody writes around others' private words. */
const LONGEST_AROUND = 200_000

/** Whether all places stand in the text: in a picture's address their words would be sent to its server. */
function areInText(html: string, places: PrivateRun[]): boolean {
  const left = new Set(places.map(({ start }) => start))
  const isKnown = ({ tagName, location }: Token.TagToken) => {
    left.delete(location!.startOffset)
    return known.has(tagName)
  }
  return html.length < LONGEST_AROUND && eachTag(html, isKnown) && !left.size
}

/**
 * What `uid` writes over a cell, with others' private texts back in their places. Undefined when one of
 * them would be lost: nobody can change what they can't read. Only the document's owner brings back a state
 * without them. What is marked as theirs and isn't was copied here, and belongs to who wrote it: else nobody
 * could change it any more.
 */
export function unveiled(
  written: string,
  stored: string | undefined,
  uid: number,
  owner: number | null,
): string | undefined {
  const before = stored === undefined ? undefined : textOf(stored)
  const kept = before ? othersRuns(before.html, String(uid), String(owner)) : []
  const text = textOf(written)
  const places = text ? othersRuns(text.html, String(uid), String(owner)) : []
  if (kept.length && places.length !== kept.length && uid !== owner) return undefined
  if (!text || !places.length) return written
  const around = (html: string, runs: PrivateRun[]) => replaceRuns(html, runs, () => '*')
  const isMoved = kept.length && around(before!.html, kept) !== around(text.html, places)
  if (isMoved && !areInText(text.html, places)) return undefined
  const back = ({ start, end }: PrivateRun, index: number) =>
    kept[index]
      ? before!.html.slice(kept[index].start, kept[index].end)
      : text.html.slice(start, end).replace(/^<s[^>]*>/i, `<s data-author="${uid}">`)
  return text.with(replaceRuns(text.html, places, back))
}

const tooMany = () => new Refusal(413, '这里划去的地方过多')

/** Signs of texts times marks in others that a call may have compared. */
export const comparing = () => ({ left: 100_000_000 })
const wordsOf = (html: string) => html.replace(/<[^<>]*>/g, '')

/**
 * What `uid` writes, with all words open that stood so when somebody else last wrote there: who strikes them
 * out hides them from nobody.
 */
export function withOpenWords(
  written: string,
  others: () => string,
  uid: number,
  compared: ReturnType<typeof comparing>,
): string {
  const text = textOf(written)
  const own = privateRuns(text?.html ?? '').filter(({ author }) => author === String(uid))
  if (!text || !own.length) return written
  const before = others()
  if (!before) return written
  compared.left -= own.length * (before.length + written.length)
  if (compared.left < 0) throw tooMany()
  const [open, now] = [parseField({ k: '', content: before })?.content.data ?? '', text.html].map(
    (html) => wordsOf(withoutPrivate(html)),
  )
  const words = ({ start, end }: PrivateRun) => wordsOf(text.html.slice(start, end))
  const hidden = own.filter((run) => open!.includes(words(run)) && !now!.includes(words(run)))
  return hidden.length ? text.with(replaceRuns(text.html, hidden, words)) : written
}
