/** Nothing that the app stores lies deeper; what does breaks whoever writes it out again. */
const DEEPEST = 500

/** Whether lists and records lie in each other without end; brackets inside texts don't count. */
export function isTooDeep(json: string): boolean {
  let depth = 0
  for (let at = 0; at < json.length; at += 1) {
    const sign = json[at]
    if (sign === '"') at = endOfText(json, at)
    else if (sign === '[' || sign === '{') {
      depth += 1
      if (depth > DEEPEST) return true
    } else if (sign === ']' || sign === '}') depth -= 1
  }
  return false
}

/** The quote that ends the text which begins with this one; the length of the JSON where none does. */
export function endOfText(json: string, start: number): number {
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

/** Reads JSON from outside; throws for what is none or lies too deep. */
export function parseJson(json: string): unknown {
  if (isTooDeep(json)) throw new SyntaxError('JSON is nested too deep')
  return JSON.parse(json)
}
