/*
 * Tests what holds for the whole app, whichever operation is called: ended logins, long forms,
 * headers, the address that limits count by, and the pace of requests. Most go through `testTown`;
 * `callerOf` and `nextTurn` are called directly.
 */
import { expect, test, vi } from 'vitest'
import { nextTurn } from './bounds/attempts.ts'
import { callerOf } from './bounds/origin.ts'
import { testTown } from './testing.ts'

test('who was signed out elsewhere is told so, also where guests may read', async () => {
  const { call, author, write } = testTown()
  const id = await write({ title: '公开', isDraft: false, categoryId: 102512 })
  const uid = author.uid
  await call('/kestweb/user/loginout', { token: author.token })
  const calls: [string, Record<string, string | number>][] = [
    ['/7/cms/news/list/v2', { uid, page: 1, pageSize: 10 }],
    ['/7/cms/news/detail/v2', { id }],
    ['/kestweb/cms/category/list', {}],
  ]
  // The path stands in both arrays so that a failure names it.
  for (const [path, fields] of calls) {
    expect([path, (await call(path, { ...fields, token: author.token })).code]).toEqual([
      path,
      2000,
    ])
  }
  // Without a token the same article is readable, so the 2000 above came from the ended login.
  expect((await call('/7/cms/news/detail/v2', { id })).code).toBe(0)
})

test("strangers' long forms aren't read", async () => {
  const { call, author } = testTown()
  const content = 'x'.repeat(2_000_000)
  const fields = { type: 'note', content: JSON.stringify({ content }) }
  // The same long form gets 2000 (not signed in) from a guest, but 700 (nothing there) with a
  // token, when it reaches the operation.
  expect((await call('/kestweb/tempData/get', { ...fields, key: '1' })).code).toBe(2000)
  expect(
    (await call('/kestweb/tempData/get', { ...fields, key: '1', token: author.token })).code,
  ).toBe(700)
})

test('pages say what they may load and who may frame them; files keep their own rules', async () => {
  const { app } = testTown()
  const { headers } = await app.request('/outbox')
  expect(headers.get('Content-Security-Policy')).toContain("default-src 'self'")
  expect(headers.get('X-Content-Type-Options')).toBe('nosniff')
  expect(headers.get('X-Frame-Options')).toBe('SAMEORIGIN')
})

// A forwarded list counts only if the socket is the local proxy, and then its last entry does.
// IPv6 addresses are cut to their first four groups, with "::" filled up by zeros, so neighbours
// in one network share a limit.
test.each([
  ['203.0.113.9', undefined, '203.0.113.9'],
  ['::ffff:203.0.113.9', '198.51.100.1', '203.0.113.9'], // only a proxy is believed
  ['127.0.0.1', '198.51.100.1, 203.0.113.9', '203.0.113.9'],
  ['2001:db8:1:2:3::4', undefined, '2001:db8:1:2'],
  ['2001:db8::4', undefined, '2001:db8:0:0'],
  ['::1', undefined, '::1'],
])('limits count %s, which speaks for %s, as %s', (socket, forwarded, address) => {
  expect(callerOf(socket, forwarded)).toBe(address)
})

test('a pace lets so many through at once, and then one after the other', () => {
  const pace = { atOnce: 3, every: 100 }
  let mark = 0
  // `mark` is all that is kept between turns. At 1000 three pass at once, and the next two wait
  // 100 and 200; by 1300 that is used up and nobody waits.
  const waits = Array.from({ length: 5 }, () => {
    const turn = nextTurn(pace, mark, 1000)
    mark = turn.next
    return turn.wait
  })
  expect(waits).toEqual([0, 0, 0, 100, 200])
  expect(nextTurn(pace, mark, 1300).wait).toBe(0)
})

test('nobody waits because the clock was set back', async () => {
  const { app } = testTown()
  // Only the date is faked: the timer below must really run, or a request that hangs would never
  // lose the race.
  vi.useFakeTimers({ toFake: ['Date'] })
  await app.request('/outbox')
  // The first request came an hour later by this clock, so anything noted then lies in the future.
  vi.setSystemTime(Date.now() - 3_600_000)
  const late = new Promise((done) => setTimeout(done, 2000, 'late'))
  expect(await Promise.race([app.request('/outbox'), late])).toHaveProperty('status', 200)
  vi.useRealTimers()
})
