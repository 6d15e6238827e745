import type { GridSheet } from '../core/model'

/** How many columns stand beside the labels. */
export function columnCount({ kind, groups, heads, layers }: GridSheet): number {
  if (kind === 'shuang') return heads.length - 2
  if (kind === 'dan2') return groups.reduce((sum, group) => sum + group.columns.length, 0)
  return (layers[0]?.rows[0]?.length ?? 1) - 1
}

/** The width of the labels, in px. */
export const labelWidth = ({ kind }: GridSheet) => (kind === 'shuang' ? 120 : 100)
