/** Black or white, whichever reads well on a colour such as "#00b050". */
export function textOn(colour: string): 'black' | 'white' {
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16))
  return (299 * red! + 587 * green! + 114 * blue!) / 1000 > 128 ? 'black' : 'white'
}
