import { nothing, ok, type Answer, type Form } from './operation.ts'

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
