/*
 * Tests the making of works through the HTTP routes and the job runner: which wishes are refused,
 * whose works can be touched, how points are held and given back, and what becomes of an outside
 * maker's answer. The tests start from studio, which sets up a server, two people with equal
 * points and one item for sale. Where a maker is called over the network, the global fetch is
 * stubbed and has to be restored after runJobs, or the stub would stay for later tests.
 */
import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test, vi } from 'vitest'
import { localTime } from '../db.ts'
import { acceptReserved } from '../makers/jobs.ts'
import { remoteMakers } from '../makers/remote.ts'
import { runJobs } from '../makers/run.ts'
import { changePurse } from '../shop/money.ts'
import { testServer } from '../testing.ts'

/**
 * Not a multiple of PRICE, which the film test needs: 12 units cost 48 and leave 2, so a purse
 * spent as far as it goes differs from an empty one.
 */
const POINTS = 50
const PRICE = 4

/** Two people with points, and a way to ask the makers as one of them. */
function studio() {
  const server = testServer()
  const { db, app, call, person } = server
  // All twelve lines hold the same price and end in 7, the id of the goods added below, so it
  // makes no difference which of them is read.
  const prices = Array.from({ length: 12 }, () => `一份，${PRICE}，7`).join('\n')
  db.prepare('INSERT INTO page (key, content) VALUES (37, ?)').run(prices)
  db.prepare("INSERT INTO goods (id, name, score, dateAdd) VALUES (7, '一份', ?, '')").run(PRICE)
  const [one, other] = [person(), person()]
  for (const { uid } of [one, other]) changePurse(db, uid, { kind: 'grant', score: POINTS })

  // Asks as the first person unless told otherwise; { token: '' } asks as nobody.
  async function ask<Result>(path: string, fields: object, { token }: { token: string } = one) {
    const body = JSON.stringify({ token, ...fields })
    const answer = await app.request(path, { method: 'POST', body })
    return (await answer.json()) as { code: number; message: string; result: Result }
  }
  // Always orders as the first person. The points are gone when this returns, without a separate
  // call to pay.
  async function order(number = 1) {
    const goodsJsonStr = JSON.stringify([{ goodsId: 7, number }])
    const form = { token: one.token, goodsJsonStr, autoDeliver: true }
    return (await call<{ id: number }>('/kestweb/order/create', form)).data.id
  }
  const pointsOf = ({ uid }: { uid: number }) =>
    db.prepare('SELECT score FROM purse WHERE uid = ?').pluck().get(uid)
  /** A finished work, as if it had been made. */
  const finished = (kind: string, made: object) =>
    Number(
      db
        .prepare(
          `INSERT INTO job (uid, kind, state, wish, made, dateAdd) VALUES (?, ?, 'done', '{}', ?, ?)`,
        )
        .run(one.uid, kind, JSON.stringify(made), localTime()).lastInsertRowid,
    )
  return { ...server, one, other, ask, order, pointsOf, finished }
}

test.each([
  ['is larger than was paid for', { prompt: '猫', size: '2048x2048' }, '图片尺寸超出所选的分辨率'],
  ['has no words', { prompt: ' ', size: 'auto' }, '请输入描述词'],
  ['holds a banned word', { prompt: '坏词', size: 'auto' }, '内容含有违法违规内容'],
])('a picture that %s is refused, and the points are back', async (_, wish, message) => {
  const { db, one, ask, order, pointsOf } = studio()
  db.prepare("INSERT INTO bannedWord (word) VALUES ('坏词')").run()
  const order_id = await order()
  // 50 - 4 = 46: the order is paid before the wish is read, so the refusal that follows has 4
  // points to return.
  expect(pointsOf(one)).toBe(POINTS - PRICE)
  expect(await ask('/fluxAdd', { order_id, ...wish })).toMatchObject({ message })
  expect(pointsOf(one)).toBe(POINTS)
  // The same order can't be used for something else now.
  const again = await ask('/fluxAdd', { order_id, prompt: '猫', size: 'auto' })
  expect(again.code).not.toBe(0)
})

test('nobody sees, uses or deletes the works, orders and files of others', async () => {
  const { db, ask, order, one, other, finished } = studio()
  const avatar = finished('avatar', { video: '/files/aaaaaaaaaaa.mp4', cover: '' })
  const voice = finished('voice', { sample: '/files/bbbbbbbbbbb.wav' })
  db.prepare(
    "INSERT INTO storedFile (name, uid, kind, type, size, dateAdd) VALUES ('aaaaaaaaaaa.mp4', ?, 'video', '', 1, '')",
  ).run(one.uid)
  const order_id = await order()
  const film = { name: '题', prompt: '话', anchor_id: avatar, user_voice_id: voice, pageKey: 'a' }
  const tries: [path: string, fields: object][] = [
    ['/fluxAdd', { order_id, prompt: '猫', size: 'auto' }],
    ['/delAvatar', { id: avatar }],
    ['/getVideoDetail', { id: avatar }],
    ['/videoGenerate', film],
    ['/voiceWordToTts', { msg: '话', user_voice_id: voice, pageKey: 'b' }],
  ]
  // Somebody else's work gives 700, the code for a work that doesn't exist, so the answer doesn't
  // reveal that the id is in use. Without a login the call ends earlier, with 2000.
  for (const [path, fields] of tries) {
    expect((await ask(path, fields, other)).code, path).toBe(700)
    expect((await ask(path, fields, { token: '' })).code, path).toBe(2000)
  }
  expect((await ask<object[]>('/getMyAtavarList', {}, other)).result).toEqual([])
  expect((await ask<object[]>('/getMyAtavarList', {})).result).toHaveLength(1)
  // Still the two rows that finished put in: no refused call has queued a job.
  expect(db.prepare('SELECT count(*) FROM job').pluck().get()).toBe(2)
})

test('one of several pictures goes alone; the others keep their places, and the last takes the record', async () => {
  const { ask, finished } = studio()
  const id = finished('picture', { pictures: ['a', 'b', 'c'].map((url) => ({ url, thumb: url })) })
  const images = async () =>
    (await ask<{ images: string }[]>('/mjList', { page: 1, pageSize: 10 })).result.map(
      (record) => record.images,
    )
  await ask('/mjDel', { id, index: 1 })
  // The gap keeps c at index 2, so the calls below can go on using the first numbering.
  expect(await images()).toEqual(['a,,c'])
  await ask('/mjDel', { id, index: 0 })
  await ask('/mjDel', { id, index: 2 })
  expect(await images()).toEqual([])
})

test('a song thrown away twice takes no other song along', async () => {
  const { db, ask, finished } = studio()
  const id = finished('song', { clips: [{ title: '一' }, { title: '二' }] })
  await ask('/sunoDel', { id, index: 0 })
  // Index 0 is empty by now. If the list had closed up, this call would remove the second song.
  await ask('/sunoDel', { id, index: 0 })
  const job = db.prepare('SELECT made, isDeleted FROM job').get()
  expect(job).toEqual({ made: '{"clips":[null,{"title":"二"}]}', isDeleted: 0 })
})

test.each(['/videoGenerate', '/sunoJoin'])(
  'nobody fills the queue for nothing: %s',
  async (path) => {
    // Each call brings a new pageKey and none of the other fields, so it fails on its own account
    // until the pace steps in.
    const { ask } = studio()
    const codes = new Set<number>()
    for (let film = 0; film < 25; film += 1) {
      codes.add((await ask(path, { pageKey: `page-${film}` })).code)
    }
    // A Set keeps the order of first appearance: 700 comes first, then 429 once the 20 calls that
    // UNPAID allows at once are used up. 25 calls are enough to get there.
    expect([...codes]).toEqual([700, 429])
  },
)

test('a film is paid before an outside maker has it; what it didn’t need comes back', async () => {
  const server = studio()
  const { db, one } = server
  const order = (page: string, minutes: number) =>
    acceptReserved(db, one.uid, 'film', page, { wish: {} }, minutes)
  order('tap-1', 100)
  // 100 minutes would cost 400 points. The purse of 50 pays for 12 units, 48 points, and 50 % 4 =
  // 2 stay. The next film needs 4 and is turned down.
  expect(server.pointsOf(one)).toBe(POINTS % PRICE)
  expect(() => order('tap-2', 1)).toThrow('可用积分不足')
  const asked = vi.fn(async (_: string, { body }: { body: string }) => {
    const { mostUnits } = JSON.parse(body) as { mostUnits: number }
    // The maker is told the most units it may use, 12 here, and reports 10.
    return Response.json({ made: { seconds: 60 }, units: mostUnits - 2 })
  })
  vi.stubGlobal('fetch', asked)
  await runJobs(server, remoteMakers({ MAKER_FILM_URL: 'http://films.example' }))
  vi.unstubAllGlobals()
  expect(asked).toHaveBeenCalledTimes(1)
  expect(db.prepare('SELECT state, reason FROM job').all()).toEqual([{ state: 'done', reason: '' }])
  // Two unused units come back at 4 points each: 2 + 8 = 10.
  expect(server.pointsOf(one)).toBe((POINTS % PRICE) + 2 * PRICE)
})

test.each<[string, object | (() => Response)]>([
  ['names what only this server reaches', { pictures: [{ url: 'HERE/inside.png' }] }],
  ['has no pictures in its list', { pictures: { length: 3 } }],
  [
    'never ends',
    () => new Response(new ReadableStream({ pull: (c) => c.enqueue(new Uint8Array(1e6)) })),
  ],
])('a maker’s answer that %s makes no work, and costs nothing', async (_, made) => {
  const server = studio()
  // A real server on the loopback address that records each visit. Port 0 lets the system choose a
  // free port, so the address can be read only after listening has begun.
  const asked = vi.fn((_: unknown, answer: ServerResponse) => void answer.end('GIF89a'))
  const inside = createServer(asked).listen(0, '127.0.0.1')
  await once(inside, 'listening')
  const here = `http://127.0.0.1:${(inside.address() as AddressInfo).port}`
  // A function is dropped by JSON.stringify, so for the endless answer this text is just {} and
  // goes unused.
  const text = JSON.stringify({ made }).replace('HERE', here)
  // Every fetch gets this one answer, whatever its address. The endless body yields another
  // million bytes at each pull, so the test finishes only if the reader gives up by itself.
  vi.stubGlobal('fetch', async () => (typeof made === 'function' ? made() : new Response(text)))
  const order_id = await server.order()
  // The job carries the id of a paid order, so its failure has something to give back: 46 points
  // become 50 again.
  const add = `INSERT INTO job (uid, kind, orderId, state, wish, dateAdd) VALUES (?, 'picture', ?, 'waiting', '{}', '')`
  server.db.prepare(add).run(server.one.uid, order_id)
  await runJobs(server, remoteMakers({ MAKER_PICTURE_URL: 'http://192.0.2.1' }))
  vi.unstubAllGlobals()
  inside.close()
  expect(asked).not.toHaveBeenCalled()
  expect(server.db.prepare('SELECT state FROM job').pluck().get()).toBe('failed')
  expect(server.pointsOf(server.one)).toBe(POINTS)
})
