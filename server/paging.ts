import { sql } from './db.ts'
import { nothing, ok, type Answer, type Call, type Form } from './operation.ts'

/** Which part of a list a call asks for: pages count from 1. */
export function pageOf(form: Form, size = 20) {
  const limit = Math.min(Math.max(Math.trunc(form.number('pageSize', size)), 1), 10000)
  const page = Math.min(Math.max(Math.trunc(form.number('page', 1)), 1), 1e9)
  return { limit, offset: (page - 1) * limit }
}

/** One page of a list with the size of the whole; 700 when that page holds nothing. */
export function listAnswer(result: unknown[], totalRow: number, limit: number): Answer {
  if (!result.length) return nothing()
  return ok({ result, totalRow, totalPage: Math.ceil(totalRow / limit) })
}

interface ListQuery {
  columns?: string
  /** Tables and conditions: what stands after "FROM". */
  from: string
  order: string
  /** For the "?" in `from`. */
  values?: unknown[]
  /** Rows on a page when the call doesn't say. */
  size?: number
}

/** The page of a query's rows that a call asks for; `record` makes of each what callers read. */
export function listRows<Row>(
  { db, form }: Pick<Call, 'db' | 'form'>,
  { columns = '*', from, order, values = [], size }: ListQuery,
  record: (row: Row) => unknown = (row) => row,
): Answer {
  const { limit, offset } = pageOf(form, size)
  const rows = sql<Row>(
    db,
    `SELECT ${columns} FROM ${from} ORDER BY ${order} LIMIT ? OFFSET ?`,
  ).all(...values, limit, offset)
  const total = sql<number>(db, `SELECT count(*) FROM ${from}`).pluck()
  return listAnswer(rows.map(record), rows.length ? total.get(...values)! : 0, limit)
}
