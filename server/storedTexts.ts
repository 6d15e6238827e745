import { parseStored, writeStored } from '../src/text/storedText.ts'
import { isEndless } from './json.ts'

// Texts are read here as phones read them: what only looked harmless to us would come out of a phone plainly,
// written in the name of whoever holds it.

/** JSON lies in JSON: a document in an earlier state, its sheets in the document, a template in those. */
const DEEPEST = 8
/** More texts than any document has that begin like JSON and are none: each try costs more than its length. */
const MOST_TRIES = 20_000
const noJson = new SyntaxError()

/**
 * Gives a stored text with each text in it changed, numbers too; `field` names the field in which one lies.
 * Not `isWhole` when it has more than anybody can have written, which wasn't read.
 */
export function changeTexts(stored: string, change: (text: string, field: string) => string) {
  let isWhole = true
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
    if (!/[[{]/.test(text)) return readPlain(text, field)
    isWhole &&= depth < DEEPEST
    if (!isWhole) return readPlain(text, field)
    const value = parseStored(text, parse)
    if (value !== undefined) {
      const before = changes
      const next = readValue(value, field, depth + 1)
      return changes > before ? writeStored(next, '|') : text
    }
    const parts = text.split('||||')
    if (parts.length === 1) return readPlain(text, field)
    return parts.map((part) => readText(part, field, depth + 1)).join('||||')
  }

  return { text: readText(stored, '', 0), isWhole }
}
