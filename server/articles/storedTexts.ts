import { Tokenizer, type Token } from 'parse5'
import { parseStored } from '../../src/text/storedText.ts'
import { isEndless } from '../bounds/json.ts'

// Texts are read here as phones read them: what only looked harmless to us would come out of a phone plainly,
// written in the name of whoever holds it.

/** JSON lies in JSON: a document in an earlier state, its sheets in the document, a template in those. */
const DEEPEST = 8
/** More texts than any document has that begin like JSON and are none: each try costs more than its length. */
const MOST_TRIES = 20_000
/** Nor has any so many references. */
const MOST_REFERENCES = 500_000
const noJson = new SyntaxError()
/** How a text begins that may be read as JSON, also where editors have left something before it. */
const mayBeJson = /^\s*(?:<[^>]*>\s*)?(?:["[{&＆]|amp;|font-size:)/

/**
 * Gives a stored text with each text in it changed, numbers too; `field` names the field in which one lies.
 * Not `isWhole` when it has more than anybody can have written, which wasn't read.
 */
export function changeTexts(stored: string, change: (text: string, field: string) => string) {
  let isWhole = (stored.match(/&|\\u0026/g)?.length ?? 0) < MOST_REFERENCES
  let tries = 0
  let changes = 0

  const parse = (json: string): unknown => {
    if (!/^\s*["[{]/.test(json)) throw noJson
    isWhole &&= !isEndless(json) && ++tries < MOST_TRIES
    if (!isWhole) throw noJson
    const value: unknown = JSON.parse(json)
    tries -= 1
    return value
  }

  function readValue(value: unknown, field: string, depth: number): unknown {
    if (typeof value === 'string') return readText(value, field, depth)
    if (typeof value === 'number') change(String(value), field)
    if (typeof value !== 'object' || !value) return value
    if (Array.isArray(value)) return value.map((one) => readValue(one, field, depth))
    return Object.fromEntries(
      Object.entries(value).map(([name, one]) => [name, readValue(one, name, depth)]),
    )
  }

  function readPlain(text: string, field: string): string {
    const next = change(text, field)
    if (next !== text) changes += 1
    return next
  }

  function readText(text: string, field: string, depth: number): string {
    if (depth > DEEPEST) isWhole = false
    if (!isWhole) return text
    const value = mayBeJson.test(text) ? parseStored(text, parse) : undefined
    if (value !== undefined) {
      const before = changes
      const next = readValue(value, field, depth + 1)
      // Documents stand beside others, joined by this sign.
      return changes > before ? JSON.stringify(next).replaceAll('|', '\\u007c') : text
    }
    const parts = text.split('||||')
    if (parts.length === 1) return readPlain(text, field)
    return parts.map((part) => readText(part, field, depth + 1)).join('||||')
  }

  return { text: readText(stored, '', 0), isWhole }
}

/** Goes over the texts in a stored one, as `changeTexts` does, while each `isFine`. False when it ended early. */
export function eachText(
  stored: string,
  isFine: (text: string, field: string) => boolean,
): boolean {
  let isWhole = true
  const read = changeTexts(stored, (text, field) => {
    isWhole &&= isFine(text, field)
    return text
  })
  return isWhole && read.isWhole
}

/**
 * Goes over the tags of HTML that begin an element, as browsers read them, while each `isFine`. Comments and the
 * like never are. False when it ended early.
 */
export function eachTag(html: string, isFine: (tag: Token.TagToken) => boolean): boolean {
  const pass = () => {}
  const stop = () => tokenizer.pause()
  const tokenizer: Tokenizer = new Tokenizer(
    { sourceCodeLocationInfo: true },
    {
      onStartTag: (tag) => isFine(tag) || stop(),
      onEndTag: pass,
      onCharacter: pass,
      onWhitespaceCharacter: pass,
      onNullCharacter: stop,
      onComment: stop,
      onDoctype: stop,
      onEof: pass,
    },
  )
  let isWhole = false
  tokenizer.write(html, true, () => (isWhole = true))
  return isWhole
}
