/** Black or white, whichever reads well on a colour such as "#00b050" or "#333". */
export function textOn(colour: string): 'black' | 'white' {
  const digits = colour.length === 4 ? colour.replace(/\w/g, '$&$&') : colour
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(digits.slice(at, at + 2), 16))
  return (299 * red! + 587 * green! + 114 * blue!) / 1000 > 128 ? 'black' : 'white'
}

/** A stored background, if it is a colour: anything else could load a picture that stops the phone. */
export const plainColour = (ground: string): string =>
  /^[#\w\s(),.%-]*$/.test(ground) && !/url/i.test(ground) ? ground : ''
