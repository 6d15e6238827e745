import { wrapWords as wrap } from '@/text/wrapWords'

/** About how wide signs are, as a part of the type's size. */
const widthOf = (text: string) =>
  [...text].reduce((sum, sign) => sum + (/[\u2e80-\uffff]/.test(sign) ? 1 : 0.56), 0)

/** Breaks a text into lines that fit; what doesn't fit into so many ends with an ellipsis. */
export function wrapWords(text: string, width: number, size: number, most = Infinity): string[] {
  const lines = text
    .trim()
    .split('\n')
    .filter(Boolean)
    .flatMap((line) => wrap(line, width, Infinity, (part) => widthOf(part) * size))
  if (lines.length <= most) return lines
  const last = lines[most - 1]!
  return [...lines.slice(0, most - 1), `${last.slice(0, Math.max(1, last.length - 1))}…`]
}
