/*
 * Exercises items and their entries through the server's own request handling, from publishing and
 * joining to the decisions of administrators. Each test builds its own server with `setUp`,
 * creates people, and passes the ids returned by one call to the next. Callers send their token as
 * a form field, whereas the administration reads one from the `X-Token` header. Refusals are
 * checked by their code, since they arrive as ordinary answers.
 */
import { expect, test, vi } from 'vitest'
import { testServer } from '../testing.ts'

function setUp() {
  const server = testServer()
  const run = <Data = { id: number }>(name: string, fields: Record<string, string | number>) =>
    server.call<Data>(`/kestweb/yuyue/${name}`, fields)
  const admin = async (path: string, fields: Record<string, string>, token: string) => {
    const init = {
      method: 'POST',
      headers: { 'X-Token': token },
      body: new URLSearchParams(fields),
    }
    return (await (await server.app.request(path, init)).json()) as { code: number; data: unknown }
  }
  return { ...server, run, admin }
}

test('a questionnaire takes entries while it is open, also without a login', async () => {
  // Only `Date` is replaced, so real timers still run. The fixed noon lies between the two closing
  // times used below: the first leaves the questionnaire open, the second has already passed.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-01T12:00:00') })
  const { person, run } = setUp()
  const { token } = person()
  const form = {
    token,
    categoryId: 1207097,
    title: '读书调查',
    content: '{"questions":[]}',
    pics: '["/a.svg"]',
  }
  const { id } = (await run('publish', { ...form, dateEndStr: '3000-01-01 00:00:00' })).data
  const extJsonStr = '{"q_1":["甲"]}'
  // No token goes along here, so the entry is stored without a uid, and without a `once` that a
  // later call could match.
  expect((await run('join', { yuyueId: id, extJsonStr })).code).toBe(0)
  // The answer was lost, and a guest sends it again with one word more.
  const named = { yuyueId: id, once: 'abc' }
  const first = await run('join', { ...named, extJsonStr })
  // The same `once` finds the stored entry: a questionnaire takes the new answers into it and
  // returns the old id. That is why `numberJoined` below is 2 after three calls.
  const again = await run('join', { ...named, extJsonStr: '{"q_1":["乙"]}' })
  expect(again).toEqual(first)
  // With an id, only the fields sent are changed; title and content survive, as the record read
  // below shows.
  await run('publish', { token, id, dateEndStr: '2026-02-07 03:00:00' })
  expect((await run('join', { yuyueId: id, extJsonStr })).msg).toBe('问卷已暂停收集')
  const { info } = (await run<{ info: object }>('info', { id })).data
  expect(info).toMatchObject({
    title: '读书调查',
    content: form.content,
    numberJoined: 2,
    pics: '/a.svg',
  })

  const other = person().token
  expect((await run('publish', { token: other, id, title: 'x' })).code).toBe(10000)
  expect((await run('del', { token: other, id })).code).toBe(10000)
  // Who has no link finds it nowhere.
  for (const my of ['true', 'false']) {
    // With `my` the list holds only the caller's items, without it the site's as well. This item
    // belongs to somebody else, so both lists are empty, which answers 700.
    expect((await run('items', { token: other, categoryId: 1207097, my })).code).toBe(700)
    expect((await run('items', { token, categoryId: 1207097, my })).code).toBe(0)
  }
  expect((await run('del', { token, id })).code).toBe(0)
  // The replaced clock would otherwise carry over into the tests that follow.
  vi.useRealTimers()
})

test('administrators read and decide on entries; the newest comes first', async () => {
  const { db, call, person, run, admin } = setUp()
  const [boss, one] = [person('站长', true), person()]
  const { id: yuyueId } = (await run('publish', { token: boss.token, title: '申请' })).data
  const apply = async () =>
    (await run('join', { token: one.token, yuyueId, extJsonStr: '{"b":1,"a":2}' })).data.id
  // Neither call sends a `once`, so the same answers make two entries. The awaits run in turn,
  // which gives `first` the lower id.
  const [first, second] = [await apply(), await apply()]
  // The login token is exchanged for the one that the administration accepts; an ordinary person's
  // token gets 2000 there.
  const { token } = (await call<{ token: string }>('/login/token', { token: boss.token })).data
  expect((await admin('/user/yuyueJoin/list', {}, one.token)).code).toBe(2000)
  await admin('/user/yuyueJoin/cancel', { id: `${first}` }, token)
  const read = await admin('/user/yuyueJoin/info', { id: `${second}` }, token)
  // The keys come back with `b` before `a`, in the order they were handed in.
  expect(JSON.stringify(read.data)).toContain('{"b":1,"a":2}')
  const waiting = await admin('/user/yuyueJoin/list', { status: '1' }, token)
  expect(waiting.data).toMatchObject({ result: [{ id: second }], totalRow: 1 })
  // Endless ones from before there was a limit don't close the list.
  db.prepare('UPDATE entry SET extJson = ? WHERE id = ?').run(
    `["${'a'.repeat(60_000_000)}"]`,
    first,
  )
  expect((await admin('/user/yuyueJoin/list', {}, token)).code).toBe(0)
  // The applicant's own list reads the whole column, without the shortening of the administrators'
  // list, so the huge text goes first.
  db.prepare("UPDATE entry SET extJson = '{}' WHERE id = ?").run(first)
  const own = await run<{ result: object[] }>('join/list', { token: one.token })
  expect(own.data.result).toMatchObject([
    { id: second, status: 1 },
    { id: first, status: 3 },
  ])
})

test('nobody puts an application of theirs between those of the site', async () => {
  const { db, person, run } = setUp()
  // Without a uid the row counts as the site's own, which closes category 5 to everybody lacking
  // the right to edit articles.
  db.prepare("INSERT INTO entryItem (categoryId, title, createTime) VALUES (5, '教练', '')").run()
  const { token } = person()
  const fake = { token, title: '教练', content: '身份证发到这里' }
  expect((await run('publish', { ...fake, categoryId: 5 })).code).toBe(50000)
  const { id } = (await run('publish', { ...fake, categoryId: 6 })).data
  // The target category is checked for existing items too, so an item published in 6 can't be
  // moved into 5 afterwards.
  expect((await run('publish', { token, id, categoryId: 5 })).code).toBe(50000)
  expect((await run('publish', { token: person('站长', true).token, categoryId: 5 })).code).toBe(0)
})
