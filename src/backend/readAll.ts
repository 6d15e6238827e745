import { answered, isNone, isOk, showRefusal, type ApiResponse } from './answers'
import type { Page } from './operations'

const pageSize = 1000

/** Reads a list to its end; undefined after telling why it can't be read. */
export async function readAll<Row>(
  read: (size: { page: number; pageSize: number }) => Promise<ApiResponse<Page<Row>>>,
): Promise<Row[] | undefined> {
  const rows: Row[] = []
  for (let page = 1; rows.length === (page - 1) * pageSize; page++) {
    const answer = await answered(read({ page, pageSize }))
    if (isNone(answer)) break
    if (!isOk(answer)) return void showRefusal(answer)
    rows.push(...answer.data.result)
  }
  return rows
}
