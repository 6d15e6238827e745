import { isBlankHtml } from '@/text/html'
import { allCells, mapCells } from './cells'
import { bothTexts, holdsText, mergeTexts } from './mergeTexts'
import type { Sheet } from './model'

const textsOf = (sheet: Sheet | null) =>
  new Map((sheet ? allCells(sheet) : []).map(({ key, html }) => [key, html]))

/**
 * Does an edit again on a sheet that others have changed: it was made on `seen`, and makes `next` (or
 * nothing) of what is there `now`. Words that its author never saw stay, beside those of the edit.
 * Undefined when they would go with their cells.
 */
export function keepWords<S extends Sheet | null>(seen: Sheet, now: Sheet, next: S): S | undefined {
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
      // They may have gone on from this very edit, whose answer was lost.
      if (holdsText(theirs, cell.html)) return { ...cell, html: theirs }
      const joined = mergeTexts([known.get(cell.key) ?? ''], theirs, cell.html)
      return { ...cell, html: joined ?? bothTexts(theirs, cell.html) }
    })
  )
}
