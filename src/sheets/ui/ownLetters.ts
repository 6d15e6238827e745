import type { Delta } from 'quill/core.js'

/** The letters of a text; a picture counts as one of them, as it does for the editor. */
const lettersOf = ({ ops }: Delta) =>
  ops.flatMap(({ insert }) => (typeof insert === 'string' ? insert.split('') : ['\uFFFC']))

/** Where each letter of a text stands in another one, as far in front as can be. */
function placesIn(letters: readonly string[], whole: readonly string[]): number[] {
  let next = 0
  return letters.map((letter) => {
    const at = whole.indexOf(letter, next)
    next = at < 0 ? whole.length : at + 1
    return at
  })
}

/**
 * Whether it is clear which letters of `after` an undo means that was made for `before`. Letters that
 * somebody else wrote beside the same ones could as well be those.
 */
export function knowsLetters({ ops }: Delta, before: Delta, after: Delta): boolean {
  const [letters, whole] = [lettersOf(before), lettersOf(after)]
  const first = placesIn(letters, whole)
  const last = placesIn(letters.toReversed(), whole.toReversed())
    .map((at) => (at < 0 ? at : whole.length - 1 - at))
    .toReversed()
  const isClear = (at: number) => first[at] === last[at] && first[at] !== -1
  let at = 0
  return ops.every(({ retain, delete: taken = 0, insert }) => {
    if (insert) return isClear(at - 1) && isClear(at)
    const from = at
    at += typeof retain === 'number' ? retain : taken
    return retain || letters.slice(from, at).every((_, next) => isClear(from + next))
  })
}
