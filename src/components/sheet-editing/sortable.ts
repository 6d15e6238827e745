import { isGrid } from '@/sheets/core/cells'
import type { Cell, Sheet, SheetEdit } from '@/sheets/core/model'
import { movableRows, moveColumnTo, moveGroupTo, moveLayerTo, moveRowTo } from '@/sheets/core/ops'

interface SortableList {
  readonly heads: readonly (Cell | null)[]
  /** Puts the part with the head `key` where another of the list stands. */
  readonly move: (key: string, target: string) => SheetEdit
}

/**
 * The lists whose parts can be dragged by their heads to another place. Rows of a single layer are among
 * them only where `all` is asked for.
 */
function listsOf(sheet: Sheet, all: boolean): SortableList[] {
  const columns = (list: readonly Cell[]): SortableList => ({ heads: list, move: moveColumnTo })
  if (!isGrid(sheet)) return [columns(sheet.columns.map(({ head }) => head))]
  const { kind, layers, groups, heads } = sheet
  const rows = layers.map(({ rows }, layer): SortableList => {
    const { first, last } = movableRows(sheet, layer)
    const heads = rows.slice(first, last + 1).map((row) => row[0]!)
    const place = (key: string) => first + heads.findIndex((head) => head.key === key)
    return { heads, move: (key, target) => moveRowTo(key, place(target)) }
  })
  const at = (list: readonly (Cell | null)[], key: string) =>
    list.findIndex((head) => head?.key === key)

  if (kind === 'dan') {
    return [columns(layers[0]!.rows[0]?.slice(1) ?? []), ...(all ? rows : [])]
  }
  if (kind === 'luoxuan') return rows
  if (kind === 'dan2') {
    const big = groups.map(({ head }) => head)
    return [
      { heads: big, move: (key, target) => moveGroupTo(key, at(big, target)) },
      columns(groups.flatMap((group) => group.columns)),
      ...rows,
    ]
  }
  const big = layers.map(({ head }) => head)
  return [
    columns(heads.slice(2)),
    { heads: big, move: (key, target) => moveLayerTo(key, at(big, target)) },
    ...rows,
  ]
}

const holds = ({ heads }: SortableList, key: string) => heads.some((head) => head?.key === key)

export const canDrag = (sheet: Sheet, key: string, all = false) =>
  listsOf(sheet, all).some((list) => holds(list, key))

/** What a drop changes; nothing when the two aren't parts of one list. */
export function dropEdit(
  sheet: Sheet,
  key: string,
  target: string,
  all = false,
): SheetEdit | undefined {
  if (key === target) return undefined
  return listsOf(sheet, all)
    .find((list) => holds(list, key) && holds(list, target))
    ?.move(key, target)
}
