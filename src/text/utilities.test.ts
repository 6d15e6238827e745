import { expect, test, vi } from 'vitest'
import { uuid } from './ids'
import { ListNode } from './listNode'
import { getQueryObject } from './query'
import { AsyncTaskQueue } from './taskQueue'
import { findAllParents, findNode } from './tree'

const turn = () => new Promise((resolve) => setTimeout(resolve))

test('the queue: higher priorities first, equal ones in their order, 0 as 5', async () => {
  const queue = new AsyncTaskQueue()
  const ran: string[] = []
  const allDone = vi.fn()
  queue.setAllCompleteCallback(allDone)
  const add = (name: string, priority: number) =>
    queue.addTask(async (text: string) => void ran.push(text), priority, name)
  add('running', 1)
  add('5a', 5)
  add('2', 2)
  add('5b', 0)
  add('8', 8)
  await turn()
  expect(ran).toEqual(['running', '8', '5a', '5b', '2'])
  expect(allDone).toHaveBeenCalledTimes(1)
})

test('a failed job is reported and the next one runs', async () => {
  const queue = new AsyncTaskQueue()
  queue.onError = vi.fn()
  const onComplete = vi.fn()
  queue.addTask(() => Promise.reject(new Error('no')), { onComplete })
  queue.addTask(() => 7, { onComplete })
  await turn()
  expect(queue.onError).toHaveBeenCalledTimes(1)
  expect(onComplete.mock.calls).toEqual([[new Error('no')], [undefined, 7]])
})

test('a stopped queue waits for init, which drops what came meanwhile', async () => {
  const queue = new AsyncTaskQueue()
  const ran: number[] = []
  const allDone = vi.fn()
  queue.setAllCompleteCallback(allDone)
  const add = (id: number) => queue.addTask(() => void ran.push(id))
  add(1)
  add(2)
  queue.abort()
  add(3)
  await turn()
  expect([ran, queue.length, allDone.mock.calls.length]).toEqual([[1], 1, 0])
  queue.init()
  add(4)
  await turn()
  expect([ran, allDone.mock.calls.length]).toEqual([[1, 4], 1])
})

test.each<[string, (list: ListNode<number>) => void, number[]]>([
  ['forward', (list) => list.moveForwardByIndex(1, 3), [0, 2, 3, 1]],
  ['backward', (list) => list.moveBackwardByIndex(2, 1), [0, 2, 1, 3]],
  ['the first one backward', (list) => list.moveBackwardByIndex(0, -1), [0, 1, 2, 3]],
  ['past the end', (list) => list.moveForwardByIndex(3, 4), [0, 1, 2, 3]],
  ['added', (list) => list.addNodeByIndex(1, 9), [0, 1, 9, 2, 3]],
  ['added past the end', (list) => list.addNodeByIndex(5, 9), [0, 1, 2, 3]],
  ['deleted', (list) => list.deleteByIndex(0), [1, 2, 3]],
])('the list: %s', (_, change, expected) => {
  const list = new ListNode<number>()
  list.init([0, 1, 2, 3])
  change(list)
  expect(list.getList()).toEqual(expected)
})

test('trees, addresses and ids', () => {
  const flat = [
    { id: 1, pid: 0 },
    { id: 2, pid: 1 },
    { id: 3, pid: 2 },
    { id: 8, pid: 9 },
    { id: 9, pid: 8 },
  ]
  expect(findAllParents(flat, flat[2]).map(({ id }) => id)).toEqual([1, 2])
  expect(findAllParents(flat, flat[3]).map(({ id }) => id)).toEqual([8, 9])
  const tree: { id: number; children?: { id: number }[] }[] = [{ id: 1, children: [{ id: 2 }] }]
  expect(findNode(tree, 2)).toEqual({ id: 2 })
  expect(findNode([{ id: 1 }], '1')).toBeNull()
  expect(getQueryObject('/a?b=1?title=100%&name=%E4%B8%80&x=a=b')).toEqual({
    title: '100%',
    name: '一',
    x: 'a=b',
  })
  expect(uuid(12)).toMatch(/^[a-zA-Z0-9]{12}$/)
})
