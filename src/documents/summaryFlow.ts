import type { SheetDefinition } from '@/records/modeTemplate'
import { textCell } from '@/sheets/core/cellHtml'
import { isGrid } from '@/sheets/core/cells'
import type { Cell, ColumnSheet, Sheet } from '@/sheets/core/model'
import { isBlankHtml, isEditedHtml } from '@/text/html'

type Groups = readonly (readonly Sheet[])[]
type Pair = readonly [to: Cell, html: string]

/** The heads that take over the summaries of the columns before; the last one keeps its own. */
function heads(from: ColumnSheet, to: ColumnSheet, changed: ReadonlySet<string>): Pair[] {
  const count = Math.min(from.columns.length, to.columns.length) - 1
  return from.columns.slice(0, Math.max(0, count)).flatMap(({ summary }, at): Pair[] => {
    return changed.has(summary.key) ? [[to.columns[at]!.head, summary.html]] : []
  })
}

function pairsOf(
  groups: Groups,
  entries: readonly SheetDefinition[],
  changed: ReadonlySet<string>,
): Pair[] {
  return entries.flatMap((entry, group): Pair[] => {
    const [from, to] = [groups[group]?.at(-1), groups[group + 1]?.[0]]
    if (!from || !to) return []
    const { summary } = from
    const isTitled = 'zong-zhuti' in entry && changed.has(summary.key)
    const isHeaded = 'dan-biaoti' in entry && !isGrid(from) && !isGrid(to)
    return [
      ...(isTitled ? [[to.title, summary.html] as const] : []),
      ...(isHeaded ? heads(from, to, changed) : []),
    ]
  })
}

/**
 * Where the template asks for it, the summaries of a group's last sheet begin the next group's first. What
 * somebody wrote there themselves stays.
 */
export function carriedOn(
  /** The sheets before the change and now. */
  [before, now]: readonly [Groups, Groups],
  entries: readonly SheetDefinition[],
  changed: ReadonlySet<string>,
  /** The document's: new sheets bear it. */
  title: string,
): (readonly [key: string, html: string])[] {
  const earlier = new Map(pairsOf(before, entries, changed).map(([{ key }, html]) => [key, html]))
  const isFree = ({ key, html }: Cell) =>
    !isEditedHtml(html) || isBlankHtml(html) || [earlier.get(key), textCell(title)].includes(html)
  return pairsOf(now, entries, changed).flatMap(([to, html]) =>
    isFree(to) ? [[to.key, html]] : [],
  )
}
