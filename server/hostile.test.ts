/*
 * Sends the server and its text functions input that is huge, endless, deeply nested or senseless,
 * and checks that its cost stays bounded and falls on its sender. Functions that only read text
 * are called directly and measured in processor time; the rest goes through servers that
 * `testServer` or `testTown` set up for the test. Many cases come in pairs, one that must be
 * refused and a close one that must pass, so a limit can be neither dropped nor drawn too tight.
 * In the answers 413 stands for too much, 400 for what makes no sense and 0 for success.
 */
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { privateRuns } from '../src/text/privateText.ts'
import { demoAnswer } from './ai/demo/model.ts'
import { namesIn } from './articles/namesIn.ts'
import { veiled } from './articles/privateCells.ts'
import { readersText } from './articles/readersView.ts'
import { disk, inPieces, shareDisk, shareThread, takePlace } from './bounds/limits.ts'
import { readTrack } from './makers/demo/mp4.ts'
import { fileTypeOf } from './services/fileTypes.ts'
import { testServer, testTown } from './testing.ts'

/**
 * Large enough to tell the two kinds of growth apart: one pass over 60,000 parts is quick, while
 * trying every pair of them takes 3.6 billion steps.
 */
const MANY = 60_000
const text = (part: string, end = '') => part.repeat(MANY) + end
const ask = (content: string) => demoAnswer([{ role: 'user', content }])
const layout = (lines: string) => ask(`写吧。格式要求如下：\n## 1 {主题}\n${lines}`)
/**
 * repeat() drops the fraction: '<!---->' has 7 characters, 4096 / 7 is 585.14, and 585 copies make
 * 4095 characters.
 */
const file = (part: string) =>
  fileTypeOf(new TextEncoder().encode(part.repeat(4096 / part.length)), 'a.txt')

/**
 * The eight bytes are repeated until the buffer is full, so the 4,000,000 boxes asked for below
 * take 32 MB.
 */
const boxes = (count: number) => Buffer.alloc(count * 8, Buffer.from([0, 0, 0, 8, 1, 1, 1, 1]))

// Each took many seconds or forever, since its pattern tried every way to fail.
test.each<[string, () => unknown]>([
  ['a film of empty boxes', () => readTrack(boxes(4_000_000), 'vide')],
  ['comments of a drawing', () => file('<!---->')],
  ['tags of private text', () => privateRuns(text('<s '))],
  ['tags of private text in a cell', () => veiled(`{"data":"${text('<s ')}"}`, 1, 2)],
  ['quotes without an end', () => readersText(`["${text('\\"')}`, 1, ['a'])],
  ['links without an end', () => namesIn(text('<a ').repeat(50))],
  [
    'links of very many parts',
    () => namesIn(text('<a a b c d e f g h i j k l m n o p q r s t>').repeat(5)),
  ],
  [
    'what only begins like JSON',
    () => namesIn(JSON.stringify(Array.from({ length: 400_000 }, () => '[x?]'))),
  ],
  ['documents without an end', () => namesIn(text('[?||||').repeat(20))],
  ['blanks without an end', () => readersText(text(' ').repeat(3) + 'a', 1, [])],
  ['very many references', () => readersText(`[&quot;<s>${text('&amp;').repeat(40)}`, 1, [])],
  ['very many texts', () => readersText(`["<s>a",${'"<s>",'.repeat(2_000_000)}""]`, 1, ['a'])],
  ['question marks', () => ask(text('？', '。'))],
  ['choices', () => ask(text('还是'))],
  ['half a letter', () => ask(text('祝你快', '乐'))],
  ['repeated blanks of a letter', () => ask(text('想对说说，我记得'))],
  ['a summary of no length', () => ask(text('话，', '请对前面所有内容做一个摘要总结。不超过0字'))],
  ['braces of a layout', () => layout(`- ${text('{')}`)],
  ['empty places of a layout', () => layout(`- ${text('{}')}`)],
  ['digits of a layout', () => layout(`- {${text('1')}}`)],
  ['an endless text', () => layout('- {不少于99999999999字}')],
  ['many long texts', () => layout('- {不少于9999字}\n'.repeat(MANY / 10))],
  ['a word without an end', () => layout(`### 1. ${text('a', '：')}`)],
])('costs its length, not more: %s', (_, run) => {
  // Other work on the machine doesn't count.
  const start = process.cpuUsage()
  run()
  const { user, system } = process.cpuUsage(start)
  // cpuUsage counts microseconds, so the sum divided by 1000 is in milliseconds and the limit is
  // three seconds.
  expect((user + system) / 1000).toBeLessThan(3000)
})

test('a topic full of quotes is tagged at once', async () => {
  const { app } = testServer()
  const start = performance.now()
  const body = new URLSearchParams({ txt: text("主题是'") })
  expect((await app.request('/checkTxt', { method: 'POST', body })).status).toBe(200)
  expect(performance.now() - start).toBeLessThan(3000)
})

test('texts have a longest length, each its own', async () => {
  const { call, person } = testServer()
  const { token } = person()
  const [nick, picture] = ['名'.repeat(101), 'a'.repeat(3_000_000)]
  expect((await call('/kestweb/user/modify', { token, nick })).code).toBe(413)
  // These 3,000,000 characters are accepted as a document and refused as a comment below, so the
  // limit belongs to the field and not to the request as a whole.
  const note = { token, title: '对话', content: picture, isDraft: true }
  const { code, data } = await call<{ id: number }>('/7/cms/news/put', note)
  expect(code).toBe(0)
  const comment = { token, refId: data.id, content: picture }
  expect((await call('/kestweb/comment/add', comment)).code).toBe(413)
  const search = { token, keywordsLike: 'a'.repeat(101) }
  expect((await call('/7/cms/news/list/v2', search)).code).toBe(413)
})

test('a list of texts too long for one answer is refused, not the end of the server', async () => {
  const { db, call, person } = testServer()
  const { uid, token } = person()
  const { id } = (await call<{ id: number }>('/7/cms/news/put', { token, title: '一' })).data
  // Written straight into the table, since the route refuses even 101 characters. The comments are
  // tiny; it is their writer's name that makes six of them about 54,000,000 characters, while a
  // page with one stays near 9,000,000.
  db.prepare('UPDATE user SET nick = ? WHERE id = ?').run('a'.repeat(9_000_000), uid)
  for (let count = 0; count < 6; count++) {
    await call('/kestweb/comment/add', { token, refId: id, content: '好' })
  }
  expect((await call('/kestweb/comment/list', { refId: id })).code).toBe(413)
  expect((await call('/kestweb/comment/list', { refId: id, pageSize: 1 })).code).toBe(0)
})

test("no post is so long that its board can't be read", async () => {
  const { db, call, person } = testServer()
  db.prepare('INSERT INTO category (id, isBoard) VALUES (7, 1)').run()
  const { token } = person()
  const content = JSON.stringify(['a'.repeat(13_000_000)])
  const write = async (fields: object) =>
    call<{ id: number }>('/7/cms/news/put', { token, title: '一', ...fields })
  // Without a blank a phone draws some letters for seconds.
  const post = (con: string) => JSON.stringify({ con })
  // One text too long as a whole, one of 18,000 letters without a blank, and one where 4000 marks
  // pile up on a single character. The last two are short, so length alone can't be what is
  // checked.
  for (const endless of [content, 'สวัสดี'.repeat(3000), post(`<${'\u0301'.repeat(4000)}>`)]) {
    expect((await write({ content: endless, categoryId: 7 })).code).toBe(413)
  }
  // Whether this is taken or refused is left open; 49,000 levels of brackets just mustn't end in
  // an error of the server.
  const deep = '['.repeat(49_000) + ']'.repeat(49_000)
  expect((await write({ content: deep, categoryId: 7 })).code).not.toBe(500)
  // At 28,000 characters this is longer than the refused text without blanks, but a line ends
  // after every six letters.
  expect((await write({ content: post('一行一行地说\n'.repeat(4000)), categoryId: 7 })).code).toBe(
    0,
  )
  const { id } = (await write({ content })).data
  // Only the category is sent here, so the check has to look at the content already stored.
  // Otherwise a long text could reach the board in two steps.
  expect((await write({ id, categoryId: 7 })).code).toBe(413)
  // Elsewhere its readers get it, however long.
  const read = await call<{ info: { content: string } }>('/7/cms/news/detail/v2', { id })
  expect(read.data.info.content).toHaveLength(content.length)
  const marked = JSON.stringify([`<s>私</s>${'a'.repeat(13_000_000)}`])
  await write({ id, content: marked })
  expect((await call('/7/cms/news/detail/v2', { id })).code).toBe(0)
})

test("nobody's writes make a document or a list unreadable for others", async () => {
  const { call, author, member, organizeId, write } = testTown()
  const long = 'a'.repeat(14_900_000)
  const newsId = await write({ organizeId, organizeEditable: true })
  // A new cell is written with version 0. The later change of cell '1' passes 1, as the cell has
  // been written once by then.
  const set = async ({ token }: { token: string }, k: string, content: string, version = 0) =>
    (await call('/7/newsExtField/setField', { token, newsId, k, version, content })).code
  expect(await set(member, '1', long)).toBe(413)
  // Its author has more room, and whoever makes it shorter is never refused.
  for (const k of '123') expect(await set(author, k, long)).toBe(0)
  // Three cells hold 44,700,000 characters by now; a fourth would make 59,600,000, too much even
  // for the author.
  expect(await set(author, '4', long)).toBe(413)
  // The total counts, not the size of the new text: in a document this full a single letter from a
  // member is refused.
  expect(await set(member, '4', 'a')).toBe(413)
  // One letter less than what stands there, so it passes although the document is still over a
  // member's limit.
  expect(await set(member, '1', long.slice(1), 1)).toBe(0)
  const content = JSON.stringify([{ k: 'k'.repeat(2001), content: '' }])
  expect((await call('/7/newsExtField/initFields', { ...member, newsId, content })).code).toBe(400)
  expect((await call('/7/newsExtField/extFields', { ...author, newsId })).code).toBe(0)

  // A phone draws all sheets: those of others stay few.
  const sheets = Array.from({ length: 301 }, (_, at) => ({ k: `${at}_0_biaoti_liushui` }))
  const addTo = async (newsId: number, { token }: { token: string }, content: object) =>
    (await call('/7/newsExtField/initFields', { token, newsId, content: JSON.stringify(content) }))
      .code
  const shared = await write({ organizeId, organizeEditable: true })
  expect(await addTo(shared, member, sheets)).toBe(413)
  expect(await addTo(shared, author, sheets)).toBe(0)
  // The key begins like '1_0_biaoti_liushui', which the author has just added. It belongs to a
  // sheet that exists, so the member may write it in spite of the 301 sheets.
  expect(await addTo(shared, member, [{ k: '1_0_td1_1' }])).toBe(0)
  // Only 180,000 characters, but 60,000 tags. One such cell passes and the second is refused, far
  // below the lengths accepted above, so it isn't the length that decides.
  const dense = { k: '2', content: '<b>'.repeat(60_000) }
  expect(await addTo(shared, member, [dense])).toBe(0)
  expect(await addTo(shared, member, [{ ...dense, k: '3' }])).toBe(413)
  const postJsonString = JSON.stringify({ hyb: { content: 'a'.repeat(300_000) } })
  for (const [{ token }, code] of [[member, 413] as const, [author, 0] as const]) {
    const put = { token, id: shared, postJsonString }
    expect((await call('/7/cms/news/put', put)).code).toBe(code)
    const content = 'a'.repeat(2_000_001)
    expect((await call('/7/cms/news/put', { token, id: shared, content })).code).toBe(code)
  }

  const place = { organizeId, categoryId: 1018 }
  await write({ ...place, title: '日记', content: '今天很好' })
  for (const title of '1234') await write({ ...place, title, content: long }, member.token)
  const query = { token: author.token, ...place, hasContent: true, orderBy: 'newer', pageSize: 5 }
  const list = await call<{ result: { title: string }[] }>('/7/cms/news/list/v2', query)
  // Four texts of 14,900,000 letters are too much for one answer, so '4' is left out instead of
  // the whole list being refused. The short entry of the other writer must stay.
  expect(list.data.result.map(({ title }) => title)).toEqual(['3', '2', '1', '日记'])
})

test('a document has so many cells that reading it keeps nobody waiting', async () => {
  const { db, call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  // json_each gives one row for each element, with its index as `key`: the cells are named old0,
  // old1 and so on. Inserting them directly goes round the limits of the routes.
  const fill = db.prepare(`INSERT INTO cell (newsId, k, uidLast, dateUpdate, content)
    SELECT ?, 'old' || key, 1, '', '' FROM json_each(?)`)
  const write50 = async ({ token }: { token: string }) => {
    const content = JSON.stringify(Array.from({ length: 50 }, (_, k) => ({ k, content: '' })))
    return (await call('/7/newsExtField/initFields', { token, newsId, content })).code
  }
  fill.run(newsId, JSON.stringify(Array.from({ length: 62_000 }, () => 0)))
  // The calls run one after the other. The same 50 cells are too many for a member on top of
  // 62,000, but not for the author.
  expect([await write50(member), await write50(author)]).toEqual([413, 0])
})

test('texts that cost more than their length are shown in pieces, others are answered meanwhile', async () => {
  const { call, author, write } = testTown()
  // Keeps the thread busy for 20 ms without giving way. Twenty of these in one go would hold back
  // every timer for 400 ms.
  const work = () => {
    const until = performance.now() + 20
    while (performance.now() < until);
  }
  let answered = 0
  const other = setInterval(() => (answered += 1), 1)
  expect(await inPieces('192.0.2.1', Array.from({ length: 20 }), work)).toHaveLength(20)
  clearInterval(other)
  // The timer can only fire between pieces, so a count above 2 proves that the work was
  // interrupted several times.
  expect(answered).toBeGreaterThan(2)

  // About 70,000 characters, little by length; it is the 10,001 private parts that get it refused.
  const content = JSON.stringify({ data: '<s></s>'.repeat(10_001) })
  const cell = { token: author.token, newsId: await write({}), k: '1', version: 0, content }
  expect((await call('/7/newsExtField/setField', cell)).code).toBe(413)
})

test('a name that stands in thousands of cells goes from all of them at once', async () => {
  const { call, author, organizeId, write } = testTown()
  const [named, newsId] = [await write({ organizeId }), await write({ organizeId })]
  // Each call writes the same 4900 keys, so `fill(0)` replaces what `fill(named)` has put into all
  // of them.
  const fill = async (lsid: number) => {
    const content = JSON.stringify(
      Array.from({ length: 4900 }, (_, k) => ({ k, content: { lsid } })),
    )
    return (await call('/7/newsExtField/initFields', { token: author.token, newsId, content })).code
  }
  // It took a minute.
  expect([await fill(named), await fill(0)]).toEqual([0, 0])
})

test('nobody closes a list of people with settings of their own', async () => {
  const { db, call, author, person } = testTown()
  const follow = "INSERT INTO follow (uid, followed, dateAdd) VALUES (?, ?, '')"
  for (let count = 0; count < 30; count += 1) {
    const { uid } = person()
    // Thirty followers with 2,000,000 characters each hold 60,000,000 together. The list fits into
    // an answer only if it leaves their settings out.
    db.prepare('UPDATE user SET ext = ? WHERE id = ?').run('a'.repeat(2_000_000), uid)
    db.prepare(follow).run(uid, author.uid)
  }
  const followers = { token: author.token, pageSize: 100 }
  expect((await call('/kestweb/user/attention/attention-me', followers)).code).toBe(0)
})

test('JSON that is nested without end is refused, brackets in texts are not', async () => {
  const { call, person } = testServer()
  const { token } = person()
  const write = async (postJsonString: string) =>
    (await call('/7/cms/news/put', { token, title: '一', postJsonString })).code
  const nested = (depth: number) => `{"a":${'['.repeat(depth)}${']'.repeat(depth)}}`
  expect(await write(nested(20_000))).toBe(400)
  expect(await write(nested(100))).toBe(0)
  // Each part has a bracket, a backslash and a quote, the last two escaped in the JSON. Whoever
  // counts levels must see that such a quote doesn't end the text, or 20,000 brackets would seem
  // nested.
  expect(await write(JSON.stringify({ a: '[\\"'.repeat(20_000) }))).toBe(0)
  const entry = { yuyueId: 1, extJsonStr: nested(20_000) }
  expect((await call('/kestweb/yuyue/join', entry)).code).not.toBe(0)
})

test('who sends many costly questions at once waits, and nobody else', async () => {
  let now = 1_000_000
  // Time stands still unless the test moves it, so how many questions fit into a share doesn't
  // depend on the machine.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now)
  const take = shareThread()
  const answered = { flood: 0, other: 0 }
  const ask = (who: keyof typeof answered, address: string) =>
    take(address, () => {
      now += 10
      answered[who] += 1
    })
  const flood = Array.from({ length: 15 }, () => ask('flood', '203.0.113.9'))
  await ask('other', '203.0.113.10')
  expect(answered.other).toBe(1)
  // Each answer costs 10 ms of the made-up time. After nine the address has used up its share and
  // the other six wait until the clock is moved on.
  await vi.waitFor(() => expect(answered.flood).toBe(9))
  now += 60_000
  await Promise.all(flood)
  expect(answered.flood).toBe(15)
  // Later tests measure with the same clock, which would otherwise stay frozen for them.
  clock.mockRestore()
})

/** What somebody sends without end, and how much of it was taken in. */
function endless() {
  const part = new Uint8Array(1024 * 1024).fill(120)
  const sent = { megabytes: 0 }
  const body = new ReadableStream({
    // pull runs only when the stream has room for more, so the count follows what the server
    // reads, at most a little ahead of it.
    pull(stream) {
      sent.megabytes += 1
      // The end after 40 parts lets a route that reads everything finish and fail the comparison,
      // instead of hanging the test.
      if (sent.megabytes > 40) stream.close()
      else stream.enqueue(part)
    },
  })
  return { sent, body }
}

test('no address takes in a text without end', async () => {
  const { app } = testServer()
  // Taken from the app itself, so a new POST route is tested without a change here.
  const paths = app.routes.filter(({ method }) => method === 'POST').map(({ path }) => path)
  for (const path of new Set([...paths, '/kestweb/config/value'])) {
    const { sent, body } = endless()
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
    await app.request(path, { method: 'POST', body, headers, duplex: 'half' } as RequestInit)
    expect(sent.megabytes, path).toBeLessThan(25)
  }
})

test('what an address never ends to send fills its own share of the memory only', async () => {
  const { app, call } = testServer()
  let taken = 0
  let end = () => {}
  // The function given to a Promise runs at once, so `end` is already the real one when it is
  // called below.
  const ended = new Promise<void>((done) => (end = done))
  const send = () => {
    const pull = async (stream: ReadableStreamDefaultController) => {
      taken += 1
      await ended
      stream.close()
    }
    // With the default mark a stream pulls once before anybody reads it, and `taken` would count
    // all 60 requests. With 0 it counts those whose body the server has begun to read.
    const body = new ReadableStream({ pull }, { highWaterMark: 0 })
    const headers = { 'Content-Length': '20000000', 'X-Forwarded-For': '203.0.113.9' }
    return app.request('/7/config/value', {
      method: 'POST',
      body,
      headers,
      duplex: 'half',
    } as object)
  }
  const flood = Array.from({ length: 60 }, send)
  for (const address of ['203.0.113.9', '203.0.113.10'])
    expect((await call('/7/common/region/v2/province', {}, address)).code).toBe(0)
  // Each request announces 20,000,000 bytes, so 26 of them claim 520,000,000; the other 34 aren't
  // read until some of these end.
  expect(taken).toBe(26)
  end()
  await Promise.all(flood)
})

test('who fills the disk waits, and nobody else; writing anew fills nothing', async () => {
  const add = vi.spyOn(disk, 'add')
  const { call, person } = testServer()
  const { token } = person()
  const content = 'a'.repeat(3_000_000)
  const write = (id = 0) =>
    call<{ id: number }>('/7/cms/news/put', { token, title: '一', id, content }, '203.0.113.9')
  const { id } = (await write()).data
  await write(id)
  // Rounded to megabytes, so that small additions to the text don't matter: a new text of
  // 3,000,000 characters counts as 3, the same text written again as 0.
  const [first, again] = add.mock.calls.map(([, bytes]) => Math.round(bytes / 1_000_000))
  expect([first, again]).toEqual([3, 0])

  const { wait, add: fill } = shareDisk(1000, 10_000)
  fill('203.0.113.9', 4000)
  const film = 100_000_000
  const start = performance.now()
  await wait('203.0.113.10', film)
  expect(performance.now() - start).toBeLessThan(200)
  // What people write goes on before their films do.
  const order: string[] = []
  // The film asks first and the text still finishes first, so waiting isn't simply a queue.
  await Promise.all([
    wait('203.0.113.9', film).then(() => order.push('film')),
    wait('203.0.113.9', 5000).then(() => order.push('text')),
  ])
  expect(order).toEqual(['text', 'film'])
  expect(performance.now() - start).toBeGreaterThan(250)
})

// An object whose `toString` is a number throws when it is turned into a string. 'constructor' is
// inherited by every plain object, so a bare lookup by that name finds a function where no entry
// exists.
test.each([
  ['/casePcDetail', { contrast: [{ toString: 1 }] }, 400],
  ['/getVideoUrl', { vid: { toString: 1 } }, 400],
  ['/getVideoDetail', { type: 'constructor', id: 1 }, 700],
])('%s answers what makes no sense', async (path, fields, code) => {
  const { app, person } = testServer()
  const body = JSON.stringify({ token: person().token, ...fields })
  const answer = await app.request(path, { method: 'POST', body })
  expect(await answer.json()).toMatchObject({ code })
})

test('nobody puts a picture from elsewhere where it would stop every phone', async () => {
  const { db, call, person } = testServer()
  db.prepare('INSERT INTO category (id, isPublic) VALUES (7, 1)').run()
  const { token } = person()
  const codes = async (address: string) => {
    const work = { token, title: '一', categoryId: 7, video: address }
    return [
      (await call('/kestweb/user/modify', { token, avatarUrl: address })).code,
      (await call('/7/cms/news/put', work)).code,
    ]
  }
  // Browsers drop line breaks within an address and blanks before it, so the second is a data:
  // address. They read a backslash like a slash, so the third leads to another host.
  for (const bad of [
    'https://example.org/a.svg',
    ' da\nta:image/svg+xml,<svg/>',
    '/\\example.org/a',
  ]) {
    expect(await codes(bad), bad).toEqual([400, 400])
  }
  expect(await codes('/files/abcdefghijk.jpg')).toEqual([0, 0])
})
test('whose face and covers lie elsewhere since long ago still publishes, and changes old works', async () => {
  const { db, call, person, organisation } = testServer()
  db.prepare('INSERT INTO category (id, isPublic) VALUES (7, 1)').run()
  const { token, uid } = person()
  const old = 'https://example.org/old.png'
  db.prepare('UPDATE user SET avatarUrl = ? WHERE id = ?').run(old, uid)
  const put = (fields: object) => call('/7/cms/news/put', { token, ...fields })
  const { code, data } = await put({ title: '一', categoryId: 7, pic: old })
  expect(code).toBe(0)
  db.prepare('UPDATE article SET video = ?').run(`${old}?cover`)
  const { id } = data as { id: number }
  expect((await put({ id, isDraft: true })).code).toBe(0)
  // Another query is another address: only exactly what is already stored may stay.
  expect((await put({ id, video: `${old}?other` })).code).toBe(400)
  const company = { token, organizeId: organisation(uid), name: '新名字', pic: old }
  const rename = () => call('/kestweb/organizeInfo/modify', company)
  // The address is known as the user's face, but not yet as this organisation's picture, so it is
  // refused until it stands in the organisation's own row.
  expect((await rename()).code).toBe(400)
  db.prepare('UPDATE organisation SET pic = ?').run(old)
  expect((await rename()).code).toBe(0)
})

test('no message, comment, answer or title holds the phone that lists it', async () => {
  const { call, person } = testServer()
  const [{ token }, { uid }] = [person(), person()]
  const survey = await call<{ id: number }>('/kestweb/yuyue/publish', {
    token,
    categoryId: 1207097,
  })
  const { id: refId } = (await call<{ id: number }>('/7/cms/news/put', { token, title: '一' })).data
  // Sends one text by four routes, as message, comment, answer and title, so that the same rule is
  // checked for each of them.
  const say = async (text: string) => {
    const extJsonStr = JSON.stringify({ 1: [text] })
    const answers = [
      await call('/kestweb/userIm/sendmessage', { token, uid, content: text }),
      await call('/kestweb/comment/add', { token, refId, content: text }),
      await call('/kestweb/yuyue/join', { yuyueId: survey.data.id, extJsonStr }),
      await call('/7/cms/news/put', { token, title: text }),
    ]
    return answers.map(({ code }) => code)
  }
  expect(await say(`<${'\u0301'.repeat(4000)}>`)).toEqual([413, 413, 413, 413])
  expect(await say('一行一行地说\n'.repeat(500))).toEqual([0, 0, 0, 0])
  // Very many answers, but all of them empty: their number alone is no reason to refuse.
  const many = JSON.stringify({ 1: Array.from({ length: 66_000 }, () => '') })
  const answer = await call('/kestweb/yuyue/join', { yuyueId: survey.data.id, extJsonStr: many })
  expect(answer.code).toBe(0)
})

test('behind a proxy nobody takes the places of all others', () => {
  const [first, ...others] = Array.from({ length: 1001 }, () => new EventEmitter())
  expect(takePlace('203.0.113.1', first!)).toBe(true)
  // With the first one this makes 1000 places for an address; the last of the 1001 is refused.
  expect(others.filter((place) => takePlace('203.0.113.1', place))).toHaveLength(999)
  expect(takePlace('203.0.113.2', new EventEmitter())).toBe(true)
  // A place is given back when its holder emits 'close', so the next one from the full address
  // gets in.
  first!.emit('close')
  expect(takePlace('203.0.113.1', new EventEmitter())).toBe(true)
})
