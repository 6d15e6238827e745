/** About how wide a sign is, as a part of the type's size. */
const widthOf = (sign: string) => (/[\u2e80-\uffff]/.test(sign) ? 1 : 0.56)

/** Breaks a text into lines that fit; what doesn't fit into so many ends with an ellipsis. */
export function wrapWords(text: string, width: number, size: number, most = Infinity): string[] {
  const lines: string[] = []
  let line = ''
  let length = 0
  for (const sign of text.trim()) {
    const wide = widthOf(sign) * size
    if (line && (length + wide > width || sign === '\n')) {
      lines.push(line)
      line = ''
      length = 0
    }
    if (sign === '\n') continue
    line += sign
    length += wide
  }
  if (line) lines.push(line)
  if (lines.length <= most) return lines
  const last = lines[most - 1]!
  return [...lines.slice(0, most - 1), `${last.slice(0, Math.max(1, last.length - 1))}…`]
}
