/*
 * Runs the parts named on the command line, or all when none is named, one after another, and
 * exits with 1 if a figure breaks its limit.
 */
import { report, type Figure } from './report'

/** What can be measured; each part is a file beside this one. */
const parts: Record<string, () => Promise<{ measure: () => Promise<Figure[]> }>> = {
  answer: () => import('./answer'),
  dashboard: () => import('./dashboard'),
  document: () => import('./document'),
  library: () => import('./library'),
  records: () => import('./records'),
  server: () => import('./server'),
  sheet: () => import('./sheet'),
  start: () => import('./start'),
}

const wanted = process.argv.slice(2)
let good = true
for (const [name, load] of Object.entries(parts)) {
  if (wanted.length && !wanted.includes(name)) continue
  const { measure } = await load()
  // The report stands before good, so it is still printed after an earlier part has failed.
  good = report(name, await measure()) && good
}
process.exit(good ? 0 : 1)
