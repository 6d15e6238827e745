import { computed, shallowRef, watch, type Ref } from 'vue'
import { later } from '@/text/later'
import type { Cell } from '../core/model'
import type { Block } from './gridBlocks'

/** The hand rests when it types nothing for so many ms. */
const REST = 300

/**
 * The open cell lies over its row, so that the browser passes over the sheet while one types. What is
 * left under it gives the row its height and follows when the hand rests: until then no row moves.
 */
export function useLiftedCell(props: { readonly block: Block }, open: Readonly<Ref<string>>) {
  const lifted = computed(() => {
    if (!open.value) return undefined
    for (const [row, cells] of props.block.rows.entries()) {
      const column = cells?.findIndex(({ key }) => key === open.value) ?? -1
      if (column >= 0) return { row, column, cell: cells![column]! }
    }
    return undefined
  })

  const atRest = later(REST)
  const left = shallowRef<Cell>()
  const leave = (cell?: Cell) => (left.value = cell && { ...cell, key: '' })
  watch(
    () => lifted.value?.cell,
    (cell, before) => {
      atRest(() => leave(cell))
      if (cell?.key !== before?.key) atRest.flush()
    },
    { immediate: true },
  )

  const rows = computed(() => {
    const { rows: all } = props.block
    if (!lifted.value || !left.value) return all
    const { row, column } = lifted.value
    return all.with(row, all[row]!.with(column, left.value))
  })
  return { lifted, rows }
}
