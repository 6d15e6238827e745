import { isBlankHtml } from '@/text/html'
import { allCells, changeCells, mapCells } from './cells'
import { bothTexts, holdsAdded, holdsLines, mergeTexts } from './mergeTexts'
import type { Sheet } from './model'

const textsOf = (sheet: Sheet | null) =>
  new Map((sheet ? allCells(sheet) : []).map(({ key, html }) => [key, html]))

/**
 * Does an edit again on a sheet that others have changed: it was made on `seen`, and makes `next` (or
 * nothing) of what is there `now`. Words that its author never saw stay, beside those of the edit.
 * Undefined when they would go with their cells. `sent` gives the texts of a cell that were sent with
 * the edit in them: their answer may have been lost.
 */
export function keepWords<S extends Sheet | null>(
  seen: Sheet,
  now: Sheet,
  next: S,
  sent: (key: string) => readonly string[] = () => [],
): S | undefined {
  const known = textsOf(seen)
  const kept = textsOf(next)
  const texts = new Set(kept.values())
  const unseen = new Map(
    [...textsOf(now)].filter(
      ([key, html]) => html !== known.get(key) && !texts.has(html) && !isBlankHtml(html),
    ),
  )
  if ([...unseen.keys()].some((key) => !kept.has(key))) return undefined
  return (
    next &&
    mapCells(next, (cell) => {
      const theirs = unseen.get(cell.key)
      if (theirs === undefined) return cell
      const before = known.get(cell.key) ?? ''
      const late = sent(cell.key)
      const isThere =
        [cell.html, ...late].some((text) => holdsLines(theirs, text)) ||
        (late.length > 0 && holdsAdded(theirs, before, cell.html))
      if (isThere) return { ...cell, html: theirs }
      const joined = mergeTexts([before], theirs, cell.html)
      return { ...cell, html: joined ?? bothTexts(theirs, cell.html) }
    })
  )
}

/** The stored text of cells, and after it those that were sent without an answer. */
export type EarlierTexts = Readonly<Record<string, readonly string[]>>

/** Puts the texts that an earlier visit left in a sheet into its cells as they are now; `sent` as above. */
export function takeUp(
  left: Sheet,
  now: Sheet,
  earlier: EarlierTexts,
  sent?: (key: string) => readonly string[],
): Sheet {
  const theirs = textsOf(now)
  /** What others go on from: the longest text that is still there, or whose new words are. */
  const grewFrom = (key: string) => {
    const [known = '', ...late] = earlier[key] ?? []
    const html = theirs.get(key) ?? ''
    const held = [known, ...late].filter(
      (text) => holdsLines(html, text) || holdsAdded(html, known, text),
    )
    return held.toSorted((one, other) => other.length - one.length)[0] ?? known
  }
  const texts = [...textsOf(left)].filter(([key]) => key in earlier)
  const seen = new Map(texts.map(([key]) => [key, { html: grewFrom(key) }]))
  const typed = new Map(texts.map(([key, html]) => [key, { html }]))
  return keepWords(changeCells(left, seen), now, changeCells(now, typed), sent) ?? now
}
