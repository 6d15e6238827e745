import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

test('a message reaches the other, who is then in the list; clearing takes only one copy', async () => {
  const { call, person } = testServer()
  const [one, other] = [person('甲'), person('乙')]
  const run = (path: string, who: { token: string }, fields = {}) =>
    call<{ result: unknown[] }>(`/kestweb/${path}`, { token: who.token, ...fields })

  expect((await run('user/friend/list', other)).code).toBe(700)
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

test('what everybody wrote to me is one list; clearing it spares what I have not seen', async () => {
  const { call, person } = testServer()
  const [one, two, me] = [person('甲'), person('乙'), person('我')]
  const send = (from: { token: string }, uid: number, content: string) =>
    call('/kestweb/userIm/sendmessage', { token: from.token, uid, content })
  const received = async () => {
    const fields = { token: me.token, page: 1, pageSize: 10 }
    const { data } = await call<{ result: { id: number; txt: string }[] } | null>(
      '/kestweb/userIm/received',
      fields,
    )
    return data?.result ?? []
  }
  await send(one, me.uid, '一')
  await send(me, one.uid, '回')
  await send(two, me.uid, '二')
  const seen = await received()
  expect(seen.map(({ txt }) => txt)).toEqual(['二', '一'])
  await send(one, me.uid, '三')
  await call('/kestweb/userIm/received/clear', { token: me.token, upTo: seen[0]!.id })
  expect((await received()).map(({ txt }) => txt)).toEqual(['三'])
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
  expect((await run('attention-me', other)).data.result).toMatchObject([{ uid: one.uid }])
  expect((await run('my-attention', one)).data.result).toMatchObject([{ uid: other.uid }])
  await run('remove', one, { uid: other.uid })
  expect(await checks()).toBe(700)
})
