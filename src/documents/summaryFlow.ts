import type { SheetDefinition } from '@/records/modeTemplate'
import { isGrid } from '@/sheets/core/cells'
import type { ColumnSheet, Sheet } from '@/sheets/core/model'

type Carried = readonly [key: string, html: string]

/** The heads that take over the summaries of the columns before; the last one keeps its own. */
function heads(from: ColumnSheet, to: ColumnSheet, changed: ReadonlySet<string>): Carried[] {
  const count = Math.min(from.columns.length, to.columns.length) - 1
  return from.columns.slice(0, Math.max(0, count)).flatMap(({ summary }, at): Carried[] => {
    return changed.has(summary.key) ? [[to.columns[at]!.head.key, summary.html]] : []
  })
}

/** Where the template asks for it, the summaries of a group's last sheet begin the next group's first. */
export function carriedOn(
  groups: readonly (readonly Sheet[])[],
  entries: readonly SheetDefinition[],
  changed: ReadonlySet<string>,
): Carried[] {
  return entries.flatMap((entry, group): Carried[] => {
    const [from, to] = [groups[group]?.at(-1), groups[group + 1]?.[0]]
    if (!from || !to) return []
    const { summary } = from
    const isTitled = 'zong-zhuti' in entry && changed.has(summary.key)
    const isHeaded = 'dan-biaoti' in entry && !isGrid(from) && !isGrid(to)
    return [
      ...(isTitled ? [[to.title.key, summary.html] as const] : []),
      ...(isHeaded ? heads(from, to, changed) : []),
    ]
  })
}
