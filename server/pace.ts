/** How often something may happen: so many times at once, then one more each so many milliseconds. */
export interface Pace {
  atOnce: number
  every: number
}

/** The wait until this turn, 0 for "now", and the mark to keep once it is taken. The first mark is 0. */
export function nextTurn({ atOnce, every }: Pace, mark: number, now: number) {
  const next = Math.max(mark, now) + every
  return { wait: Math.max(0, next - now - atOnce * every), next }
}
