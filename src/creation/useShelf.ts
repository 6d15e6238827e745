import { isNone } from '@/backend/answers'
import { onBeforeUnmount, ref, shallowRef } from 'vue'
import { confirmed, toast } from '@/platform/dialogs'
import { onPageHide, onPageShow } from '@/platform/pages/hooks'
import { store } from '@/session/store'
import { askShelf } from './askMaker'
import type { Card, Shelf, WorkRecord } from './works'

const PAGE = 10
/** While something is being made the list is read again. */
const AGAIN = 4000

/** The works of one list after the other. An answer that comes after the list was changed is dropped. */
export function useShelf(shelves: readonly Shelf[]) {
  const current = ref(0)
  const cards = shallowRef<Card[]>([])
  const state = ref<'waiting' | 'loading' | 'more' | 'end' | 'failed'>('waiting')
  /** What each page brought. */
  let pages: WorkRecord[][] = []
  let latest = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Reads the pages from one to another, and shows them after those before. */
  async function read(from: number, to: number, isQuiet = false) {
    if (!store.token) return void (state.value = 'end')
    clearTimeout(timer)
    const request = ++latest
    const { list, cards: show, isPaged } = shelves[current.value]!
    if (!isQuiet) state.value = 'loading'
    const asked = Array.from({ length: to - from + 1 }, (_, at) => {
      const place = { page: from + at, pageSize: PAGE }
      return askShelf<WorkRecord[] | undefined>(list, isPaged ? place : {})
    })
    const answers = await Promise.all(asked)
    if (request !== latest) return
    if (answers.every((answer) => answer?.code === 0)) {
      pages = [...pages.slice(0, from - 1), ...answers.map((answer) => answer!.result ?? [])]
      // What was made meanwhile has moved the others on: some come twice.
      const records = new Map(pages.flat().map((record) => [record.id, record]))
      cards.value = [...records.values()].flatMap(show)
      state.value = isPaged && pages.at(-1)!.length === PAGE ? 'more' : 'end'
    } else if (!isQuiet || state.value === 'loading') state.value = 'failed'
    watchPending()
  }

  const readAgain = () => read(1, Math.max(1, pages.length), true)

  function watchPending() {
    clearTimeout(timer)
    if (cards.value.some((card) => card.state === 'pending')) {
      timer = setTimeout(() => void readAgain(), AGAIN)
    }
  }

  function open(index: number) {
    current.value = index
    cards.value = []
    pages = []
    return read(1, 1)
  }

  async function remove(card: Card) {
    const shelf = shelves[current.value]!
    const question = { title: '提示', content: '删除后不可恢复,确定要删除吗？' }
    if (!(await confirmed(question))) return
    const answer = await askShelf(shelf.remove, { id: card.id, index: card.index })
    if (answer?.code !== 0 && !isNone(answer)) return toast('删除失败', { icon: 'fail' })
    toast('已删除')
    if (shelf === shelves[current.value]) {
      cards.value = cards.value.filter(({ key }) => key !== card.key)
      void readAgain() // the works behind it have moved up
    }
  }

  const rest = () => clearTimeout(timer)
  onPageShow(() => {
    if (pages.length) void readAgain()
  })
  onPageHide(rest)
  onBeforeUnmount(rest)

  return {
    current,
    cards,
    state,
    open,
    next: () => read(pages.length + 1, pages.length + 1),
    remove,
  }
}
