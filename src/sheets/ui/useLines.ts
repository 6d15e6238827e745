import { computed } from 'vue'
import type { Cell, Row } from '../core/model'
import type { Reader } from './cellLook'
import { useDrawnCell } from './useOpenCell'

/** What a sheet hands to all of its cells. */
export interface LineProps {
  /** Class names of cells by key, for those selected or read aloud. */
  readonly marks?: ReadonlyMap<string, string>
  readonly reader?: Reader
}

/** A line is drawn again when what it gets differs: it gets only what concerns its own cells. */
export function useLines(props: LineProps) {
  const drawn = useDrawnCell()
  const open = computed(() => drawn?.key.value ?? '')
  const holds = (cells: Row, key: string) => cells.some((cell) => cell.key === key)

  const line = (cells: Row) => ({
    cells,
    open: open.value && holds(cells, open.value) ? open.value : '',
    marks:
      props.marks?.size && cells.some(({ key }) => props.marks!.has(key)) ? props.marks : undefined,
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
