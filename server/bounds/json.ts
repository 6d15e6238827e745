/** Nothing that the app stores lies deeper; what does breaks whoever writes it out again. */
const DEEPEST = 500
/** Nor has anything so many parts: millions of empty ones hold everybody longer than the longest text. */
const MOST_PARTS = 500_000

/** Whether lists and records lie in each other or beside each other without end; signs in texts don't count. */
export function isEndless(json: string): boolean {
  let depth = 0
  let parts = 0
  for (let at = 0; at < json.length; at += 1) {
    const sign = json[at]
    if (sign === '"') at = endOfText(json, at)
    else if (sign === ',') parts += 1
    else if (sign === '[' || sign === '{') depth += 1
    else if (sign === ']' || sign === '}') depth -= 1
    if (depth > DEEPEST || parts > MOST_PARTS) return true
  }
  return false
}

/** The quote that ends the text which begins with this one; the length of the JSON where none does. */
function endOfText(json: string, start: number): number {
  let at = start
  do at = json.indexOf('"', at + 1)
  while (at > 0 && isEscaped(json, at))
  return at < 0 ? json.length : at
}

function isEscaped(json: string, quote: number): boolean {
  let at = quote
  while (json[at - 1] === '\\') at -= 1
  return (quote - at) % 2 === 1
}

/** Reads JSON from outside; throws for what is none or has no end. */
export function parseJson(json: string): unknown {
  if (isEndless(json)) throw new SyntaxError('JSON has too many parts')
  return JSON.parse(json)
}

/** JSON in the one spelling that the app writes: what others hide in another comes out on the next phone. */
export function plainJson(json: string): string {
  try {
    return JSON.stringify(parseJson(json))
  } catch {
    return json // no phone reads it either
  }
}
