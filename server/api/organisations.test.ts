/*
 * Checks the organisation and notice operations by calling them as different people and comparing
 * the codes and data that come back. Every test calls setUp for a server, registers people and
 * passes their tokens along. Many steps build on the ones before, such as a removal, a clock moved
 * on or a key already made, so their order within a test matters.
 */
import { expect, test, vi } from 'vitest'
import { testServer } from '../testing.ts'

/**
 * Describes two answers at once: rows of myOrganizeInfo carry id, rows of members carry uid and
 * userInfo. A test may read only what its own call returns.
 */
interface List {
  result: { id: number; uid: number; isAdmin: boolean; userInfo: { mobile: string } }[]
}

/**
 * run is for paths under organizeInfo; other paths go through call, which needs the path in full.
 */
function setUp() {
  const server = testServer()
  const run = <Data>(name: string, fields: Record<string, string | number | boolean>) =>
    server.call<Data>(`/kestweb/organizeInfo/${name}`, fields)
  return { ...server, run }
}

test('two devices that start at once share one personal organisation', async () => {
  const { person, run } = setUp()
  const { uid, token } = person()
  expect((await run('myOrganizeInfo', { token, type: 0 })).code).toBe(700)
  // The name must be the user's own id. Only then does create hand back the organisation that
  // exists; any other name would found a second one.
  const make = () => run<{ id: number }>('create', { token, name: uid, priceId: 361 })
  const [one, two] = await Promise.all([make(), make()])
  expect(one.data.id).toBe(two.data.id)
  expect((await run<List>('myOrganizeInfo', { token, type: 0 })).data.result).toHaveLength(1)
  // Type 1 leaves out what the user created, so the founder finds nothing here.
  expect((await run('myOrganizeInfo', { token, type: 1 })).code).toBe(700)
})

test("nobody's organisation passes for somebody else's personal one", async () => {
  const { person, run } = setUp()
  const [{ token }, other] = [person(), person()]
  const { id } = (await run<{ id: number }>('create', { token, name: '读书会' })).data
  // The next person to register must not find one either: members of it would read what they file there.
  for (const uid of [other.uid, other.uid + 1])
    for (const name of ['create', 'createV2', 'modify'])
      expect((await run(name, { token, organizeId: id, name: uid })).code).toBe(41000)
})

test('an invitation joins once, ends in time and comes from administrators only', async () => {
  // Only Date is faked, so the server's timers and promises still run. The clock stands still
  // until setSystemTime moves it.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { person, run } = setUp()
  const [boss, guest, late] = [person(), person(), person()]
  const company = { token: boss.token, name: '山水公司', remark: 'organize' }
  const founded = await run<{ id: number }>('createV2', company)
  // The name belongs to the boss, so the guest is refused. The boss, asking again within ten
  // minutes, gets the first id back.
  expect((await run('createV2', { token: guest.token, name: '山水公司' })).code).toBe(41000)
  expect((await run('createV2', company)).data).toEqual(founded.data) // its answer was lost
  const organizeId = founded.data.id
  const key = (token: string, minutes: number, renew: boolean) =>
    run<string>('joinKey', { token, organizeId, minutes, renew })

  // A stranger fails at reading the organisation, with 50000. The 20000 further down is for
  // members who may not invite.
  expect((await key(guest.token, 480, false)).code).toBe(50000)
  // These minutes are a hundred years of 365 days, the most that joinKey grants. Any key for more
  // than a week counts as lasting and makes no members.
  const lasting = (await key(boss.token, 52_560_000, true)).data
  const short = (await key(boss.token, 10, false)).data
  expect(short).not.toBe(lasting)
  expect(short).toMatch(/^[a-z0-9]+$/)
  expect((await run('join', { token: guest.token, joinKey: short })).code).toBe(0)
  // A member's second join adds nothing and still succeeds.
  expect((await run('join', { token: guest.token, joinKey: short })).code).toBe(0)

  // A plain member may fetch a lasting key that exists, but not have a new one made. A short key
  // is refused even while one is valid, because the right to invite is checked before the search.
  expect((await key(guest.token, 52_560_000, false)).data).toBe(lasting)
  expect((await key(guest.token, 52_560_000, true)).code).toBe(20000)
  expect((await key(guest.token, 10, false)).code).toBe(20000)
  // Eleven minutes outlast the key's ten.
  vi.setSystemTime(Date.now() + 11 * 60_000)
  expect((await run('join', { token: late.token, joinKey: short })).code).toBe(30000)
  expect((await run('join', { token: late.token, joinKey: 'no such key' })).code).toBe(700)
  vi.useRealTimers()
})

test('who was removed returns with an invitation made later; lasting keys make no members', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { call, person, organisation, run } = setUp()
  const [boss, member, other] = [person(), person(), person()]
  const organizeId = organisation(boss.uid, member.uid)
  // Without renew, a key for the same minutes is given again while nine tenths of its time remain.
  // A new one appears below only because a removal has ended the one before.
  const key = async (minutes: number) =>
    (await run<string>('joinKey', { token: boss.token, organizeId, minutes, renew: false })).data
  const join = async ({ token }: { token: string }, joinKey: string) =>
    (await run('join', { token, joinKey })).code

  const invitation = await key(480)
  expect((await run('kick', { token: boss.token, organizeId, uid: member.uid })).code).toBe(0)
  // A key counts as newer than a removal only if it was made strictly later. With the clock
  // standing still, the key made for the return below would bear the removal's own time and be
  // refused.
  vi.setSystemTime(Date.now() + 1000)
  // The removal is checked before the expiry, hence 10000 although the kick has ended this key
  // too.
  expect(await join(member, invitation)).toBe(10000)
  expect(await join(other, await key(52_560_000))).toBe(0)
  expect((await run('members', { token: other.token, organizeId })).code).toBe(50000)
  // Who only opens a link that carries an invitation is asked nothing, and joins nothing.
  const opened = { token: other.token, joinKey: invitation, asGuest: true }
  // The ended key is still on record, so opening it as a guest is no error, but the empty data
  // shows that no organisation was joined.
  expect(await run('join', opened)).toMatchObject({ code: 0, data: {} })
  expect((await run('members', { token: other.token, organizeId })).code).toBe(50000)
  // Nor does the removed one come back under another account.
  expect(await join(other, invitation)).toBe(30000)
  // Both get the same key: the second request finds the one just made, a second after the removal.
  expect([await join(other, await key(480)), await join(member, await key(480))]).toEqual([0, 0])
  expect((await run('members', { token: other.token, organizeId })).code).toBe(0)

  // Also when their first account is gone.
  const seen = await key(480)
  await run('kick', { token: boss.token, organizeId, uid: other.uid })
  expect((await call('/7/user/delete', { token: other.token })).code).toBe(0)
  vi.setSystemTime(Date.now() + 1000)
  // A new account has no removal on record, so only the ended key can stop it.
  expect(await join(person(), seen)).toBe(30000)
  vi.useRealTimers()
})

test('an invitation ends once somebody who could invite no longer may', async () => {
  const { call, person, organisation, run } = setUp()
  const [boss, first, second, other] = [person(), person(), person(), person()]
  const organizeId = organisation(boss.uid, first.uid, second.uid)
  const appoint = (uid: number, isAdmin: boolean) =>
    run('grantAdmin', { token: boss.token, organizeId, uid, isAdmin })
  for (const { uid } of [first, second]) await appoint(uid, true)
  const invite = async () =>
    (await run<string>('joinKey', { token: first.token, organizeId, minutes: 480 })).data
  // Each join here is refused, so the same person stays an outsider and can try again.
  const join = async (joinKey: string) => (await run('join', { token: other.token, joinKey })).code

  const known = await invite()
  // The key was made by the first administrator, yet the second one's leaving ends it, since every
  // administrator could have seen it.
  await run('kickSelf', { token: second.token, organizeId })
  expect(await join(known)).toBe(30000)
  const newer = await invite()
  // Losing the right ends the keys just as leaving does, though the person remains a member.
  await appoint(first.uid, false)
  expect(await join(newer)).toBe(30000)

  await appoint(first.uid, true)
  const last = await invite()
  await call('/7/user/delete', { token: first.token })
  expect(await join(last)).toBe(30000)
})

test('colleagues see numbers in companies only', async () => {
  const { db, person, organisation, run } = setUp()
  const [boss, helper] = [person(), person()]
  const organizeId = organisation(boss.uid, helper.uid)
  // Gives everybody a number, so an empty one in the answer can only mean that it was held back.
  db.prepare('UPDATE user SET mobile = id').run()
  const mobiles = async () => {
    const { data } = await run<List>('members', { token: helper.token, organizeId })
    return data.result.map(({ userInfo }) => userInfo.mobile !== '')
  }
  expect(await mobiles()).toEqual([false, false])
  // Nor does a circle become one for those who have joined it.
  const company = { token: boss.token, organizeId, remark: 'organize' }
  expect((await run('modify', company)).code).toBe(50000)
  expect(await mobiles()).toEqual([false, false])
  // Set in the database because modify refuses this change. Once the remark is there, sending it
  // again along with a new name is allowed.
  db.prepare('UPDATE organisation SET remark = ?').run(company.remark)
  expect((await run('modify', { ...company, name: '山水公司' })).code).toBe(0)
  expect(await mobiles()).toEqual([true, true])
})

test('notices are written by administrators and read by members', async () => {
  const { person, organisation, call } = setUp()
  const [boss, member, stranger] = [person(), person(), person()]
  const organizeId = organisation(boss.uid, member.uid)
  const run = (name: string, who: { token: string }, fields: Record<string, string | number>) =>
    call<{ id: number }>(`/kestweb/organizeNotice/${name}`, { token: who.token, ...fields })
  const notice = { organizeId, title: '1', content: '{"a":1}' }
  // A member without the right gets 10000, while the stranger below, who may not even read, gets
  // 50000.
  expect((await run('save', member, notice)).code).toBe(10000)
  const { id } = (await run('save', boss, notice)).data
  // With an id, save changes only the fields that were sent, so the title must survive.
  await run('save', boss, { id, content: '{"a":2}' })
  expect((await run('detail', member, { id })).data).toMatchObject({
    title: '1',
    content: '{"a":2}',
  })
  expect((await run('detail', stranger, { id })).code).toBe(50000)
  expect((await run('del', boss, { id })).code).toBe(0)
  // The member may still read the list; 700 says that it is empty.
  expect((await run('list', member, { organizeId })).code).toBe(700)
})
