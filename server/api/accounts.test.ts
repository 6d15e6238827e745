/*
 * Drives registration, login, codes, password reset and account deletion through the routes of a
 * test server, and looks into its database where the answers alone don't tell enough. The helpers
 * from setUp build on each other: askCode solves a picture, smsCode uses it to obtain a code, and
 * register and login work with the account that the code opens. Tests that move the clock replace
 * Date alone, so promises and real timers run on while minutes or hours are skipped. The counts
 * they expect are the limits in force, so changing a limit means changing them too.
 */
import { expect, test, vi } from 'vitest'
import { homeGroup } from '../../src/settings/deployment.ts'
import { isMember, issueToken, userOfToken } from '../people/access.ts'
import { testServer } from '../testing.ts'

const mobile = '13912345678'

function setUp() {
  const server = testServer()
  const { db, app, call } = server
  // Gives the first column of the first row. The cast hides that a query without rows gives
  // undefined.
  const read = (sql: string) => db.prepare(sql).pluck().get() as string

  // Fetching the picture stores its text under the key, which is why the test can read the
  // solution from the database. The key is the number itself unless a test wants one picture to
  // serve two numbers.
  async function askCode(to: string, key = to) {
    await app.request(`/kestweb/verification/pic/get?key=${key}`)
    const picCode = read(`SELECT text FROM pictureCode WHERE key = '${key}'`)
    return call('/kestweb/verification/sms/get', { mobile: to, key, picCode })
  }
  // The newest message in the outbox holds the code as four digits. The check before it makes a
  // refused request fail here, rather than let an older code be read.
  async function smsCode(to = mobile) {
    expect((await askCode(to)).msg).toBe('success')
    return /\d{4}/.exec(read('SELECT text FROM outbox ORDER BY id DESC LIMIT 1'))![0]
  }
  const register = (fields: Record<string, string>) =>
    call('/kestweb/user/m/register', { mobile, nick: '小明', pwd: 'secret', ...fields })
  // The third argument is the address the request seems to come from. Tests leave it out for the
  // owner's own device and name another for a stranger or a second phone.
  const login = (pwd: string, address = '', name = mobile) =>
    call<{ token: string; uid: number }>('/kestweb/user/m/login', { mobile: name, pwd }, address)
  return { ...server, askCode, smsCode, register, login }
}

/**
 * Never gives the code itself: for 0000 it gives 1111, for everything else 0000. A fixed wrong
 * code would now and then be the right one.
 */
const wrong = (code: string) => (code === '0000' ? '1111' : '0000')

test('a newcomer registers with a code, signs in and out', async () => {
  const { call, smsCode, register, login } = setUp()
  const code = await smsCode()
  const postJsonString = '{"myzanstr":",,","myzannum":0}'
  expect((await register({ code, postJsonString })).code).toBe(0)
  const { token, uid } = (await login('secret')).data
  expect(String(uid)).toHaveLength(7)
  const detail = await call('/kestweb/user/detail', { token })
  expect(detail.data).toMatchObject({ base: { id: uid, nick: '小明', mobile } })
  // This finds the text only if the record comes back as an object with its keys in order.
  // Returned as a string inside the answer, its quotes would be escaped and the search would fail.
  expect(JSON.stringify(detail.data)).toContain(postJsonString)
  expect((await call('/kestweb/user/amount', { token })).data).toMatchObject({ score: 50 })

  await call('/kestweb/user/loginout', { token })
  // 2000 is the answer to a token that no longer counts, here and in the tests below.
  expect((await call('/kestweb/user/check-token', { token })).code).toBe(2000)
})

test('a code is good once and ends after five wrong tries', async () => {
  const { smsCode, register } = setUp()
  let code = await smsCode()
  for (let tries = 0; tries < 5; tries++) {
    expect((await register({ code: wrong(code) })).msg).toBe('验证码错误')
  }
  // The right code comes sixth, after five wrong ones, and is refused with another message than
  // they were.
  expect((await register({ code })).msg).toBe('验证码已失效，请重新获取')
  code = await smsCode()
  // The broken record is refused before the code is looked at, so the same code still registers on
  // the next line. After that it is used up.
  expect((await register({ code, postJsonString: '[1' })).code).toBe(400)
  expect((await register({ code })).code).toBe(0)
  expect((await register({ code })).msg).toBe('验证码已失效，请重新获取')
  // This code is fresh and right, so the refusal comes from the number, which has an account by
  // now.
  expect((await register({ code: await smsCode() })).code).toBe(10000)
})

test('wrong passwords make the next try wait', async () => {
  // Faking the timers as well could leave the server's asynchronous work waiting for a clock that
  // nobody moves.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { smsCode, register, login } = setUp()
  await register({ code: await smsCode() })
  // All six are sent at once. The guess is counted before the password is compared, so the sixth
  // is turned away even though the first five may still be under way.
  const tries = await Promise.all(['1', '2', '3', '4', '5', '6'].map((pwd) => login(pwd)))
  expect(tries.map(({ code }) => code)).toEqual([10000, 10000, 10000, 10000, 10000, 429])
  // While the wait lasts even the right password is refused; otherwise the answer would tell a
  // guesser that it was right.
  expect((await login('secret')).code).toBe(429)
  // The owner's phone elsewhere doesn't notice.
  expect((await login('secret', '203.0.113.9')).code).toBe(0)
  vi.setSystemTime(Date.now() + 6000)
  expect((await login('secret')).code).toBe(0)
  vi.useRealTimers()
})

test('once the clock is set back, nobody waits until it is as late again', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { askCode, smsCode, register, login } = setUp()
  await register({ code: await smsCode() })
  for (let tries = 0; tries < 6; tries++) await login('wrong')
  await smsCode()
  // The guesses and the code above are now recorded eight hours in the future. Taken literally,
  // those times would keep the owner out until the clock had caught up.
  vi.setSystemTime(Date.now() - 8 * 3_600_000)
  expect((await login('secret')).code).toBe(0)
  expect((await askCode(mobile)).msg).toBe('success')
  // From then on the limits hold as before.
  for (let tries = 0; tries < 5; tries++) await login('wrong')
  // Five new wrong guesses make the login wait again, and the code asked for just above makes the
  // next request for one come too early.
  expect([(await login('secret')).code, (await askCode(mobile)).code]).toEqual([429, 429])
  vi.useRealTimers()
})

test('one password is not tried on any number of accounts', async () => {
  const { login } = setUp()
  // Adding ten keeps the ending at two digits, so the numbers run from 13900000010 to 13900000049
  // and all have the eleven digits that the server asks for.
  const names = Array.from({ length: 40 }, (_, at) => `139000000${at + 10}`)
  const tries = await Promise.all(names.map((name) => login('123456', '203.0.113.9', name)))
  // No name is tried twice, so it is the address that runs out after 30 guesses; the other ten get
  // a different code.
  expect(tries.filter(({ code }) => code === 10000)).toHaveLength(30)
}, 20_000)

test('whoever guesses at a code waits; who asked for it still gets in', async () => {
  const { call, smsCode } = setUp()
  const code = await smsCode()
  const enter = (typed: string, address = '') => {
    // Nobody has registered this number, so without autoReg the right code would end in a refusal
    // for the missing account.
    const fields = { mobile, code: typed, autoReg: true }
    return call('/kestweb/user/m/loginMobile', fields, address)
  }
  for (let tries = 0; tries < 5; tries++) await enter(wrong(code), '203.0.113.9')
  // The same right code is sent twice. The address that guessed five times is refused, and the one
  // that asked for the code gets in.
  expect((await enter(code, '203.0.113.9')).code).not.toBe(0)
  expect((await enter(code)).code).toBe(0)
})

test('a solved picture sends codes to one number, and an address a limited number of mails', async () => {
  const { call, askCode } = setUp()
  expect((await askCode(mobile, 'one')).code).toBe(0)
  // The picture is fetched once more under the same key and answered with its stored text, yet a
  // second number is refused, because the key already served the first.
  expect((await askCode('13911111111', 'one')).code).toBe(400)
  const mail = (at: number, from: string) =>
    call('/kestweb/verification/mail/get', { mail: `${at}@example.com` }, from)
  // Sixty different mailboxes are asked for from one address, so the 50 that pass are the limit of
  // the address. Another address can still ask afterwards.
  const sent = await Promise.all(Array.from({ length: 60 }, (_, at) => mail(at, '203.0.113.9')))
  expect(sent.filter(({ code }) => code === 0)).toHaveLength(50)
  expect((await mail(99, '198.51.100.77')).code).toBe(0)
})

test('one mailbox gets no codes without end, from however many addresses', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { call } = setUp()
  const codes = []
  // Every request has an address of its own and comes a minute after the last, so what stops ten
  // of the thirty is counted for the mailbox.
  for (let from = 1; from <= 30; from++) {
    const asked = await call(
      '/kestweb/verification/mail/get',
      { mail: 'a@example.com' },
      `203.0.113.${from}`,
    )
    codes.push(asked.code)
    vi.setSystemTime(Date.now() + 60_000)
  }
  expect(codes.filter((code) => code === 0)).toHaveLength(20)
  vi.useRealTimers()
})

test('a login that is under way when the password is reset comes to nothing', async () => {
  const { call, smsCode, register, login } = setUp()
  await register({ code: await smsCode() })
  // The code has to be there before the race starts, so that the reset and the four logins set out
  // together.
  const form = { mobile, pwd: 'another-one', code: await smsCode() }
  // Both hash at the same time: whichever is first, no login by the old password remains.
  const logins = Array.from({ length: 4 }, () => login('secret'))
  const [reset, ...entered] = await Promise.all([
    call('/kestweb/user/m/reset-pwd', form),
    ...logins,
  ])
  expect(reset.code).toBe(0)
  for (const { data } of entered) {
    // A login that was refused brings no token, and the word used instead is none either. So 2000
    // is right for both outcomes: the login failed, or its token was deleted by the reset.
    const token = data?.token ?? 'none'
    expect((await call('/kestweb/user/check-token', { token })).code).toBe(2000)
  }
}, 20_000)

test('signing out ends what that login made, and no other phone', async () => {
  const { db, call, person } = setUp()
  const { uid, token } = person('站长', true)
  const other = issueToken(db, uid)
  // Builds a chain on one login: an admin token and a second token made from it, and an agent
  // token made from the second. It returns a function, so the three can be looked up after the
  // sign-out and not when they are made.
  const made = async (from: string) => {
    const admin = (await call<{ token: string }>('/login/token', { token: from })).data.token
    const second = issueToken(db, uid, { kind: 'second', from })
    const agent = issueToken(db, uid, { kind: 'agent', from: second })
    return () => [
      userOfToken(db, admin, 'admin'),
      userOfToken(db, second, 'second'),
      userOfToken(db, agent, 'agent'),
    ]
  }
  const [ended, living] = [await made(token), await made(other)]
  await call('/kestweb/user/loginout', { token })
  // The agent token goes too, although it hangs on the login only through the second one.
  expect(ended()).toEqual([null, null, null])
  expect(living()).not.toContain(null)
})

test("nobody uses up an address's codes and pictures by naming it", async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { app, call } = setUp()
  const [home, away] = ['203.0.113.9', '198.51.100.77']
  const mail = async (to: string, from: string) =>
    (await call('/kestweb/verification/mail/get', { mail: to }, from)).code
  for (let at = 0; at < 18; at++) {
    // The first ten rounds are a minute apart. Then the pause doubles from 5 seconds, at round 10,
    // to 640 seconds, at round 17, so that requests go on however long the waits between them
    // grow.
    vi.setSystemTime(Date.now() + (at < 10 ? 60_000 : 5000 * 2 ** (at - 10)))
    // The name before the @ may hold dots and a colon, so this passes as a mail address although
    // it begins with somebody's network address.
    if (at < 3) expect(await mail(`${home}:a@example.com`, away)).toBe(0)
    await call('/kestweb/verification/sms/get', { mobile, key: home, picCode: 'x' }, away)
  }
  // The picture is asked for directly through the app, so the header has to say which address it
  // comes from.
  const headers = { 'X-Forwarded-For': home }
  const picture = await app.request('/kestweb/verification/pic/get?key=own', { headers })
  expect([await mail('a@example.com', home), await picture.text()]).toEqual([
    0,
    expect.stringContaining('<svg'),
  ])
  vi.useRealTimers()
})

test('nobody tries codes on one account after the other for hours', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { call } = setUp()
  const enter = async (at: number, from: string) => {
    const fields = { mobile: `139000000${at + 10}`, code: '1234' }
    return (await call('/kestweb/user/m/loginMobile', fields, from)).code
  }
  const tries = []
  for (let at = 0; at < 80; at++) {
    tries.push(await enter(at, '203.0.113.9'))
    // Eighty tries 20 seconds apart take under half an hour. Each goes to another number, so the
    // 50 that are judged at all are the allowance of the address.
    vi.setSystemTime(Date.now() + 20_000)
  }
  expect(tries.filter((code) => code === 400)).toHaveLength(50)
  // From a neighbouring address the same number is judged again, which shows that the account
  // wasn't what ran out.
  expect(await enter(0, '203.0.113.10')).toBe(400)
  vi.useRealTimers()
})

test('nobody finds the code of one account from many addresses', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { db, call } = setUp()
  const email = 'friend@example.com'
  const answers: string[] = []
  for (let at = 0; at < 20; at++) {
    const [asker, other] = [`203.0.113.${at}`, `198.51.100.${at}`]
    await call('/kestweb/verification/mail/get', { mail: email }, asker)
    // A fixed code makes sure that the 0000 sent below is wrong in every round.
    db.prepare("UPDATE sentCode SET code = '1234'").run()
    for (let tries = 0; tries < 10; tries++) {
      const fields = { email, pwd: 'secret', code: '0000' }
      // Odd tries come from the address that asked for the code and even ones from a stranger, so
      // neither role gets round the limit.
      const from = tries % 2 ? asker : other
      answers.push((await call('/kestweb/user/email/reset-pwd', fields, from)).msg)
    }
    vi.setSystemTime(Date.now() + 60_000)
  }
  // Twenty rounds of ten make 200 guesses, with a new code and two new addresses in each round.
  // Only 50 are compared with the code, so new codes don't start the count again.
  expect(answers.filter((msg) => msg === '验证码错误')).toHaveLength(50)
  vi.useRealTimers()
})

test('where somebody has signed in before, others can lock out nobody', async () => {
  const { db, call, smsCode, register, login } = setUp()
  await register({ code: await smsCode() })
  // This login makes the address a known one for the account, on which the rest of the test
  // depends.
  await login('secret')
  const guess = (to: string) => call('/kestweb/user/m/login', { mobile: to, pwd: 'x' })
  for (let count = 0; count < 31; count++) await guess(`139000000${10 + count}`)
  // The 31 guesses used the endings 10 to 40, so this number is new and the refusal is due to the
  // address. The owner, at the same address, still gets in on the next line.
  expect((await guess('13900000099')).code).toBe(429)
  expect((await login('secret')).code).toBe(0)
  // Wrong codes from elsewhere leave the owner theirs.
  const code = await smsCode()
  const enter = (typed: string, address: string) =>
    call('/kestweb/user/m/loginMobile', { mobile, code: typed }, address)
  // The code now counts as asked for from elsewhere, so the owner can't be let in for having
  // asked; the earlier login has to speak for them.
  db.prepare("UPDATE sentCode SET asker = '203.0.113.9'").run()
  for (let count = 0; count < 6; count++) await enter('x', '198.51.100.77')
  expect([(await enter(code, '198.51.100.77')).code, (await enter(code, '')).code]).toEqual([
    400, 0,
  ])
})

test('a new password ends all tokens; unknown numbers are told so', async () => {
  const { call, smsCode, register, login } = setUp()
  const reset = async (to: string) =>
    call('/kestweb/user/m/reset-pwd', { mobile: to, pwd: 'new-one', code: await smsCode(to) })
  await register({ code: await smsCode() })
  const { token } = (await login('secret')).data
  // The code for this number is right, so somebody learns that it has no account only after
  // proving that they hold it.
  expect((await reset('13911111111')).code).toBe(10000)
  expect((await reset(mobile)).code).toBe(0)
  expect((await call('/kestweb/user/check-token', { token })).code).toBe(2000)
  expect((await login('secret')).code).toBe(10000)
  expect((await login('new-one')).code).toBe(0)
})

test('a number is bound to one account; its own may be bound again', async () => {
  const { call, person, smsCode } = setUp()
  const [one, other] = [person(), person()]
  const bind = async (token: string) =>
    call('/kestweb/user/m/bind-mobile', { token, mobile, code: await smsCode() })
  expect((await bind(one.token)).code).toBe(0)
  // Binding one's own number again succeeds, while the other person is refused in spite of a valid
  // code.
  expect((await bind(one.token)).code).toBe(0)
  expect((await bind(other.token)).msg).toBe('该手机号已绑定其他帐号')
})

test('a deleted account is gone; its company passes to another member', async () => {
  const { db, call, person, organisation } = setUp()
  const [one, other] = [person(), person()]
  const shared = organisation(one.uid, other.uid)
  const own = organisation(one.uid)
  // A message between the two gives the deletion something to deal with that belongs to both.
  await call('/kestweb/userIm/sendmessage', { token: one.token, uid: other.uid, content: '你好' })
  expect((await call('/kestweb/user/delete', { token: one.token })).code).toBe(0)
  expect((await call('/kestweb/user/check-token', { token: one.token })).code).toBe(2000)
  expect((await call('/kestweb/user/anonymous/info', { id: one.uid })).code).toBe(700)
  const owners = db.prepare('SELECT id, adminUid FROM organisation').all()
  // The company with a second member lives on under that member, and the one without others is
  // gone.
  expect(owners).toEqual([{ id: shared, adminUid: other.uid }])
  expect(own).not.toBe(shared)
  expect(db.prepare('SELECT isAdmin FROM member WHERE organizeId = ?').pluck().all(shared)).toEqual(
    [1],
  )
})

test('the public home group outlives its administrator, who passes it to nobody', async () => {
  const { db, call, person, organisation } = setUp()
  const [boss, member] = [person(), person()]
  const id = organisation(boss.uid, member.uid)
  // Between the next two updates the members point to a group that doesn't exist, which foreign
  // keys would refuse.
  db.pragma('foreign_keys = OFF')
  db.prepare('UPDATE organisation SET id = ? WHERE id = ?').run(homeGroup.id, id)
  db.prepare('UPDATE member SET organizeId = ?').run(homeGroup.id)
  db.pragma('foreign_keys = ON')
  const dissolve = { token: boss.token, organizeId: homeGroup.id }
  expect((await call('/kestweb/organizeInfo/deleteOrganize', dissolve)).code).toBe(10000)
  await call('/kestweb/user/delete', { token: boss.token })
  expect(isMember(db, member.uid, homeGroup.id)).toBe(true)
  // The remaining member stays an ordinary one; in a usual company they would have become its
  // administrator.
  expect(db.prepare('SELECT isAdmin FROM member').pluck().all()).toEqual([0])
  await call('/kestweb/user/delete', { token: member.token })
  // Even with its last member gone the group remains, without an administrator.
  expect(db.prepare('SELECT id, adminUid FROM organisation').all()).toEqual([
    { id: homeGroup.id, adminUid: null },
  ])
})

test('nonsense is answered with a code and a message', async () => {
  const { app, call } = setUp()
  const calls: [string, Record<string, string>][] = [
    ['/kestweb/user/m/login', {}],
    ['/kestweb/user/m/login', { mobile: '1 OR 1=1', pwd: "'" }],
    ['/kestweb/user/detail', { token: '\u0000\uFFFF' }],
    ['/kestweb/user/m/register', { mobile, pwd: '1' }],
    ['/kestweb/user/m/register', { mobile, pwd: 'secret', postJsonString: '"text"' }],
    ['/kestweb/user/anonymous/info', { id: '9e99' }],
    ['/kestweb/verification/mail/get', { mail: 'a@b' }],
  ]
  for (const [path, fields] of calls) {
    const answer = await call(path, fields)
    // The path is compared along with the code so that a failure names the request it came from.
    expect([path, answer.code]).not.toEqual([path, 0])
    expect([path, answer.code]).not.toEqual([path, 500])
    expect(answer.msg).toMatch(/[\u4e00-\u9fff]/)
  }
  // Neither the address nor the body can be decoded as percent-encoding, and still the HTTP status
  // is that of an ordinary answer.
  const odd = await app.request('/kestweb/user/m/login?mobile=%ff%', {
    method: 'POST',
    body: '%%%',
  })
  expect(odd.status).toBe(200)
})
