import { ref, shallowRef } from 'vue'
import type { Problem } from '@/ui/WaitingSign.vue'
import { answered, isNone, isOk, type ApiResponse } from './answers'
import type { Id } from './operations'
import { problemOf } from './useAnswer'

/** "waiting": nobody has asked for the first page yet. */
export type ListState = 'waiting' | 'loading' | 'more' | 'end' | 'failed'

/** Not every back end says how many there are. */
interface PageRead<Read> {
  result: Read[]
  totalRow?: number
  totalPage?: number
}

/**
 * A list that grows page by page. What comes twice, since the list moved on meanwhile, stays once; a page
 * that couldn't be read is asked for again by the next call.
 */
export function usePages<Read extends { id: Id }, Shown extends { id: Id } = Read>(
  read: (page: number) => Promise<ApiResponse<PageRead<Read>>>,
  show: (rows: Read[]) => Shown[] = (rows) => rows as unknown as Shown[],
) {
  const rows = shallowRef<Shown[]>([])
  const state = ref<ListState>('waiting')
  /** Why the last page couldn't be read. */
  const problem = shallowRef<Problem>()
  /** How many there are, shown or not. */
  const total = ref(0)
  let page = 0
  let latest = 0
  /** A row was taken out: the first one of the next page has moved up into the last that was read. */
  let hasMovedUp = false

  /** What is known with one more page under it. */
  function withPage(
    known: Shown[],
    number: number,
    { result, totalRow, totalPage }: PageRead<Read>,
  ) {
    const ids = new Set(known.map(({ id }) => id))
    const added = show(result).filter(({ id }) => !ids.has(id))
    const all = [...known, ...added]
    // Where nobody says how many pages there are, the one after the last brings nothing new.
    const hasMore = totalPage === undefined ? added.length > 0 : number < totalPage
    return { all, count: totalRow ?? all.length, hasMore }
  }

  function put({ all, count, hasMore }: ReturnType<typeof withPage>) {
    rows.value = all
    total.value = count
    state.value = hasMore ? 'more' : 'end'
  }

  async function next(): Promise<void> {
    if (state.value === 'loading' || state.value === 'end') return
    const request = ++latest
    state.value = 'loading'
    problem.value = undefined
    const isAgain = hasMovedUp && page > 0
    const number = isAgain ? page : page + 1
    const answer = await answered(read(number))
    if (request !== latest) return
    if (!isOk(answer)) {
      state.value = isNone(answer) ? 'end' : 'failed'
      if (!isNone(answer)) problem.value = problemOf(answer)
      if (isNone(answer) && !page) {
        rows.value = []
        total.value = 0
      }
      return
    }
    const known = page ? rows.value : []
    page = number
    hasMovedUp = false
    put(withPage(known, page, answer.data))
    if (!isAgain) return
    state.value = 'more'
    await next()
  }

  /**
   * Reads again what is shown, which stays until all of it is there: for who comes back to the list. False
   * when it stays as it was.
   */
  async function refresh(): Promise<boolean> {
    if (state.value === 'loading') return false
    if (!page && state.value !== 'end') return reload()
    const request = ++latest
    let found = { all: [] as Shown[], count: 0, hasMore: true }
    let number = 0
    while (found.hasMore && number < Math.max(1, page)) {
      const answer = await answered(read(number + 1))
      if (request !== latest || !(isOk(answer) || isNone(answer))) return false
      if (isOk(answer)) found = withPage(found.all, ++number, answer.data)
      else found.hasMore = false
    }
    page = number
    hasMovedUp = false
    problem.value = undefined
    put(found)
    return true
  }

  /** Reads the list anew; what is shown stays until the answer is there. False when none came. */
  async function reload(): Promise<boolean> {
    latest += 1
    page = 0
    hasMovedUp = false
    state.value = 'more'
    await next()
    return !problem.value
  }

  function remove(id: Id) {
    rows.value = rows.value.filter((row) => row.id !== id)
    hasMovedUp = true
    if (state.value !== 'loading') latest += 1 // a refresh under way may still bring it back
  }

  return { rows, state, problem, total, next, reload, refresh, remove }
}
