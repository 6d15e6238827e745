/** Ids are numbers in answers; pages often hold them as text. */
export type Id = number | string

/** One page of a list. */
export interface Page<T> {
  result: T[]
  totalRow: number
  totalPage: number
}

export interface Paging {
  page?: number
  pageSize?: number
}

/** The free record beside an article, category or user. */
export type ExtJson = Record<string, unknown>
