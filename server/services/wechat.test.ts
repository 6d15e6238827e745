/*
 * Plays the simulated WeChat login from the tap to the account. The helpers post an identity to
 * the authorisation page, take the code out of the address it returns to, and hand that code to
 * the login call. A code is used up by a login, so the tests draw a new one for each further step.
 */
import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

function setUp() {
  const server = testServer()
  /** Taps a test identity on the simulated page and reads the address it returns to. */
  async function authorise(
    identity: number,
    redirect_uri = '/pages/login/login?from=a',
    phone = 'one',
  ) {
    const body = new URLSearchParams({ redirect_uri, state: 'x y', identity: String(identity) })
    // The cookie stands for the phone: the same value with the same identity gives the same WeChat
    // user again.
    const headers = { Cookie: `wechat_phone=${phone}` }
    const answer = await server.app.request('/wechat/authorize', { method: 'POST', headers, body })
    // A refusal has no location header; `none:` still parses as a URL, so tests can recognise it
    // by its protocol.
    return new URL(answer.headers.get('location') ?? 'none:')
  }
  const codeOf = async (identity: number, phone = 'one') =>
    (await authorise(identity, '/', phone)).searchParams.get('code')!
  const login = async (code: string) =>
    server.call<{ token: string; uid: number }>('/kestweb/user/wxsns/authorization', { code })
  return { ...server, authorise, codeOf, login }
}

test('the page returns with a code and the state, only to this site', async () => {
  const { app, authorise } = setUp()
  const target = await authorise(0)
  expect(target.pathname + target.search).toMatch(
    /^\/pages\/login\/login\?from=a&code=[0-9a-f]{32}&state=x\+y$/,
  )
  expect((await authorise(0, 'https://elsewhere.example/')).protocol).toBe('none:')
  // An address with two slashes looks like a path but names another host, so it has to be refused
  // too.
  expect((await authorise(0, '//elsewhere.example/')).protocol).toBe('none:')
  // The state is written into a hidden field, where an unescaped quote would end the attribute and
  // let the tag through.
  const page = await app.request('/wechat/authorize?redirect_uri=/&state="><script>')
  const text = await page.text()
  expect(text).toContain('模拟微信')
  expect(text).not.toContain('<script>')
})

test('a WeChat user keeps the same account; a code is good once', async () => {
  const { codeOf, login } = setUp()
  const code = await codeOf(0)
  const first = await login(code)
  expect((await login(code)).code).toBe(400)
  expect((await login(await codeOf(0))).data.uid).toBe(first.data.uid)
  expect((await login(await codeOf(1))).data.uid).not.toBe(first.data.uid)
  expect((await login(await codeOf(0, 'another phone'))).data.uid).not.toBe(first.data.uid)
})

test('a bound WeChat signs in to the account it is bound to, and to no other', async () => {
  const { call, codeOf, login, person } = setUp()
  const [one, other] = [person(), person()]
  const bind = async (token: string) =>
    (await call('/kestweb/user/wxsns/bindOpenid', { token, code: await codeOf(2) })).code
  expect(await bind(one.token)).toBe(0)
  // Binding the same pair again is accepted; only another account is turned away from a WeChat
  // that is taken.
  expect(await bind(one.token)).toBe(0)
  expect(await bind(other.token)).toBe(10000)
  expect((await login(await codeOf(2))).data.uid).toBe(one.uid)
})

test('nobody makes accounts without end, for the points that each begins with', async () => {
  const { codeOf, login } = setUp()
  const codes = []
  for (let phone = 0; phone < 51; phone += 1) {
    codes.push((await login(await codeOf(0, `phone ${phone}`))).code)
  }
  // Counting starts at 0, so index 49 is the fiftieth new account and index 50 the first one
  // refused. Phone 0 has its account already and still gets in below.
  expect([codes[49], codes[50]]).toEqual([0, 429])
  expect((await login(await codeOf(0, 'phone 0'))).code).toBe(0)
})
