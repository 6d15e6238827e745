import { decodeReferences, plainText } from './html'

/** Line breaks and tabs that stand bare inside a JSON text are escaped, as JSON asks; a text may hold a picture. */
const escapeBareBreaks = (json: string) =>
  json.replace(/"(?:[^"\\]+|\\.)*(?:"|$)/gs, (text) =>
    text.replace(/[\n\r\t]/g, (sign) => ({ '\n': '\\n', '\r': '\\r', '\t': '\\t' })[sign]!),
  )

/** From the text as it came to the guesses that old records need; the first that parses wins. */
const readings: ((text: string) => string)[] = [
  (text) => text,
  decodeReferences,
  (text) => plainText(text, 'content').replace(/^<p>|<\/p>$/g, ''),
]

/**
 * Reads a value stored as JSON inside text; undefined when the text holds none. Texts inside the
 * value are as they were typed: clean them for display one by one, never the JSON.
 */
export function parseStored<T = unknown>(
  text: unknown,
  parse: (json: string) => unknown = JSON.parse,
): T | undefined {
  if (typeof text !== 'string') return text === null ? undefined : (text as T | undefined)
  const trimmed = text.trim()
  if (!trimmed) return undefined
  for (const reading of readings) {
    const json = reading(trimmed)
    if (json === trimmed && reading !== readings[0]) continue
    for (const escape of /[\n\r\t]/.test(json) ? [String, escapeBareBreaks] : [String]) {
      try {
        return parse(escape(json)) as T
      } catch {
        // The next reading may understand it.
      }
    }
  }
  return undefined
}

const escapeSign = (sign: string) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`

const patterns = new Map<string, RegExp>()

/** Finds the signs that a text must not hold; a long document is written in very many pieces. */
function signsWith(separator: string): RegExp {
  const known = patterns.get(separator)
  if (known) return known
  const signs = new RegExp(`[${[...`&<>${separator}`].map(escapeSign).join('')}]`, 'g')
  patterns.set(separator, signs)
  return signs
}

/**
 * JSON that survives servers and readers which escape or decode HTML. With a separator (of signs that
 * JSON itself doesn't use), the text can stand beside others joined by it.
 */
export function writeStored(value: unknown, separator = ''): string {
  return (JSON.stringify(value) ?? 'null').replace(signsWith(separator), escapeSign)
}
