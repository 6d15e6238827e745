const ROW = 38
const SUB_WIDTH = 190

export interface WindowSize {
  width: number
  height: number
}

export const isNarrow = ({ width }: WindowSize) => width <= 768

const between = (value: number, low: number, high: number) => Math.max(low, Math.min(value, high))

/** Where a menu of `count` rows opens for a touch at this point. */
export function placeMenu(
  window: WindowSize,
  count: number,
  point: { x: number; y: number },
  hasChildren: boolean,
): { x: number; y: number } {
  const y = between(point.y, 0, Math.max(0, window.height - (count + 1) * ROW))
  if (isNarrow(window) && hasChildren) {
    // Beside the middle, so that a sub-menu has room on the other half.
    const half = Math.ceil(window.width / 2)
    return { x: Math.max(0, point.x < half ? half - SUB_WIDTH : half), y }
  }
  return { x: between(point.x, 0, Math.max(0, window.width - 205)), y }
}

/** Where the sub-menu of row `index` opens, relative to that row. */
export function placeSubMenu(
  window: WindowSize,
  menu: { x: number; y: number },
  index: number,
  count: number,
): { side: 'left' | 'right'; offset: number; maxHeight: number } {
  const height = count * ROW
  const top = menu.y + index * ROW
  const toLeft = isNarrow(window)
    ? menu.x >= window.width / 2
    : menu.x + 2 * SUB_WIDTH > window.width
  return {
    side: toLeft ? 'left' : 'right',
    offset: window.height - top < height ? Math.max(10 - top, -height - 10) : 0,
    maxHeight: Math.min(height, window.height - 20),
  }
}
