import { isGrid } from '@/sheets/core/cells'
import { readContentSheet } from '@/sheets/core/contentLayout'
import type { Article } from '@/backend/operations'
import { isEvening } from '@/games/evening'
import { parseAudio } from '@/records/audioLink'
import { kindOf } from '@/records/documentKinds'
import { isBlankHtml } from '@/text/html'
import { parseStored, writeStored } from '@/text/storedText'

/** One part of a document's text: a value, or a text that stays as it stood because nobody can read it. */
export type Part = { readonly value: unknown } | { readonly text: string }

// Documents that are kept whole in their article's text join their parts, each as JSON, by this.
const SEPARATOR = '||||'
/** So often at most somebody's typed separator cut one part, as older editors let it through. */
const CUTS = 20

/** A text that is shorter holds no document yet. */
export const isNewText = (text: string) => text.length < 100

/** Whether a record was made as a document, or nothing stands in it: what else people write isn't written over. */
export const isDocument = (article: Pick<Article, 'audio' | 'content' | 'categoryId'>) =>
  !isEvening(article) &&
  (!!kindOf(parseAudio(article.audio).kind) || isBlankHtml(article.content ?? ''))
export const noDocument = { code: 700, msg: '这不是一份思考文档', data: null }

/** Kinds that always have several parts: however short, their text was stored once it has them. */
const parted = new Set(['quanjing', 'sanliang'])
export const isNewDocument = (text: string, kind: string) =>
  isNewText(text) && !(parted.has(kind) && text.includes(SEPARATOR))

/** Reads the part that begins the pieces; gives it with the number of pieces that it took. */
function readPart(pieces: readonly string[]): [Part, number] {
  for (let count = 1; count <= pieces.length; count++) {
    const value = parseStored(pieces.slice(0, count).join(SEPARATOR))
    if (value !== undefined) return [{ value }, count]
    if (!pieces[0]?.trim()) break
  }
  return [{ text: pieces[0] ?? '' }, 1]
}

export function readParts(text: string): Part[] {
  const pieces = text.replace(/^<p>|<\/p>$/g, '').split(SEPARATOR)
  const parts: Part[] = []
  for (let at = 0; at < pieces.length;) {
    const [part, count] = readPart(pieces.slice(at, at + CUTS))
    parts.push(part)
    at += count
  }
  return parts
}

/** An album's sheets lie behind an empty first part, which is no group of theirs however it was written. */
export function readAlbum(text: string): Part[] {
  const [first, ...rest] = readParts(text)
  return !!first && isList(first) && !first.value.length
    ? [{ text: '[]' }, ...rest]
    : [first!, ...rest]
}

type List = { readonly value: readonly unknown[] }
const isList = (part: Part): part is List => 'value' in part && Array.isArray(part.value)

const holdsGrids = ({ value }: List) =>
  value.some((record) => {
    const sheet = readContentSheet(record)
    return !!sheet && isGrid(sheet)
  })

/**
 * A panorama has two groups: what one decides with, then its layers. Where the text has only one of them,
 * or has them the other way round, their sheets tell which is which.
 */
export function readPanorama(text: string): Part[] {
  const parts = readParts(text).filter((part) => !('text' in part) || part.text.trim())
  const lists = parts.filter(isList).slice(0, 2)
  const layers = lists.findLast(holdsGrids) ?? lists[1]
  const decisions = lists.find((list) => list !== layers)
  const others = parts.filter((part) => part !== layers && part !== decisions)
  return [decisions ?? { value: [] }, layers ?? { value: [] }, ...others]
}

const readers: Readonly<Record<string, typeof readParts>> = {
  album: readAlbum,
  quanjing: readPanorama,
}
/** How the texts of a kind are read. */
export const readerOf = (kind: string) => readers[kind] ?? readParts

/** Whatever people typed, the separator too, comes back from `readParts`. */
export const writePart = (value: unknown) => writeStored(value, '|')

export const writeParts = (parts: readonly Part[]): string =>
  parts.map((part) => ('text' in part ? part.text : writePart(part.value))).join(SEPARATOR)
