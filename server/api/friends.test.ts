/*
 * Follows messages, friend lists and following between people on a fresh server per test. Every
 * message lies in two copies, one per side, and a friend list decides whose conversations are
 * found. The tests therefore act as one person and then look from the other side, to see what a
 * change there left alone.
 */
import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

test('a message reaches the other, who is then in the list; clearing takes only one copy', async () => {
  const { call, person } = testServer()
  const [one, other] = [person('甲'), person('乙')]
  const run = (path: string, who: { token: string }, fields = {}) =>
    call<{ result: unknown[] }>(`/kestweb/${path}`, { token: who.token, ...fields })

  // An empty list answers 700; an empty conversation, further down, answers 0 with an empty
  // result.
  expect((await run('user/friend/list', other)).code).toBe(700)
  // Sending puts each into the other's list, without a call to add a friend. The bar in the text
  // also separates the fields of notices, and must come back unchanged.
  await run('userIm/sendmessage', one, { uid: other.uid, content: 'shop| 你好' })
  expect((await run('user/friend/list', other)).data.result).toMatchObject([{ uids: one.uid }])
  const received = (await run('userIm/list', other, { uid: one.uid })).data.result
  expect(received).toMatchObject([{ uidSend: one.uid, uidReceive: other.uid, txt: 'shop| 你好' }])

  await run('userIm/empty', one, { uid: other.uid })
  const cleared = await run('userIm/list', one, { uid: other.uid })
  expect(cleared).toMatchObject({ code: 0, data: { result: [] } })
  expect((await run('userIm/list', other, { uid: one.uid })).data.result).toHaveLength(1)
  expect((await run('userIm/sendmessage', one, { uid: 1, content: '?' })).code).toBe(700)
})

test('whoever wrote last comes first; clearing spares what came since, and its writer', async () => {
  const { db, call, person } = testServer()
  const [one, two, me] = [person('甲'), person('乙'), person('我')]
  // Unwraps the rows, and turns an answer without data into an empty list.
  const run = async (path: string, who: { token: string }, fields = {}) =>
    (await call<{ result: never[] } | null>(`/kestweb/${path}`, { token: who.token, ...fields }))
      .data?.result ?? []
  const friends = () => run('user/friend/list', me)
  const talk = () => run('userIm/list', me, { uid: two.uid })

  await run('user/friend/add', me, { uid: one.uid })
  await run('userIm/sendmessage', two, { uid: me.uid, content: '一' })
  // Somebody who never wrote has null as `lastWrote`, which SQLite sorts last in descending order.
  expect(await friends()).toEqual([
    { uids: two.uid, lastWrote: expect.stringContaining(':') },
    { uids: one.uid, lastWrote: null },
  ])
  // Only the first message exists yet, so its id marks what the reader has seen.
  const [{ id: upTo }] = (await talk()) as unknown as [{ id: number }]
  await run('userIm/sendmessage', two, { uid: me.uid, content: '二' })
  await run('userIm/empty', me, { uid: two.uid, upTo })
  // The second message survived the clearing, so this deletion leaves the friend in place; the
  // next one succeeds because no messages are left with that person.
  await run('user/friend/delete', me, { uid: two.uid })
  await run('user/friend/delete', me, { uid: one.uid })
  expect(await friends()).toMatchObject([{ uids: two.uid }])
  expect(await talk()).toMatchObject([{ txt: '二' }])

  // Their words outlive their account.
  await run('user/delete', two)
  // The messages kept from a deleted account are moved to the reader's own uid, so the reader now
  // appears in their own list.
  expect(await friends()).toMatchObject([{ uids: me.uid }])
  expect(await run('userIm/list', me, { uid: me.uid })).toMatchObject([{ txt: '二' }])
  expect(db.prepare('SELECT count(*) FROM message WHERE other = ?').pluck().get(two.uid)).toBe(0)
})

test('following', async () => {
  const { call, person } = testServer()
  const [one, other] = [person('甲'), person('乙')]
  const run = (name: string, who: { token: string }, fields = {}) =>
    call<{ result: unknown[] }>(`/kestweb/user/attention/${name}`, { token: who.token, ...fields })
  const checks = async () => (await run('check', one, { uid: other.uid })).code

  expect(await checks()).toBe(700)
  await run('add', one, { uid: other.uid })
  expect(await checks()).toBe(0)
  // One row read from both ends: the followed person sees the follower, and the follower sees whom
  // they follow.
  expect((await run('attention-me', other)).data.result).toMatchObject([{ uid: one.uid }])
  expect((await run('my-attention', one)).data.result).toMatchObject([{ uid: other.uid }])
  await run('remove', one, { uid: other.uid })
  expect(await checks()).toBe(700)
})
