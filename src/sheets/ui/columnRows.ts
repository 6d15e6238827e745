import { computed } from 'vue'
import type { Cell, ColumnSheet, Row } from '../core/model'

/** The same list until one of its own cells changes, so that typing elsewhere doesn't draw it again. */
const steady = (read: () => readonly Cell[]) =>
  computed<Row>((last) => {
    const cells = read()
    const isSame = last?.length === cells.length && cells.every((cell, at) => cell === last[at])
    return isSame ? last : cells
  })

/** The rows of a flow sheet, with one cell for each column. */
export const useColumnRows = (sheet: () => ColumnSheet) => ({
  heads: steady(() => sheet().columns.map((column) => column.head)),
  flows: steady(() => sheet().columns.map((column) => column.flow)),
  summaries: steady(() => sheet().columns.map((column) => column.summary)),
})
