import { onBeforeUnmount, ref, shallowRef } from 'vue'
import { confirmed, toast } from '@/platform/dialogs'
import { onPageHide, onPageShow } from '@/platform/pages/hooks'
import { store } from '@/session/store'
import { askMaker } from './askMaker'
import type { Card, Shelf, WorkRecord } from './works'

const PAGE = 10
/** While something is being made the list is read again. */
const AGAIN = 4000

/** The works of one list after the other. An answer that comes after the list was changed is dropped. */
export function useShelf(shelves: readonly Shelf[]) {
  const current = ref(0)
  const cards = shallowRef<Card[]>([])
  const state = ref<'waiting' | 'loading' | 'more' | 'end' | 'failed'>('waiting')
  let pages = 0
  let latest = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Reads so many pages as one, and shows them in place of what stands there. */
  async function read(wanted: number, isQuiet = false) {
    if (!store.token) return void (state.value = 'end')
    clearTimeout(timer)
    const request = ++latest
    const { list, cards: show, isPaged } = shelves[current.value]!
    if (!isQuiet) state.value = 'loading'
    const size = { page: 1, pageSize: PAGE * wanted }
    const answer = await askMaker<WorkRecord[]>(list, isPaged ? size : {})
    if (request !== latest) return
    if (answer?.code === 0) {
      const records = answer.result
      pages = wanted
      cards.value = records.flatMap(show)
      state.value = isPaged && records.length === PAGE * wanted ? 'more' : 'end'
    } else if (!isQuiet) state.value = 'failed'
    watchPending()
  }

  function watchPending() {
    clearTimeout(timer)
    if (cards.value.some((card) => card.state === 'pending')) {
      timer = setTimeout(() => void read(Math.max(1, pages), true), AGAIN)
    }
  }

  function open(index: number) {
    current.value = index
    cards.value = []
    pages = 0
    return read(1)
  }

  async function remove(card: Card) {
    const shelf = shelves[current.value]!
    const question = { title: '提示', content: '删除后不可恢复,确定要删除吗？' }
    if (!(await confirmed(question))) return
    const answer = await askMaker(shelf.remove, { id: card.id, index: card.index })
    if (answer?.code !== 0) return toast('删除失败', { icon: 'fail' })
    toast('已删除')
    if (shelf === shelves[current.value]) {
      cards.value = cards.value.filter(({ key }) => key !== card.key)
    }
  }

  const rest = () => clearTimeout(timer)
  onPageShow(() => {
    if (pages) void read(pages, true)
  })
  onPageHide(rest)
  onBeforeUnmount(rest)

  return { current, cards, state, open, next: () => read(pages + 1), remove }
}
