/** One measured figure; `limit` is the most it may be. */
export interface Figure {
  what: string
  value: number
  unit: string
  limit?: number
}

/**
 * Takes one of the values and doesn't average the middle two: of ten it gives the sixth. The upper
 * bound matters for a part of 1, which would point past the end. The list must not be empty.
 */
export function median(values: number[], part = 0.5): number {
  const sorted = values.toSorted((a, b) => a - b)
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * part))]!
}

export async function timed(job: () => unknown): Promise<number> {
  const start = performance.now()
  await job()
  return performance.now() - start
}

const short = (value: number) => (value < 10 ? value.toFixed(2) : value.toFixed(0))

/** Prints the figures; true when all keep their limits. */
export function report(title: string, figures: Figure[]): boolean {
  console.log(`\n${title}`)
  for (const { what, value, unit, limit } of figures) {
    const kept = limit === undefined ? ' ' : value <= limit ? '✓' : '✗'
    const beside = limit === undefined ? '' : `  (at most ${short(limit)})`
    console.log(`  ${kept} ${what.padEnd(58)} ${short(value).padStart(7)} ${unit}${beside}`)
  }
  // A value equal to its limit still keeps it, and a figure without a limit can't fail.
  return figures.every(({ value, limit }) => limit === undefined || value <= limit)
}
