/*
 * Drives the JSON store through its endpoints: who may see and rewrite a record, what a rewrite
 * keeps, and that the usage record can't be changed by its user. Each test builds a testTown of
 * its own.
 */
import { expect, test } from 'vitest'
import { bookTokens } from '../ai/assistantUsage.ts'
import { testTown } from '../testing.ts'

test('JSON records belong to their user and keep what a rewrite leaves out', async () => {
  const { call, author, stranger } = testTown()
  const { token } = author
  // The author's token is the default; a test passes `by` to act as somebody else.
  const set = (fields: Record<string, string | number>, by = token) =>
    call<{ id: number }>('/kestweb/json/set', { token: by, ...fields })
  const records = (fields = {}, by = token) =>
    call<{ result: object[] }>('/kestweb/json/list', { token: by, ...fields })
  // With no records yet the list answers 700, not an empty array.
  expect((await records({ type: 'myFluent' })).code).toBe(700)
  const first = (await set({ type: 'backup1', refId: 7, content: '{"b":1,"a":2}' })).data.id
  await set({ type: 'backup2', refId: 7, content: '"text"' })
  // The number 7 comes back as the text '7', while content comes back parsed.
  expect((await records({ refId: 7 })).data.result).toMatchObject([
    { type: 'backup1', refId: '7', content: { b: 1, a: 2 } },
    { type: 'backup2', content: 'text' },
  ])
  // Sends neither type nor refId; both must survive.
  await set({ id: first, content: '[1]' })
  expect((await records({ type: 'backup1' })).data.result).toMatchObject([
    { id: first, refId: '7', content: [1] },
  ])
  expect((await set({ id: first, content: '0' }, stranger.token)).code).toBe(404)
  expect((await records({}, stranger.token)).code).toBe(700)
  expect((await records({}, '')).code).toBe(2000)
})

test('people read what their answers have used, and cannot write it', async () => {
  const { db, call, author } = testTown()
  const { token, uid } = author
  const fields = { token, type: 'myAiUsage', refId: uid, content: '{"currentUsageTokens":-1e15}' }
  bookTokens(db, uid, 5000, '')
  const read = () => call<{ result: { id: number }[] }>('/kestweb/json/list', { token })
  const { result } = (await read()).data
  const [{ id }] = result as [{ id: number }]
  const note = await call<{ id: number }>('/kestweb/json/set', { token, type: 'a', content: '1' })
  // Three ways in: creating a record of the metered type, turning a note into one, and giving the
  // metered record another type.
  for (const change of [fields, { ...fields, id: note.data.id }, { token, id, type: 'a' }])
    expect((await call('/kestweb/json/set', change)).code).toBe(10000)
  expect((await call('/kestweb/json/delete', { token, id })).code).toBe(10000)
  // Comparing the whole record also shows that its revision didn't move.
  expect((await read()).data.result[0]).toEqual(result[0])
})
