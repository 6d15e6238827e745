/*
 * Runs `useShelf` outside a component, against a pretend server that cuts its pages from a list
 * the test changes between reads.
 */
import { expect, test, vi } from 'vitest'
import { useShelf } from './useShelf'
import { aiShelves } from './works'

/**
 * Vitest lifts `vi.mock` above the imports, so what its factories share has to be lifted as well.
 */
const asked = vi.hoisted(() => ({ pages: [] as unknown[], works: [] as object[] }))
vi.mock('./askMaker', () => ({
  askShelf: (_path: string, { page, pageSize }: { page: number; pageSize: number }) => {
    asked.pages.push(page)
    // Pages count from 1: page 2 of size 10 is `slice(10, 20)`.
    const result = asked.works.slice((page - 1) * pageSize, page * pageSize)
    return Promise.resolve({ code: 0, message: '', result })
  },
}))
vi.mock('@/platform/dialogs', () => ({}))
vi.mock('@/platform/pages/hooks', () => ({ onPageShow: () => {}, onPageHide: () => {} }))
vi.mock('@/session/store', () => ({ store: { token: 'a' } }))
vi.mock('vue', async (load) => ({ ...(await load<object>()), onBeforeUnmount: () => {} }))

test('while something is made, every page that shows is read again', async () => {
  vi.useFakeTimers()
  const work = (id: number) => ({ id, current: 'success', images: `${id}.png` })
  asked.works = Array.from({ length: 12 }, (_, at) => work(20 - at))
  // The twelfth work falls on page 2, so nothing is pending and no timer runs until `next` has
  // read it.
  asked.works[11] = { id: 9, current: 'training' }
  const { cards, state, open, next } = useShelf(aiShelves)
  await open(0)
  expect([cards.value.length, state.value]).toEqual([10, 'more'])
  // A new one has moved the others on.
  asked.works.unshift(work(21))
  await next()
  // Page 2 now starts with 11, which page 1 already brought; it shows once, and 21 stays unseen
  // until page 1 is read again.
  expect(cards.value.map(({ id }) => id)).toEqual([20, 19, 18, 17, 16, 15, 14, 13, 12, 11, 10, 9])
  asked.works[12] = work(9)
  await vi.advanceTimersByTimeAsync(5000)
  expect(cards.value.map(({ state: is }) => is)).toEqual(Array.from({ length: 13 }, () => 'done'))
  await vi.advanceTimersByTimeAsync(20_000)
  // Once nothing is pending no timer is set, so the further 20 seconds add no reads.
  expect(asked.pages).toEqual([1, 2, 1, 2])
})
