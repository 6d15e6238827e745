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

  async function next(): Promise<void> {
    if (state.value === 'loading' || state.value === 'end') return
    const request = ++latest
    state.value = 'loading'
    problem.value = undefined
    const answer = await answered(read(page + 1))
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
    page += 1
    const known = page > 1 ? rows.value : []
    const ids = new Set(known.map(({ id }) => id))
    const { result, totalRow, totalPage } = answer.data
    const added = show(result).filter(({ id }) => !ids.has(id))
    rows.value = [...known, ...added]
    total.value = totalRow ?? rows.value.length
    // Where nobody says how many pages there are, the one after the last brings nothing new.
    state.value = (totalPage === undefined ? added.length : page < totalPage) ? 'more' : 'end'
  }

  /** Reads the list anew; what is shown stays until the answer is there. */
  function reload(): Promise<void> {
    latest += 1
    page = 0
    state.value = 'more'
    return next()
  }

  const remove = (id: Id) => void (rows.value = rows.value.filter((row) => row.id !== id))

  return { rows, state, problem, total, next, reload, remove }
}
