/*
 * Takes a questionnaire from publishing to deletion, on a server that `town` sets up at the start
 * of each test. Publishing and joining go through the utility calls, reading and deleting through
 * the two form routes, so an id that one side hands out has to work on the other. Refusals are
 * told by the code in the message.
 */
import { expect, test } from 'vitest'
import { questionnaires } from '../../src/settings/deployment.ts'
import { testServer } from '../testing.ts'

const open = '3000-01-01 00:00:00'

/** A questionnaire with its owner, and the calls of the utility server about it. */
async function town() {
  const server = testServer()
  const owner = server.person('主人')
  const { data } = await server.call<{ id: number }>('/kestweb/yuyue/publish', {
    token: owner.token,
    categoryId: questionnaires,
    title: '问卷',
    content: '{"questions":[]}',
    dateEndStr: open,
    isMemberLimit: false,
    limitUserTotal: 1,
  })
  const join = (answers: object, token = '') =>
    server.call('/kestweb/yuyue/join', {
      token,
      yuyueId: data.id,
      extJsonStr: JSON.stringify(answers),
    })
  async function ask(path: string, id: number, token: string) {
    const body = new URLSearchParams({ id: String(id), subMain: 'kestweb', token })
    const answer = await server.app.request(path, { method: 'POST', body })
    type Sheet = { id: number; dateAdd: string; extJson: Record<string, unknown> }
    const { message } = (await answer.json()) as {
      message: { code: number; data?: { result: Sheet[]; totalRow: number } }
    }
    return message
  }
  return { ...server, owner, id: data.id, join, ask }
}

test('sheets come whole and in the order of their questions, to the owner only', async () => {
  const { owner, person, id, join, ask } = await town()
  // Keys this large are no array indices, so JavaScript keeps them as written, the one ending in 2
  // first. Small whole numbers would be sorted, and a lost order would go unseen. The quotes in
  // the value check that the stored JSON is pasted into the reply still escaped.
  const answers = { '1770000000002': '先"这"个', '1770000000001': ['甲', '乙'] }
  await join({ first: '' })
  await join(answers)
  const { code, data } = await ask('/getYuYueLists', id, owner.token)
  expect(code).toBe(0)
  const [newest] = data!.result
  expect(data!.result).toHaveLength(2)
  // Compared as text because toEqual takes no notice of the order of keys.
  expect(JSON.stringify(newest!.extJson)).toBe(JSON.stringify(answers))
  expect(newest!.dateAdd).toMatch(/^\d{4}-\d\d-\d\d /)

  const other = person()
  for (const token of [other.token, '']) {
    expect(await ask('/getYuYueLists', id, token)).toMatchObject({ code: 10000 })
    expect(await ask('/delYuYueById', newest!.id, token)).toMatchObject({ code: 10000 })
  }
  expect(await ask('/delYuYueById', newest!.id, owner.token)).toMatchObject({ code: 0 })
  expect((await ask('/getYuYueLists', id, owner.token)).data!.result).toHaveLength(1)
})

test('many answer without a login, a signed-in person once, nobody while it is paused', async () => {
  const { call, owner, person, id, join } = await town()
  const friend = person()
  expect([await join({}), await join({}), await join({}, friend.token)]).toMatchObject([
    { code: 0 },
    { code: 0 },
    { code: 0 },
  ])
  expect(await join({}, friend.token)).toMatchObject({ code: 20104 })
  // A change of the end alone leaves title and questions as they were.
  await call('/kestweb/yuyue/publish', {
    token: owner.token,
    id,
    dateEndStr: '2026-02-07 03:00:00',
  })
  expect(await join({})).toMatchObject({ code: 20102, msg: '问卷已暂停收集' })
  // Three joined: two without a login and the friend. The friend's second try and the one after
  // the end don't count.
  expect(await call('/kestweb/yuyue/info', { id })).toMatchObject({
    data: { info: { title: '问卷', content: '{"questions":[]}', numberJoined: 3 } },
  })
})

test('who floods a questionnaire is slowed down, and its owner still reads and deletes', async () => {
  const { db, call, owner, id, ask } = await town()
  const sheet = { yuyueId: id, extJsonStr: '{"1":"x"}' }
  const first = await call<{ id: number }>('/kestweb/yuyue/join', sheet, '10.0.0.3')
  // Written straight to the table, past the limits of joining. As JSON each is 190,002 bytes and
  // costs 100 more in `shownIds`, so 157 of them fill the 30,000,000 and the 200 can't all be
  // shown.
  const add = db.prepare("INSERT INTO entry (yuyueId, extJson, dateAdd) VALUES (?, ?, '')")
  for (let count = 0; count < 200; count += 1) add.run(id, JSON.stringify('x'.repeat(190_000)))
  const codes = []
  for (let count = 0; count < 202; count += 1)
    codes.push((await call('/kestweb/yuyue/join', sheet, '10.0.0.1')).code)
  // Places 0 to 199 are accepted; the 201st answer from this address is the first refused. The
  // total of 402 below is 1 + 200 + 200 + 1.
  expect([codes.indexOf(429), codes.at(-1)]).toEqual([200, 429])
  expect((await call('/kestweb/yuyue/join', sheet, '10.0.0.2')).code).toBe(0)
  const { code, data } = await ask('/getYuYueLists', id, owner.token)
  expect(code).toBe(0)
  expect(data!.result.length).toBeGreaterThan(201)
  expect([data!.totalRow, data!.result.length < 402]).toEqual([402, true])
  // Nor does it push out what came before.
  expect(data!.result.at(-1)!.id).toBe(first.data.id)
  const newest = db.prepare('SELECT max(id) FROM entry').pluck().get()
  expect(data!.result[0]!.id).toBe(newest)
})
