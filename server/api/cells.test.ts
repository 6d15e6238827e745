/*
 * Drives the operations on an article's cells, and the article calls that touch the same text,
 * from request to answer code. Each test builds its own town with people, an organisation and a
 * database, writes an article there and then sends calls under different tokens. Within a test the
 * calls depend on their order: an accepted write raises a cell's version, and a refused one must
 * leave it as it was, so a later call that succeeds with the old number also proves that the
 * refusals before it stored nothing.
 */
import { expect, test } from 'vitest'
import { sql } from '../db.ts'
import { testTown } from '../testing.ts'
import { busy } from './cells.ts'

const detail = '/7/cms/news/detail/v2'
const cell = '/kestweb/newsExtField/setField'
const cells = '/kestweb/newsExtField/extFields'
const batch = '/kestweb/newsExtField/initFields'

test('cells: a write needs the version it was based on', async () => {
  const { call, author, member, stranger, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  const set = (token: string, version: number, content: string) =>
    call(cell, { token, newsId, k: '1_0_td1_1', version, content })
  expect((await call(cells, { token: author.token, newsId })).code).toBe(700)
  // Version 0 means that the cell doesn't exist yet; the first write makes it version 1 and the
  // answer names its writer in `uidLast`.
  expect(await set(author.token, 0, '{"data":"一"}')).toMatchObject({
    code: 0,
    msg: 'success',
    data: { k: '1_0_td1_1', version: 1, content: '{"data":"一"}', uidLast: author.uid },
  })
  expect(await set(member.token, 1, '二')).toMatchObject({ code: 0, data: { version: 2 } })
  // The author still builds on version 1 while the member's write has made it 2. The refusal
  // carries the cell as it now stands, so the caller gets the newer text without asking again.
  expect(await set(author.token, 1, '三')).toMatchObject({
    code: 30000,
    msg: '其他人已修改',
    data: { version: 2, content: '二', uidLast: member.uid },
  })
  // The stranger sends the current version 2, so what refuses here is the missing right and not a
  // conflict, which would be 30000.
  expect((await set(stranger.token, 2, '四')).code).toBe(50000)
  expect((await call(cells, { token: stranger.token, newsId })).code).toBe(10000)
  const changed = await call('/kestweb/newsExtField/dynamic', { token: member.token, newsId })
  // One cell at version 2 with the member's text: neither the late write nor the stranger's left
  // anything behind.
  expect(changed).toMatchObject({ code: 0, data: [{ version: 2, content: '二' }] })
})

test('what others write over a title leaves its table standing', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  const title = { isuse: true, tabid: 1, show: true, paixu: 1, data: '<p>家</p>' }
  // The content passes through `JSON.stringify`, so even 'x' arrives as valid JSON. What gets
  // refused below is its shape, not its syntax.
  const set = async ({ token }: { token: string }, version: number, content: unknown) => {
    const form = { token, newsId, k: '1_0_biaoti_liushui', version }
    return (await call(cell, { ...form, content: JSON.stringify(content) })).code
  }
  expect(await set(author, 0, title)).toBe(0)
  // Every case names version 1, the current one, so 50000 can't come from a conflict. The last
  // case is a whole title with a single field of the wrong type.
  for (const nonsense of ['x', null, [], { data: '' }, { ...title, show: 'x' }]) {
    expect(await set(member, 1, nonsense)).toBe(50000)
  }
  expect(await set(member, 1, { ...title, data: '<p>我们家</p>' })).toBe(0)
  // Hiding a title is an ordinary change: `false` is as good a boolean as `true`, whereas the
  // string 'x' above was not.
  expect(await set(member, 2, { ...title, show: false })).toBe(0)
})

test('no friend writes a paragraph over which a phone stands still', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  const set = async ({ token }: { token: string }, k: string, data: string, version = 0) => {
    const content = JSON.stringify({ isuse: true, data })
    return (await call(cell, { token, newsId, k, version, content })).code
  }
  const long = `<p>${'a字'.repeat(50_000)}</p>`
  // Length alone doesn't decide. These 9000 inline paragraphs hold 27,000 visible characters and
  // are refused, while the 9000 block paragraphs in `honest` hold 81,000 and pass, because each of
  // those starts a line of its own.
  const inline = '<p style="display: inline">这一段</p>'.repeat(9000)
  const hidden = `<${'\u0301'.repeat(500)}>`
  // All cases share the key 'k' at version 0, which stays right only because none of them gets
  // stored.
  for (const text of [long, inline, `a${'\u0301'.repeat(500)}`, '&#1600;'.repeat(500), hidden]) {
    expect(await set(member, 'k', text)).toBe(413)
  }
  const honest = {
    paragraphs: '<p>这一段有十个字左右</p>'.repeat(9000),
    pastedLines: `<ol>${"<li style='margin-bottom:0.3em'>这一行有十个字左右</li>".repeat(3000)}</ol>`,
    answer: '这一行有十个字左右<br />'.repeat(5000),
    arabic: 'مرحبا بالعالم '.repeat(1000),
    hearts: '❤️'.repeat(300),
  }
  for (const [k, text] of Object.entries(honest)) expect(await set(member, k, text), k).toBe(0)
  // The awaits in the array run from left to right, so the author's long text is stored as version
  // 1 before the member adds to it. What a cell already holds isn't counted against the next
  // writer; the same text was refused above when the member brought it.
  expect([await set(author, 'own', long), await set(member, 'own', `${long}!`, 1)]).toEqual([0, 0])
})

test('no friend puts a picture from elsewhere into a document, but what stands there moves', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  const put = async ({ token }: { token: string }, k: string, data: string, version = 0) =>
    (await call(cell, { token, newsId, k, version, content: JSON.stringify({ data }) })).code
  const picture = (address: string) => `<p>看<img src="${address}"></p>`
  const known = picture('https://example.org/a.png?b=1&amp;c=2')
  // The article's author may bring in a picture from another server; from here on this address is
  // known to the document.
  expect(await put(author, 'a', known)).toBe(0)
  // Deleted and taken back.
  expect(await put(member, 'a', '', 1)).toBe(0)
  // Version 2 is empty, so the address can't be found in the cell's present text. It must still be
  // accepted, or a member who deletes a paragraph couldn't undo that.
  expect(await put(member, 'a', known, 2)).toBe(0)
  expect(await put(member, 'b', known)).toBe(0)
  expect(await put(member, 'c', picture('/files/abcdefghijk.png'))).toBe(0)
  // Without a tag around it, `src=` is only words and loads nothing.
  expect(await put(member, 'words', 'src="https://example.org/a"')).toBe(0)
  // HTML parsers read `<image>` as `<img>`, take attribute names in any case and values without
  // quotes, and complete an address that starts with `//`. A search for `<img src="http` would
  // miss the second one.
  for (const bad of [picture('https://example.org/a'), '<image SRC=//example.org/a.svg>']) {
    expect(await put(member, 'd', bad), bad).toBe(413)
    // The same text is sent as the article's own content too: both ways into a document have to
    // keep the same rule.
    const text = { token: member.token, id: newsId, content: bad }
    expect((await call('/7/cms/news/put', text)).code, bad).toBe(413)
  }
  const rewrite = async (who: { token: string }, fields: Record<string, string>) =>
    (await call('/7/cms/news/put', { token: who.token, id: newsId, ...fields })).code
  expect(await rewrite(member, { pic: 'https://example.org/a' })).toBe(400)
  // `more` lets the member's text differ from the stored one, so that the last call is a real
  // change and not a mere repetition.
  const echo = (text: string, more = '') => ({
    postJsonString: JSON.stringify({ hyb: { content: text }, more }),
  })
  expect(await rewrite(member, echo(picture('https://example.org/a')))).toBe(413)
  // The address that was just refused under `hyb` passes inside `messages`, so the rule depends on
  // where in the JSON a text stands.
  const talk = { messages: [{ content: picture('https://example.org/a') }] }
  expect(await rewrite(member, { postJsonString: JSON.stringify(talk) })).toBe(0)
  expect(await rewrite(author, echo(picture('https://example.org/b')))).toBe(0)
  expect(await rewrite(member, echo(picture('https://example.org/b'), '也写'))).toBe(0)
})

test('a document of thousands of cells is written at once, with the version of each', async () => {
  const { call, author, write } = testTown()
  const newsId = await write({ isDraft: true })
  const cellsOf = Array.from({ length: 3000 }, (_, at) => ({ k: `s0_${at}`, content: '字' }))
  // Versions can also come apart from the cells, as one object from key to version:
  // `{"s0_0":0,"s0_1":0,…}`.
  const versions = JSON.stringify(Object.fromEntries(cellsOf.map(({ k }) => [k, 0])))
  const form = { token: author.token, newsId, content: JSON.stringify(cellsOf), versions }
  expect((await call(batch, form)).code).toBe(0)
})

test('a batch of cells is stored whole or not at all, and goes with its article', async () => {
  const { db, call, author, write } = testTown()
  const newsId = await write({ isDraft: true })
  const { token } = author
  const send = (content: unknown) =>
    call(batch, { token, newsId, content: JSON.stringify(content) })
  await call(cell, { token, newsId, k: 'old', version: 0, content: 'x' })
  // This makes the next batch answer 1300. The test doesn't set it back, yet the same fields are
  // accepted two calls later.
  busy.batches = 1
  // A key may come twice in a batch: the later entry wins and counts as one write, so 'new' ends
  // as '3' at version 1 and the 7 isn't held against it. 'old' names no version and is overwritten
  // without comparison, from 1 to 2.
  const fields = [
    { k: 'new', content: '1', version: 7 },
    { k: 'old', content: '2' },
    { k: 'new', content: '3' },
  ]
  expect((await send(fields)).code).toBe(1300)
  // The second entry has no key, which refuses the first one with it.
  expect((await send([{ k: 'lost', content: '1' }, { content: '2' }])).code).toBe(400)
  expect((await send(fields)).code).toBe(0)
  // 'old' fits its version 2, but 'new' stands at 1 and not 0. One conflict holds back the whole
  // batch, so 'old' keeps '2' below.
  const late = [
    { k: 'old', content: '4', version: 2 },
    { k: 'new', content: '5', version: 0 },
  ]
  expect((await send(late)).code).toBe(30000)
  const { data } = await call<{ extFields: object[] }>(cells, { token, newsId })
  // `toMatchObject` compares the length of arrays too, so this also shows that 'lost' was never
  // stored.
  expect(data.extFields).toMatchObject([
    { k: 'old', content: '2', version: 2 },
    { k: 'new', content: '3', version: 1 },
  ])
  expect((await call('/7/cms/news/del', { token, id: newsId })).code).toBe(0)
  expect(sql(db, 'SELECT * FROM cell').all()).toEqual([])
  expect((await call(detail, { token, id: newsId })).code).toBe(700)
})

test('private text leaves the server for its author only, and nobody else can lose it', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  const secret = `<p>公开<s data-author="${author.uid}">心里话</s></p>`
  // `y` stands for whatever a cell holds besides its text, so that a write can change the cell and
  // leave the words alone.
  const set = (token: string, version: number, data: string, y = 1) =>
    call(cell, { token, newsId, k: 'k', version, content: JSON.stringify({ data, y }) })
  const read = async (token: string) => {
    const { data } = await call<{ extFields: { content: string }[] }>(cells, { token, newsId })
    return JSON.parse(data.extFields[0]!.content) as { data: string; y: number }
  }

  await set(author.token, 0, secret)
  const veiled = (await read(member.token)).data
  expect(veiled).toBe(`<p>公开<s data-author="${author.uid}">*</s></p>`)
  // Version 9 is wrong on purpose: a conflict answers with the current cell, and that copy needs
  // the same veil as an ordinary read.
  expect(JSON.stringify(await set(member.token, 9, '别的'))).not.toContain('心里话')

  // Moving the cell sends it back as it was seen; its text stays whole.
  expect((await set(member.token, 1, veiled, 2)).code).toBe(0)
  // The member sent `*`, and the author still reads the words: the server puts the stored text
  // back in place of the star while it takes the new `y`.
  expect(await read(author.token)).toEqual({ data: secret, y: 2 })
  expect(await set(member.token, 2, '<p>盖掉</p>')).toMatchObject({ code: 50000 })
  // Nor does a picture's address, or what only looks like its end, carry the words to another server.
  const hidden = `<s data-author="${author.uid}">*</s>`
  // In the first case the star stands inside the address itself. In the others a stray quote or a
  // `</style>` within what looks like an attribute shifts where the tags end. Putting the words
  // back there would make them part of a request to another host.
  for (const stolen of [
    `<img src='https://a.test/?${hidden}'>`,
    `<b a"><img src='https://a.test/?">${hidden}'>`,
    `<style><b title="</style><img src='https://a.test/?">${hidden}'>`,
  ]) {
    expect(await set(member.token, 2, stolen)).toMatchObject({ code: 50000 })
  }
  expect((await set(author.token, 2, '<p>不藏了</p>')).code).toBe(0)

  // What is written there at the same time is joined with it on the phone: nothing stays open around it.
  const open = `<p><img src='https://a.test/?</p>'>`
  const { data } = await call<{ content: string }>(cell, {
    token: member.token,
    newsId,
    k: 'open',
    version: 0,
    content: JSON.stringify({ data: `<p title="1>0">好</p>${open}` }),
  })
  // The answer holds the text as stored. The `<` of the picture became `&lt;`, so the tag is shown
  // as words, and the `>` within the quotes was escaped so that it can't be taken for the end of a
  // tag.
  expect(JSON.parse(data.content)).toEqual({
    data: `<p title="1&gt;0">好</p><p>&lt;img src='https://a.test/?</p>'>`,
  })

  // Whoever writes another's mark into a cell marks the text as their own, however it is escaped.
  for (const mark of ['"<s data-author', '"\\u003c\\u0073\\tdata-author']) {
    // The JSON is put together by hand because `JSON.stringify` would escape the backslashes
    // again. Written this way, the second mark reaches the server as escapes and turns into a tag
    // only when parsed.
    const content = `{"data":${mark}=${author.uid}>抄来的</s>"}`
    const copied = { token: member.token, newsId, k: mark, version: 0, content }
    const { data } = await call<{ content: string }>(cell, copied)
    expect(data.content).toContain(`data-author=\\"${member.uid}\\"`)
  }
})

test("nobody's marks hide what others wrote openly, and the owner brings back any state", async () => {
  const { call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true })
  let version = 0
  // Gives the refusal's code or the text as stored. `version` moves on only after success, so
  // these calls have to run one after another.
  const set = async ({ token }: { token: string }, data: string) => {
    const form = { token, newsId, k: 'k', version, content: JSON.stringify({ data }) }
    const answer = await call<{ version: number; content: string }>(cell, form)
    if (answer.code) return answer.code
    ;({ version } = answer.data)
    return (JSON.parse(answer.data.content) as { data: string }).data
  }
  const mark = `<s data-author="${member.uid}">`
  await set(author, '<p>我<b>累</b>了</p>')
  // The first text comes back without mark and bold, the second empties the cell, and the third
  // still comes back open: words that once stood openly stay so even after the cell was empty.
  for (const written of [`${mark}我<b>累</b>了</s>`, '', '<s>我累了</s>']) {
    expect(await set(member, written)).toBe(written && '我累了')
  }
  const among = `${mark}我累了</s>${`${mark}别的</s>`.repeat(9000)}`
  expect(await set(member, among)).toBe(413)
  // The open sentence stands whole beside the mark, so the marked 累 hides nothing of it and the
  // text is stored unchanged.
  const own = `<p>我累了${mark}累</s></p>`
  expect(await set(member, own)).toBe(own)
  // The owner's phone has kept a state from before.
  const content = JSON.stringify([{ k: 'k', content: { data: '<p>我累了</p>' } }])
  // Without a version the batch overwrites whatever is there, and the member's private 累 goes with
  // it. In the test before this, a member who did that to the author's words was refused.
  expect((await call(batch, { token: author.token, newsId, content })).code).toBe(0)
})

test('members write an organisation’s article, but where it stands is for its author to say', async () => {
  const { call, author, member, organizeId, write, organisation } = testTown()
  const place = { isDraft: false, organizeId, organizeEditable: true, categoryId: 179246 }
  const id = await write({ title: '一', ...place })
  const other = organisation(member.uid)
  const put = async (token: string, fields: Record<string, string | number | boolean>) =>
    (await call('/7/cms/news/put', { token, id, ...fields })).code
  // Sending the place along is fine as long as it is the one the article already has; only a
  // difference counts as a move.
  expect(await put(member.token, { title: '二', ...place })).toBe(0)
  const moves: Record<string, string | number | boolean>[] = [
    { isDraft: true },
    { organizeId: 0 },
    { organizeId: other },
    { organizeEditable: false },
    { categoryId: 102512 },
  ]
  for (const moved of moves) {
    // Each refused call also carries a new title. That it is still 二 at the end shows that the
    // call fails as a whole instead of dropping just the move.
    expect([moved, await put(member.token, { title: '三', ...moved })]).toEqual([moved, 50000])
    expect([moved, await put(author.token, { ...place })]).toEqual([moved, 0])
  }
  expect((await call(detail, { token: member.token, id })).data).toMatchObject({
    info: { title: '二' },
  })
})

test('in a talk each text is changed by its writer only, and the talk says truly who that is', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const newsId = await write({ organizeId, organizeEditable: true, audio: 'coflow,1,2,0' })
  let version = 0
  const set = async ({ token }: { token: string }, content: object) => {
    const form = { token, newsId, k: '1', version, content: JSON.stringify(content) }
    const answer = await call<{ version: number; content: string }>(cell, form)
    if (answer.code) return answer.code
    ;({ version } = answer.data)
    return JSON.parse(answer.data.content) as object
  }
  const text = '<p>我说的</p>'
  const cellOf = (data: string, more = {}) => ({ isuse: true, data, ...more })
  await set(author, cellOf(''))
  // Blank cells are nobody's, and nobody speaks in another's name.
  expect(await set(member, cellOf(text, { writer: `${author.uid}` }))).toEqual(cellOf(text))
  expect(await set(author, cellOf('<p>改了</p>'))).toBe(50000)
  expect(await set(author, cellOf(''))).toBe(50000)
  const forced = JSON.stringify([{ k: '1', content: cellOf('') }])
  expect((await call(batch, { token: author.token, newsId, content: forced })).code).toBe(50000)
  const coloured = cellOf(text, { bgcolor: 'red', writer: `${member.uid}` })
  // The author may colour the member's cell since the text is the same. `JSON.stringify` leaves
  // out the undefined `writer`, so the one in the answer comes from the server.
  expect(await set(author, { ...coloured, writer: undefined })).toEqual(coloured)
  expect(await set(author, cellOf('<p>改了</p>'))).toBe(50000)
  expect(await set(member, cellOf('<p>我再说</p>'))).toEqual(cellOf('<p>我再说</p>'))
  expect(await set(author, cellOf('<p>我再说</p>', { isuse: false }))).toMatchObject({
    isuse: false,
  })
  // Setting the member's cell out of use freed it: the author now writes there what was refused
  // twice before.
  expect(await set(author, cellOf('<p>作者的</p>'))).toEqual(cellOf('<p>作者的</p>'))
  // A cell stands only where it says so, and a table only while its title does, whoever's that is.
  for (const isuse of [false, 0]) {
    expect(await set(member, cellOf('<p>作者的</p>', { isuse }))).toBe(50000)
  }
  await set(author, cellOf(''))
  expect(await set(member, cellOf('', { isuse: false }))).toBe(50000)
  // What comes with a table is its writer's too, but for the words of a template.
  const pasted = ['<p>我贴的</p>', '标题'].map((data, at) => ({
    k: `p${at}`,
    content: cellOf(data),
  }))
  const batched = { token: member.token, newsId, content: JSON.stringify(pasted) }
  expect((await call(batch, batched)).code).toBe(0)
  const changed = pasted.map(({ k }) => ({ k, content: cellOf('<p>改了</p>') }))
  const codes = changed.map(async (one) => {
    const sent = { token: author.token, newsId, content: JSON.stringify([one]) }
    return (await call(batch, sent)).code
  })
  // `Promise.all` keeps the order of the cells whichever call ends first. Each went in a batch of
  // its own, since one refused cell would have held back the other.
  expect(await Promise.all(codes)).toEqual([50000, 0])
  // Nor does its author lift the lock for a while.
  const form = { token: author.token, id: newsId, audio: 'project,1,2,0' }
  expect((await call('/7/cms/news/put', form)).code).toBe(50000)
})

test('an inbox is read by whom it is named after; others only add to it', async () => {
  const { db, call, author, member, person, organizeId } = testTown()
  const third = person()
  db.prepare("INSERT INTO member (organizeId, uid, dateAdd) VALUES (?, ?, '')").run(
    organizeId,
    third.uid,
  )
  const title = String(member.uid)
  const box = { token: author.token, categoryId: 199310, organizeId, title, organizeEditable: true }
  const made = await call<{ id: number }>('/7/cms/news/put', box)
  const newsId = made.data.id
  // This call has neither an `id` nor a `once`, so the operation goes on to `createArticle`, which
  // hands back the existing inbox instead of opening a second one.
  expect((await call<{ id: number }>('/7/cms/news/put', box)).data.id).toBe(newsId)
  const set = (who: { token: string }, k: string, version = 0) =>
    call(cell, { token: who.token, newsId, k, version, content: '{"data":"密"}' })
  expect([(await set(author, '1')).code, (await set(third, '2')).code]).toEqual([0, 0])
  for (const who of [author, third]) {
    // `data` is null, unlike in a version conflict, which would show the cell to somebody who may
    // not read it. Even the writer of cell '1' is refused.
    expect(await set(who, '1', 1)).toMatchObject({ code: 50000, data: null })
    expect((await call(cells, { token: who.token, newsId })).code).toBe(50000)
    const rewritten = { token: who.token, id: newsId, title: '别人' }
    expect((await call('/7/cms/news/put', rewritten)).code).toBe(50000)
    expect((await call('/7/cms/news/del', rewritten)).code).toBe(50000)
  }
  // Version 1 still fits, so the refused writes changed nothing.
  expect((await set(member, '1', 1)).code).toBe(0)
  // Nobody fills it so that its owner reads nothing any more.
  const send = async (batch: object[]) => {
    const form = { token: third.token, newsId, content: JSON.stringify(batch) }
    return (await call('/7/newsExtField/initFields', form)).code
  }
  // Keys start at 10 to keep clear of the cells '1' and '2' already there.
  const flood = Array.from({ length: 501 }, (_, at) => ({ k: `${at + 10}`, content: '{}' }))
  expect(await send(flood)).toBe(429)
  expect(await send([{ k: '9', content: '长'.repeat(10_001) }])).toBe(413)
  // 200 cells of 9000 characters stay below both sizes refused above, but together they make
  // 1,800,000, and the sum is limited too.
  const long = flood.slice(0, 200).map(({ k }) => ({ k, content: 'a'.repeat(9000) }))
  expect(await send(long)).toBe(429)
  // It outlives whoever wrote first.
  db.prepare('DELETE FROM user WHERE id = ?').run(author.uid)
  const { data } = await call<{ extFields: object[] }>(cells, { token: member.token, newsId })
  // Just the cells '1' and '2': the first outlived its writer's account, and no refused batch left
  // a part of itself.
  expect(data.extFields).toHaveLength(2)
})
