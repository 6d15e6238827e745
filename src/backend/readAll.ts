import { rowsOf, type ApiResponse } from './answers'
import type { Page } from './operations'

const pageSize = 1000

/** Reads a list to its end. */
export async function readAll<Row>(
  read: (size: { page: number; pageSize: number }) => Promise<ApiResponse<Page<Row>>>,
): Promise<Row[]> {
  const rows: Row[] = []
  for (let page = 1; rows.length === (page - 1) * pageSize; page++) {
    const more = await rowsOf(read({ page, pageSize }))
    if (!more.length) break
    rows.push(...more)
  }
  return rows
}
