import { expect, test } from 'vitest'
import { testTown } from '../testing.ts'

test('JSON records belong to their user and keep what a rewrite leaves out', async () => {
  const { call, author, stranger } = testTown()
  const { token } = author
  const set = (fields: Record<string, string | number>, by = token) =>
    call<{ id: number }>('/kestweb/json/set', { token: by, ...fields })
  const records = (fields = {}, by = token) =>
    call<{ result: object[] }>('/kestweb/json/list', { token: by, ...fields })
  expect((await records({ type: 'myFluent' })).code).toBe(700)
  const first = (await set({ type: 'backup1', refId: 7, content: '{"b":1,"a":2}' })).data.id
  await set({ type: 'backup2', refId: 7, content: '"text"' })
  expect((await records({ refId: 7 })).data.result).toMatchObject([
    { type: 'backup1', refId: '7', content: { b: 1, a: 2 } },
    { type: 'backup2', content: 'text' },
  ])
  await set({ id: first, content: '[1]' })
  expect((await records({ type: 'backup1' })).data.result).toMatchObject([
    { id: first, refId: '7', content: [1] },
  ])
  expect((await set({ id: first, content: '0' }, stranger.token)).code).toBe(404)
  expect((await records({}, stranger.token)).code).toBe(700)
  expect((await records({}, '')).code).toBe(2000)
})
