import type { Statement } from 'better-sqlite3'
import { sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Answer, type Call, type Form } from '../operation.ts'

/** Which part of a list a call asks for: pages count from 1. */
export function pageOf(form: Form, size = 20, most = 10_000) {
  const limit = Math.min(Math.max(Math.trunc(form.number('pageSize', size)), 1), most)
  const page = Math.min(Math.max(Math.trunc(form.number('page', 1)), 1), 1e9)
  return { limit, offset: (page - 1) * limit }
}

/** One page of a list with the size of the whole; 700 when that page holds nothing. */
export function listAnswer(result: unknown[], totalRow: number, limit: number): Answer {
  if (!result.length) return nothing()
  return ok({ result, totalRow, totalPage: Math.ceil(totalRow / limit) })
}

/** Characters of one answer. A few answers of hundreds of millions would end the process. */
export const LARGEST = 50_000_000

/** The rows of a query whose texts people wrote; undefined when one answer can't hold them. */
export function rowsThatFit<Row>(
  query: Statement<unknown[], Row>,
  ...values: unknown[]
): Row[] | undefined {
  const rows: Row[] = []
  let size = 0
  for (const row of query.iterate(...values)) {
    for (const name in row) {
      const value = row[name]
      if (typeof value === 'string') size += value.length
    }
    if (size > LARGEST) return undefined
    rows.push(row)
  }
  return rows
}

/** As `rowsThatFit`, refusing what is too much. */
export function readRows<Row>(query: Statement<unknown[], Row>, ...values: unknown[]): Row[] {
  const rows = rowsThatFit(query, ...values)
  if (!rows) throw new Refusal(413, '内容过多，请分页读取')
  return rows
}

/** A condition of a list, and what stands for its "?" signs. */
export type Condition = [text: string, ...values: unknown[]]

/** Conditions that all hold, as SQL. */
export const allOf = (conditions: readonly Condition[]) => ({
  where: conditions.map(([text]) => text).join(' AND ') || 'TRUE',
  values: conditions.flatMap(([, ...values]) => values),
})

const MANY = 5000
const KEPT_FOR = 10_000
const counts = new WeakMap<Db, Map<string, { total: number; until: number }>>()

/**
 * How many rows there are behind "FROM". A long list is counted once in ten seconds: nobody misses one
 * of thousands, and each page of it would wait for the count.
 */
export function countRows(db: Db, from: string, values: unknown[]): number {
  const known = counts.get(db) ?? new Map<string, { total: number; until: number }>()
  counts.set(db, known)
  const key = JSON.stringify([from, values])
  const kept = known.get(key)
  if (kept && kept.until > Date.now()) return kept.total
  const total = sql<number>(db, `SELECT count(*) FROM ${from}`)
    .pluck()
    .get(...values)!
  known.delete(key)
  if (total < MANY) return total
  if (known.size > 1000) known.clear()
  known.set(key, { total, until: Date.now() + KEPT_FOR })
  return total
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
  /** Callers take an empty list for what it is, and 700 for a fault. */
  mayBeEmpty?: boolean
}

/** The page of a query's rows that a call asks for; `record` makes of each what callers read. */
export function listRows<Row>(
  { db, form }: Pick<Call, 'db' | 'form'>,
  { columns = '*', from, order, values = [], size, mayBeEmpty }: ListQuery,
  record: (row: Row) => unknown = (row) => row,
): Answer {
  const { limit, offset } = pageOf(form, size)
  const query = sql<Row>(db, `SELECT ${columns} FROM ${from} ORDER BY ${order} LIMIT ? OFFSET ?`)
  const rows = readRows(query, ...values, limit, offset)
  if (mayBeEmpty && !rows.length) return ok({ result: [], totalRow: 0, totalPage: 0 })
  return listAnswer(rows.map(record), rows.length ? countRows(db, from, values) : 0, limit)
}
