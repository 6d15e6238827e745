/** These never begin a line: they stand a little over the end of the one before. */
const closing = /[，。、；：！？”’）》」』…]/

/** Breaks a text into lines that fit; what doesn't fit into the last one is cut. */
export function wrapWords(
  text: string,
  width: number,
  lines: number,
  measure: (text: string) => number,
): string[] {
  const wrapped = ['']
  for (const sign of text) {
    const line = wrapped.at(-1)! + sign
    if (wrapped.at(-1) && measure(line) > width && !closing.test(sign)) {
      if (wrapped.length === lines) break
      wrapped.push(sign)
    } else wrapped[wrapped.length - 1] = line
  }
  return wrapped
}
