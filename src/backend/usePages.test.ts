import { expect, it } from 'vitest'
import { usePages } from './usePages'

const page = (ids: number[], totalPage = 3) => ({
  code: 0,
  msg: '',
  data: { result: ids.map((id) => ({ id })), totalRow: 5, totalPage },
})
const none = { code: 700, msg: '', data: null as never }

it('grows, keeps what moved down only once, and asks again for a page that got lost', async () => {
  const answers = [page([1, 2]), Promise.reject(new Error()), page([2, 3]), page([4]), none]
  const asked: number[] = []
  const list = usePages((number) => {
    asked.push(number)
    return Promise.resolve(answers.shift()!)
  })
  const ids = () => list.rows.value.map(({ id }) => id)
  await list.next()
  await list.next()
  expect([ids(), list.state.value]).toEqual([[1, 2], 'failed'])
  await list.next()
  await list.next()
  expect([ids(), list.state.value]).toEqual([[1, 2, 3, 4], 'end'])
  await list.next()
  expect(asked).toEqual([1, 2, 2, 3])
  await list.reload()
  expect([ids(), list.state.value]).toEqual([[], 'end'])
})

it('an answer to an older question changes nothing', async () => {
  let answer: (value: ReturnType<typeof page>) => void = () => {}
  const slow = new Promise<ReturnType<typeof page>>((done) => (answer = done))
  const answers = [slow, Promise.resolve(page([9], 1))]
  const list = usePages(() => answers.shift()!)
  const first = list.next()
  await list.reload()
  answer(page([1]))
  await first
  expect(list.rows.value).toEqual([{ id: 9 }])
})

it('ends where nothing new comes when nobody says how many pages there are', async () => {
  const pages = [[1, 2], [3], [3]]
  const list = usePages((number) => {
    const result = pages[number - 1]!.map((id) => ({ id }))
    return Promise.resolve({ code: 0, msg: '', data: { result } })
  })
  for (const _ of pages) await list.next()
  expect([list.rows.value.length, list.total.value, list.state.value]).toEqual([3, 3, 'end'])
})

it('who comes back sees what holds now, as far down as before, and a row that moved up isn’t missed', async () => {
  let stored = [1, 2, 3, 4, 5, 6, 7]
  let isOnline = true
  const list = usePages((number) =>
    isOnline
      ? Promise.resolve(
          page(stored.slice(number * 2 - 2, number * 2), Math.ceil(stored.length / 2)),
        )
      : Promise.reject(new Error()),
  )
  const ids = () => list.rows.value.map(({ id }) => id)
  isOnline = false
  expect([await list.refresh(), list.state.value]).toEqual([false, 'failed'])
  isOnline = true
  await list.refresh()
  await list.next()
  stored = [9, 1, 3, 4, 5, 6, 7]
  const refreshed = list.refresh()
  expect([ids(), list.state.value]).toEqual([[1, 2, 3, 4], 'more'])
  await refreshed
  expect(ids()).toEqual([9, 1, 3, 4])
  isOnline = false
  expect([await list.refresh(), ids()]).toEqual([false, [9, 1, 3, 4]])
  isOnline = true
  const late = list.refresh()
  stored = stored.filter((id) => id !== 1)
  list.remove(1)
  expect([await late, ids()]).toEqual([false, [9, 3, 4]])
  await list.next()
  expect(ids()).toEqual([9, 3, 4, 5, 6, 7])
})
