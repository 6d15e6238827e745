export interface TapPoint {
  x: number
  y: number
  /** Where the cell began then: the one that closes above it may still push it down. */
  top?: number
}

/** A finger on a cell. The cell is named by its key: others may move it before somebody answers. */
export interface CellTap extends TapPoint {
  key: string
}

/** The cell that shows at an element, if any. */
export const cellKeyAt = (target: EventTarget | null): string =>
  target instanceof Element ? (target.closest<HTMLElement>('[data-k]')?.dataset.k ?? '') : ''
