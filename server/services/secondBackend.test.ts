/*
 * Exercises the second back end through real requests to a test server. Each test builds its own
 * server with `setUp`, signs people in by trading their login for an access token, and then
 * compares the codes that come back. Together they cover who may log in, change points, write and
 * read records and set agent keys, and which sizes are refused.
 */
import { rm } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { agentKeyAdmins } from '../../src/settings/settings.ts'
import { unseal } from '../people/seal.ts'
import { testServer } from '../testing.ts'

function setUp() {
  const server = testServer()
  // A refusal inside an operation comes in `result`, while an unknown name or a body that is too
  // large is answered without one. Falling back to the body lets a test read `code` the same way
  // in both cases.
  async function quick(name: string, fields: object, token = '') {
    const answer = await server.app.request(`/quickApi/${name}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'x-access-token': token },
      body: JSON.stringify(fields),
    })
    const body = (await answer.json()) as { code: number; result: { code: number; data: unknown } }
    return body.result ?? body
  }
  async function signIn({ uid, token }: { uid: number; token: string }) {
    const { data } = await quick('quickLoginUser', { uid, token })
    return (data as { token: string }).token
  }
  return { ...server, quick, signIn }
}

test('only the login of that very user opens the second back end', async () => {
  const { call, person, quick, signIn } = setUp()
  const [one, other] = [person(), person()]
  expect((await quick('quickLoginUser', { uid: one.uid, token: other.token })).code).toBe(401)
  const access = await signIn(one)
  expect((await quick('quickCozeToken', { uid: one.uid }, access)).code).toBe(0)
  // The first login isn't an access token here: operations ask for a token of the kind 'second'.
  // The next line shows that the access token does work at the other back end.
  expect((await quick('quickCozeToken', { uid: one.uid }, one.token)).code).toBe(401)
  expect((await call('/kestweb/user/detail', { token: access })).code).toBe(2000)
  // Every object inherits `toString`, so a plain lookup by name would find a function to run.
  expect((await quick('toString', {})).code).toBe(404)
  // Nobody keeps others waiting with a login of a million signs.
  const long = { uid: one.uid, token: one.token, more: 'x'.repeat(20_000) }
  // The filler alone has 20,000 signs, so with the other fields the body is over the limit of
  // 20,000 bytes.
  expect((await quick('quickLoginUser', long)).code).toBe(413)
})

test('people spend their own points; only an administrator gives any', async () => {
  const { call, person, quick, signIn } = setUp()
  const [one, other, admin] = [person(), person(), person('站长', true)]
  const adjust = async (who: typeof one, uid: number, score: number) =>
    (await quick('hostedAdjustUserScore', { uid, score, remark: '表_1' }, await signIn(who))).code

  expect(await adjust(one, one.uid, 10)).toBe(403)
  expect(await adjust(admin, one.uid, 10)).toBe(0)
  expect(await adjust(other, one.uid, -1)).toBe(403)
  expect(await adjust(one, one.uid, -3)).toBe(0)
  // 10 given and 3 spent leave 7, so taking 8 must fail; the amount read at the end shows that the
  // failed call took nothing.
  expect(await adjust(one, one.uid, -8)).not.toBe(0)
  expect(await adjust(one, one.uid, -0.5)).toBe(400)
  const { data } = await call('/kestweb/user/amount', { token: one.token })
  expect(data).toMatchObject({ score: 7 })
})

test('records belong to who wrote them', async () => {
  const { person, quick, signIn } = setUp()
  const [one, other] = [await signIn(person()), await signIn(person())]
  const place = { type: 'notes', ref_id: 2000001, domain: 'kestweb' }
  const tag = { ...place, type: 'groupTagPaymentRecords', content: {} }
  expect((await quick('quickSetJson', tag, one)).code).toBe(403)
  // Nothing found is a 404, not an empty list.
  expect((await quick('quickGetJsonList', place, one)).code).toBe(404)
  const made = await quick('quickSetJson', { ...place, content: { tagLabelId: 3 } }, one)
  const { id } = made.data as { id: number }
  // Knowing the id of a record isn't enough to change it.
  expect((await quick('quickSetJson', { id, content: { tagLabelId: 4 } }, other)).code).toBe(403)
  await quick('quickSetJson', { id, content: { tagLabelId: '' } }, one)
  expect((await quick('quickGetJsonList', place, one)).data).toEqual([
    { id, content: { tagLabelId: '' } },
  ])
  // Same type, reference and domain as above: what differs is the user, whose rows alone are
  // listed.
  expect((await quick('quickGetJsonList', place, other)).code).toBe(404)
})

test('only some administrators set keys of the agent platform, and their secret lies sealed', async () => {
  const { db, dataDir, person, quick, signIn } = setUp()
  const one = await signIn(person())
  const helper = await signIn(person('助手', true))
  const first = person('站长', true)
  // The setting must name this very account, or the refusals and successes below would prove
  // nothing about the list.
  expect(agentKeyAdmins).toEqual([`${first.uid}`])
  const admin = await signIn(first)
  const key = { id: 0, phone: '1', realname: '甲', appId: 'a', keyid: 'k', privateKey: '很机密' }
  expect((await quick('quickSetCozeConfig', key, one)).code).toBe(403)
  // The helper is an administrator too, but isn't on the list.
  expect((await quick('quickSetCozeConfig', key, helper)).code).toBe(403)
  const { id } = (await quick('quickSetCozeConfig', key, admin)).data as { id: number }
  const sealed = db
    .prepare('SELECT privateKey FROM agentKey WHERE id = ?')
    .pluck()
    .get(id) as string
  expect(sealed).not.toContain('很机密')
  expect(unseal(dataDir, sealed)).toBe('很机密')
  // An id that doesn't exist is refused; it doesn't create a row under that number.
  expect((await quick('quickSetCozeConfig', { ...key, id: id + 1 }, admin)).code).toBe(404)
  const bot = { id: 0, bot_id: '12', key_id: String(id), bot_name: '陪聊' }
  // Bots need an administrator but not one of the list, unlike the keys above.
  expect((await quick('quickSetCozeConfigBotItem', bot, helper)).code).toBe(0)
  expect((await quick('quickSetCozeConfigBotItem', { ...bot, bot_id: 'x' }, admin)).code).toBe(400)
  await rm(dataDir, { recursive: true, force: true })
})

test('records without end are refused before they fill the memory', async () => {
  const { db, person, quick, signIn } = setUp()
  const one = person()
  // Writes to the table directly, as the rows together should be large without passing the limits
  // on requests.
  const add = db.prepare(
    "INSERT INTO quickJson (uid, type, refId, domain, content) VALUES (?, 'a', '', '', ?)",
  )
  const content = JSON.stringify('x'.repeat(1_000_000))
  // 60 rows of a million signs make about 60 MB. The request that lists them is tiny, so its 413
  // is about the rows.
  for (let count = 0; count < 60; count += 1) add.run(one.uid, content)
  expect((await quick('quickGetJsonList', { type: 'a' }, await signIn(one))).code).toBe(413)
})
