import { parseStored, writeStored } from '@/text/storedText'

// A document that keeps its sheets in the article's own text joins them, each group as JSON, by this.
const SEPARATOR = '||||'

/**
 * The values inside a document's text; undefined when it holds none yet. A part that doesn't parse
 * was cut inside a text somebody typed: it is read together with the next one.
 */
export function readDocContent(text: string): unknown[] | undefined {
  if (!text.includes(SEPARATOR)) return undefined
  const values: unknown[] = []
  let open = ''
  for (const part of text.replace(/^<p>|<\/p>$/g, '').split(SEPARATOR)) {
    const whole = open + part
    const value = parseStored(whole)
    if (value === undefined && whole.trim()) {
      open = whole + SEPARATOR
      continue
    }
    open = ''
    if (value !== undefined) values.push(value)
  }
  return values
}

export const writeDocContent = (values: readonly unknown[]): string =>
  values.map((value) => writeStored(value, '|')).join(SEPARATOR)
