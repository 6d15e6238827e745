import { defineComponent, h, type PropType } from 'vue'
import { isBareHtml } from '@/ui/cleanHtml'
import type { Cell } from '../core/model'
import { cellEditor } from './cellEditor'
import { lookOf, shownHtml, type Reader } from './cellLook'

/**
 * Cells side by side. A big sheet has hundreds of these lines: a cell is one plain element, and a line
 * is drawn again only when one of its own cells changed.
 */
export default defineComponent({
  props: {
    cells: { type: Array as PropType<readonly Cell[]>, required: true },
    /** The key of the open cell, if it stands in this line. */
    open: { type: String, default: '' },
    /** Class names of cells that are selected or read aloud. */
    marks: { type: Map as PropType<ReadonlyMap<string, string>>, default: undefined },
    reader: { type: Object as PropType<Reader>, default: undefined },
  },
  setup(props) {
    const drawCell = (cell: Cell) => {
      const { key } = cell
      const shared = { key, id: `e${key}`, 'data-k': key, style: lookOf(cell) }
      if (key && key === props.open && cellEditor.value) {
        const editor = h(cellEditor.value, { cell })
        return h('div', { ...shared, key: `open${key}`, class: 'cell rich-text open' }, [editor])
      }
      return h('div', {
        ...shared,
        class: ['cell rich-text', props.marks?.get(key), { styled: !isBareHtml(cell.html) }],
        innerHTML: shownHtml(cell, props.reader),
      })
    }
    return () => h('div', { class: 'cell-line' }, props.cells.map(drawCell))
  },
})
