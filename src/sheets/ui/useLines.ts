import { computed, inject, type InjectionKey, type Ref } from 'vue'
import type { Cell, Row } from '../core/model'
import type { Reader } from './cellLook'
import { useDrawnCell } from './useOpenCell'

/** What a sheet hands to all of its cells. */
export interface LineProps {
  /** Class names of cells by key, for those selected or read aloud. */
  readonly marks?: ReadonlyMap<string, string>
  readonly reader?: Reader
}

/** The key of the cell that somebody else writes in while the sheet is watched. */
export const writtenCell: InjectionKey<Readonly<Ref<string>>> = Symbol('written cell')

/** A line is drawn again when what it gets differs: it gets only what concerns its own cells. */
export function useLines(props: LineProps) {
  const drawn = useDrawnCell()
  const open = computed(() => drawn?.key.value ?? '')
  const written = inject(writtenCell, undefined)
  const marks = computed(() =>
    written?.value ? new Map([...(props.marks ?? []), [written.value, 'written']]) : props.marks,
  )
  const holds = (cells: Row, key: string) => cells.some((cell) => cell.key === key)

  const line = (cells: Row) => ({
    cells,
    open: open.value && holds(cells, open.value) ? open.value : '',
    marks:
      marks.value?.size && cells.some(({ key }) => marks.value!.has(key)) ? marks.value : undefined,
    reader: props.reader,
  })

  const single = new WeakMap<Cell, Row>()
  /** A cell that has a line of its own. */
  function alone(cell: Cell) {
    let row = single.get(cell)
    if (!row) single.set(cell, (row = [cell]))
    return line(row)
  }
  return { open, line, alone }
}
