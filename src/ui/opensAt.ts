import { nextTick, type ObjectDirective } from 'vue'

/** Marks the row that a long list opens at. */
export const vOpensAt: ObjectDirective<HTMLElement, boolean> = {
  // The panel itself opens in the same tick.
  mounted: (row, { value }) => value && nextTick(() => row.scrollIntoView({ block: 'center' })),
}
