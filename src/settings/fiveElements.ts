// What the app and the service that reckons the five elements must agree on.

export const elements = ['火', '水', '金', '土', '木'] as const
export type Element = (typeof elements)[number]

/** The element and its number in each column of the grid, from the ninth place down to the first. */
const columns = [
  '木3 木8 金4 金9 土5 火2 火7 水1 水6',
  '火7 火2 木3 木8 土5 水1 水6 金4 金9',
  '火7 火2 土5 水1 水6 金4 金9 木3 木8',
  '火7 火2 木3 木8 金4 金9 土5 土10 水6',
  '金9 金4 土5 水1 水6 木3 木8 火2 火7',
].map((column) =>
  column.split(' ').map((cell) => ({ element: cell[0] as Element, number: Number(cell.slice(1)) })),
)

/** Columns in the order of the elements, rows from the ninth place down. */
export const elementGrid = columns

/** What stands in a column at a place from 1 to 9; undefined for other places. */
export const cellAt = (column: number, place: number) => columns[column]?.[9 - place]
