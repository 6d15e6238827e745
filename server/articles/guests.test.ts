/*
 * Plays scenes against a test town: an author and a colleague share documents of one organisation,
 * friends come in by join keys, and each call is judged by the code or data in its reply. Tests
 * that need a town build their own with `setUp`, so none leans on what another has stored. Within
 * a test the order of calls counts: documents get their ids in a row, cells count their versions
 * from 0, and reading a document can change what a later copy out of it opens. Two things are
 * checked at their source instead: `namesIn` on plain texts, and rows that no call would write,
 * which go straight into the database.
 */
import { expect, test } from 'vitest'
import { homeGroup } from '../../src/settings/deployment.ts'
import { AesTools } from '../../src/text/scramble.ts'
import { testTown } from '../testing.ts'
import { namesIn } from './namesIn.ts'

/**
 * The token is what a call goes out with; the uid serves to fill titles, names and rows.
 */
type Person = { uid: number; token: string }

/** An author with a colleague, and friends who come by links. */
function setUp() {
  const town = testTown()
  const { call, write, author, organizeId } = town
  // A refusal comes back as the `code` of the reply and isn't thrown, so a test can compare it
  // like any other value. `fields` is spread last.
  const ask = <Data = unknown>(path: string, who: Person, fields = {}) =>
    call<Data>(`/7/${path}`, { token: who.token, ...fields })
  // Whose key it is matters as much as which document it is for: what it opens later depends on
  // the person who handed it out.
  const keyOf = (newsId: number, who: Person = author) =>
    ask<string>('organizeInfo/joinKey', who, { organizeId, newsId })
  const join = (who: Person, joinKey: string) => ask('organizeInfo/join', who, { joinKey })
  // Both halves of an invitation: the key is fetched as `host`, then used as `who`. The host must
  // be allowed to have a key, as a member or as a guest of that document.
  const invite = async (who: Person, newsId: number, host = author) =>
    join(who, (await keyOf(newsId, host)).data)
  // Code 0 means open. 10000 is the answer of `hides` for a document of an organisation that lets
  // this person in by no way; 50000 stands for drafts, the bin and inboxes, whoever asks, except
  // the author.
  const reads = async (who: Person, id: number) =>
    (await ask('cms/news/detail/v2', who, { id })).code
  // This is a real write: where it is allowed, `author` is 甲 afterwards.
  const writes = async (who: Person, id: number) =>
    (await ask('cms/news/put', who, { id, author: '甲' })).code
  // `version` is the one that the writer last saw of this cell: 0 for a new cell, 1 after the
  // first write, whoever made it. A test that writes a cell in turns has to count along.
  const setField = (who: Person, newsId: number, k: string, content: object, version = 0) =>
    ask('newsExtField/setField', who, { newsId, k, version, content: JSON.stringify(content) })
  /** An article of the organisation, in which members write. */
  const add = (fields = {}, who: Person = author) =>
    write({ organizeId, organizeEditable: true, ...fields }, who.token)
  return { ...town, ask, keyOf, join, invite, reads, writes, setField, add }
}

/**
 * The smallest topology that leads to a document: one step with one child, whose `id` is the name.
 */
const step = (id: number) => JSON.stringify({ steps: [{ title: '一', children: [{ id }] }] })

// The documents form a chain, shared to near to far to beyond. The link carries two steps along it
// and not the third, so `beyond` stays shut. They are made from the end backwards, as each text
// needs the id of the next.
test('a link opens its document and what stands in it, and makes no member', async () => {
  const {
    ask,
    keyOf,
    join,
    reads,
    writes,
    add,
    write,
    organisation,
    author,
    member,
    person,
    ...town
  } = setUp()
  const friend = person()
  // The same author's second organisation: what lies there is the author's too, yet a link from
  // the first doesn't reach into it.
  const elsewhere = organisation(author.uid)
  const beyond = await add()
  const far = await add({ content: `<a href="/pages/think/project?cateId=1&amp;id=${beyond}">` })
  // Links may carry the id scrambled and with their `&` written in several ways, so the chain has
  // one of each: `&amp;` with a plain id, and a JSON escape with a scrambled one.
  const scrambled = AesTools.encrypt(far, 'Aes64')
  const near = await add({ content: `{"link":"/pages/think/tuopu?pid=0\\u0026id=${scrambled}"}` })
  // Beside the chain stand the ones that must stay shut: `unnamed` stands nowhere in the text,
  // `digits` only as a bare number, and `draft` and `other` are named but closed for their own
  // reasons. `readable` is named too and opens, for reading alone.
  const documents = {
    near,
    far,
    beyond,
    unnamed: await add(),
    digits: await add(),
    draft: await add({ isDraft: true }),
    other: await write({ organizeId: elsewhere }),
    readable: await add({ organizeEditable: false }),
  }
  const { digits, draft, other, readable } = documents
  const items = [near, draft, other, readable].map((id) => ({ id: String(id) }))
  // The title is nothing but the id of `digits`: a number in running text isn't a name.
  const shared = await add({ content: JSON.stringify({ steps: items, title: `${digits}` }) })

  const key = (await keyOf(shared)).data
  // Asked twice, the same person gets the same key, while a colleague has another one. The
  // friend's two refusals below must come before `join`, since joining is what ends them.
  expect((await keyOf(shared)).data).toBe(key)
  expect((await keyOf(shared, member)).data).not.toBe(key)
  expect((await keyOf(shared, friend)).code).toBe(10000)
  expect(await reads(friend, shared)).toBe(10000)
  expect(await join(friend, key)).toMatchObject({ code: 0, data: {} })
  // A guest hands on the key they came by, also from a document inside.
  expect([(await keyOf(shared, friend)).data, (await keyOf(far, friend)).data]).toEqual([key, key])

  // Pairs of codes, for reading and for writing. They are gathered first and compared as one
  // table, so a failure shows all documents at once.
  const rights: Record<string, [number, number]> = {}
  for (const [name, id] of Object.entries({ shared, ...documents })) {
    rights[name] = [await reads(friend, id), await writes(friend, id)]
  }
  // The refused reads differ: `hides` looks at drafts before it looks at the organisation, hence
  // 50000 for `draft` and 10000 for the others. A refused write is 50000 in each case.
  expect(rights).toEqual({
    shared: [0, 0],
    near: [0, 0],
    far: [0, 0],
    beyond: [10000, 50000],
    unnamed: [10000, 50000],
    digits: [10000, 50000],
    draft: [50000, 50000],
    other: [10000, 50000],
    readable: [0, 50000],
  })
  const { organizeId } = town
  // Guests of a document are still strangers to the organisation: its members, its own key (here
  // without a `newsId`) and its notices stay shut.
  for (const path of ['organizeInfo/members', 'organizeInfo/joinKey', 'organizeNotice/list']) {
    expect((await ask(path, friend, { organizeId })).code).toBe(50000)
  }
  // A list answers 700 when it finds nothing for the caller, not a refusal.
  expect((await ask('cms/news/list/v2', friend, { organizeId })).code).toBe(700)
  // The friend may write here, but not turn the document into a draft, which would shut out the
  // other guests and members.
  expect((await ask('cms/news/put', friend, { id: shared, isDraft: true })).code).toBe(50000)
  // Who writes there adds documents.
  expect((await ask('cms/news/put', friend, { organizeId, title: '步骤' })).code).toBe(0)
  // The same call from somebody who was never invited, to show that it was the invitation that let
  // the friend add one.
  expect((await ask('cms/news/put', person(), { organizeId, title: '步骤' })).code).toBe(50000)
})

// What counts is the document that the link was for. `named` lets members write, as `add` sets it,
// but the friend came through `shown`, which doesn't, and so may neither write in it nor add
// documents.
test('where guests only read, they only read what stands there', async () => {
  const { invite, reads, writes, add, write, ask, author, person, organizeId, db } = setUp()
  const [friend, reader] = [person(), person()]
  const named = await add()
  const shown = await add({ organizeEditable: false, content: step(named) })
  await invite(friend, shown)
  expect([await reads(friend, named), await writes(friend, named)]).toEqual([0, 50000])
  expect((await ask('cms/news/put', friend, { organizeId, title: '步骤' })).code).toBe(50000)

  // An album lies in no organisation: its layers do, in its author's own.
  const album = await write({ content: step(named), audio: 'album' })
  // Being let into the album isn't enough yet: the organisation of `named` doesn't count as its
  // author's own until its name is the author's uid.
  await invite(reader, album)
  expect(await reads(reader, named)).toBe(10000)
  db.prepare('UPDATE organisation SET name = ? WHERE id = ?').run(String(author.uid), organizeId)
  // No second invitation was needed: what a link opens is worked out when somebody reads, not when
  // they join.
  expect([await reads(reader, named), await writes(reader, named)]).toEqual([0, 50000])
})

// Each name is kept together with whoever wrote it, and opens a document to guests only if that
// writer could open it. The cells go through the cases in turn: typed by a guest, rewritten by the
// author, linked by a member, cut, pasted, and taken out for good.
test('a name opens only what its writer may open', async () => {
  const { invite, reads, setField, add, ask, author, member, person } = setUp()
  const friend = person()
  const [diary, open] = [await add(), await add()]
  // Ids come in a row: `diary`, `open` as diary + 1, `shared` as diary + 2, so the next document
  // to be made is diary + 3.
  const next = diary + 3
  const shared = await add()
  await invite(friend, shared)
  // A cell that leads to a document. `data` is the text around the link, which lets the author
  // change the cell and leave the number alone.
  const link = (id: number, data = '') => ({ isuse: true, lsid: id, data })

  await setField(friend, shared, 'typed', link(diary))
  await setField(friend, shared, 'ahead', link(next))
  expect(await reads(friend, diary)).toBe(10000)
  // Nor does it when the author writes around it, or copies it; nor what is made later.
  await setField(author, shared, 'typed', link(diary, '字'), 1)
  await setField(author, shared, 'ahead', link(next, '字'), 1)
  await setField(author, shared, 'copy', link(diary))
  // Makes sure that the guess was right: with another id the check below would pass without
  // testing anything.
  expect(await add()).toBe(next)
  expect([await reads(friend, diary), await reads(friend, next)]).toEqual([10000, 10000])

  // A member may open `open`, so the link counts in the member's name and the friend reads on.
  await setField(member, shared, 'a', link(open))
  expect(await reads(friend, open)).toBe(0)
  // A guest cuts it and puts it back, here or elsewhere.
  await setField(friend, shared, 'a', { isuse: true }, 1)
  expect(await reads(friend, open)).toBe(10000)
  // The friend puts back a link that already stood here, so it isn't a guess, though the friend
  // couldn't open the document at this moment.
  await setField(friend, shared, 'b', link(open))
  expect(await reads(friend, open)).toBe(0)
  await setField(friend, shared, 'a', link(open), 2)
  // Whoever takes it out for good closes it, whatever guests have copied.
  await setField(author, shared, 'a', { ...link(open), isuse: false }, 3)
  // Cell `b`, the friend's own copy, still holds the link. It doesn't count any more once the
  // author has put the first one out of use.
  expect(await reads(friend, open)).toBe(10000)
  await setField(friend, shared, 'a', link(open), 4)
  expect(await reads(friend, open)).toBe(10000)
  // 5001 names in one text are too many for one call: 413, and not 50000, for the friend may write
  // here.
  const many = JSON.stringify(Array.from({ length: 5001 }, (_, at) => ({ id: 4_000_000 + at })))
  expect((await ask('cms/news/put', friend, { id: shared, content: many })).code).toBe(413)
})

// The author copying a number that a guest typed isn't the author's word for it. The test follows
// such numbers through cells, kept states, other documents, the friend's own texts and copies of
// copies, then shows what still opens.
test('a number that a guest wrote opens nothing, wherever its author copies it', async () => {
  const { db, invite, reads, setField, add, ask, author, member, person, organisation } = setUp()
  const friend = person()
  const [diary, old, open] = [await add(), await add(), await add()]
  // `before` names `diary` ahead of anything that the friend types; the last part of the test
  // relies on that.
  const [shared, other, before] = [await add(), await add(), await add({ content: step(diary) })]
  for (const id of [shared, other]) await invite(friend, id)
  const link = (id: number) => ({ isuse: true, lsid: id, data: '' })
  const next = before + 3 // after `theirs` and `third`

  await setField(friend, shared, 'typed', link(diary))
  await setField(friend, shared, 'ahead', link(next))
  // A guest can also plant a number in a kept state. Its key is the document's id with one more
  // digit behind it.
  const state = { key: `${shared}1`, content: JSON.stringify({ data: [{ id: old }] }) }
  expect((await ask('tempData/set', friend, state)).code).toBe(0)
  // This reading is a step of the scene and not just a check: `needReader` hands the reader and
  // the document to `notePlantedReader`, and only after that does the author copy.
  expect(await reads(author, shared)).toBe(0)
  await setField(author, other, 'copied', link(diary))
  await ask('cms/news/put', author, { id: shared, content: step(old) })
  expect([await reads(friend, diary), await reads(friend, old)]).toEqual([10000, 10000])

  // Nor out of a text of the friend's own, or where the author copies the copy.
  const theirs = await add({ organizeId: organisation(friend.uid), content: step(open) }, friend)
  // Roles change here: the friend is the host and the author the guest, in a document of the
  // friend's organisation.
  await invite(author, theirs, friend)
  expect(await reads(author, theirs)).toBe(0)
  await setField(author, other, 'more', link(open))
  // `diary` comes back into the document where the friend first typed it, this time by way of the
  // copy in `other`.
  await setField(author, shared, 'again', link(diary))
  const third = await add()
  await invite(friend, third)
  // The member reads the author's copy and carries it on to a third document, so the number has
  // passed through two people by now.
  expect(await reads(member, other)).toBe(0)
  await setField(member, third, 'copied', link(diary))
  expect([await reads(friend, open), await reads(friend, diary)]).toEqual([10000, 10000])

  // A new step opens, though its number was guessed; an old document under such a number doesn't.
  expect(await add()).toBe(next)
  await setField(author, other, 'step', link(next))
  expect(await reads(friend, next)).toBe(0)
  // Empties the cell first, or the link in `other` would go on opening the document whatever
  // happens in `shared`.
  await setField(author, other, 'step', { isuse: true }, 1)
  // Only the date changes. The document keeps its id, but now looks like one that was there long
  // before the friend typed the number.
  db.prepare("UPDATE article SET dateAdd = '2020-01-01 00:00:00' WHERE id = ?").run(next)
  await setField(author, shared, 'step', link(next))
  expect(await reads(friend, next)).toBe(10000)

  // What led there before does so still, and the author can always send its own link.
  const reader = person()
  // The author wrote that step before the friend's guess, and a later guess takes nothing away
  // from it.
  await invite(reader, before)
  expect(await reads(reader, diary)).toBe(0)
  await invite(friend, diary)
  expect(await reads(friend, diary)).toBe(0)
})

// The guess and the copy are in the same document here. In the test above, a new document under a
// guessed number did open, but its author had linked it from another one.
test('a guessed number opens nothing when the text around it is moved, however new its document', async () => {
  const { invite, reads, setField, add, author, person } = setUp()
  const friend = person()
  const shared = await add()
  await invite(friend, shared)
  await setField(friend, shared, 'row1', { isuse: true, lsid: shared + 1 })
  const diary = await add()
  await setField(author, shared, 'row2', { isuse: true, lsid: diary })
  // The id is compared as well: if the new document weren't shared + 1, the friend would have
  // guessed wrong and the refusal would prove nothing.
  expect([diary, await reads(friend, diary)]).toEqual([shared + 1, 10000])
})

// These texts lie in no organisation, so `hides` lets everybody read them and no invitation comes
// before the author's reading.
test('a number in a text that everybody reads opens nothing where it is copied, even once that text is gone', async () => {
  const { invite, reads, setField, add, write, ask, author, person } = setUp()
  const friend = person()
  const [diary, shared] = [await add(), await add()]
  await invite(friend, shared)
  // Two texts of the friend's that are alike: the author reads `theirs` and never opens `sheet`,
  // which makes the difference at the end.
  const sheet = await write({ title: '模板' }, friend.token)
  const theirs = await write({ title: '模板' }, friend.token)
  const link = { isuse: true, lsid: diary }
  await setField(friend, theirs, 'a', link)
  // The author reads the cells alone, not the article. That has to be enough to remember the
  // number, as the text is deleted right after it.
  expect((await ask('newsExtField/extFields', author, { newsId: theirs })).code).toBe(0)
  await ask('cms/news/del', friend, { id: theirs })
  await setField(author, shared, 'a', link)
  expect(await reads(friend, diary)).toBe(10000)

  // A text that somebody hasn't read keeps none of their documents shut.
  const other = await add()
  await setField(friend, sheet, 'a', { isuse: true, lsid: other })
  await setField(author, shared, 'b', { isuse: true, lsid: other })
  expect(await reads(friend, other)).toBe(0)
})

/** However a guest writes a number down, a phone that holds the cell writes it out plainly. */
const spellings: ((id: number) => string)[] = [
  (id) => String.raw`{"\u006csid":${id}}`,
  (id) => `{"lsid"${' '.repeat(20)}:${id}}`,
  (id) => `{"lsid":${id / 1e6}e6}`,
  (id) => `{"lsid":[[${id}]]}`,
  (id) => `{"lsid":"0${id}"}`,
  (id) => `{"id":" 0x${id.toString(16)}"}`,
  (id) => `{"lsid":${id},"isuse":false,"isuse":true}`,
  (id) => String.raw`{"lsid":"pages\/think\/project?id=${id}"}`,
  (id) =>
    `{"lsid":"/pages/think/project?a=${'a'.repeat(5000)}&%69d=%3${`${id}`[0]}${`${id}`.slice(1)}"}`,
  (id) => `{"lsid":"/pages/think/project?a=<b c>&id= ${id}"}`,
  (id) => `{"data":"<a href='&#112;ages/think/project?id=${id}'></a>"}`,
  (id) => `{"data":"<a\\nclass=a href=${id}>"}`,
  (id) => `{"data":"<a href=/pages/thifont-size:1;nk/project?id=${id}>"}`,
  (id) => `{"data":"<textarea><!--</textarea><b c='<a d=\\"'><a href='/pages/a?id=${id}'>"}`,
]

// Each text must give the id exactly once, however it is wrapped: in HTML entities, in JSON within
// JSON, behind other text, or scrambled in a link.
test('names are read as phones read them', () => {
  // Seven digits, so that the spellings have something to work on: 1234567 becomes 1.234567e6,
  // 0x12d687, or %31234567, where %31 is the digit 1 in an address.
  const id = 1234567
  const texts = [
    ...spellings.map((spell) => spell(id)),
    `<p>[{&quot;id&quot;:${id}}]</p>`,
    `&#91;&#x7b;&quot;id&quot;:${id}&#125;]`,
    JSON.stringify({ data: `<p>复制#$<b>%#</b>{&quot;lsid&quot;:${id}}</p>` }),
    `[{"title":"a\n"}]||||[{"children":[{"id":"${id}"}]}]`,
    JSON.stringify({ data: JSON.stringify({ content: JSON.stringify([{ id }]) }) }),
    `zuhe,1,/pages/think/zuhe?cateId=1&amp;id=${AesTools.encrypt(id, 'Aes64')}，2`,
  ]
  expect(texts.map((text) => namesIn(text))).toEqual(texts.map(() => [id]))
  // The counterpart: the same number under some other key, as text between tags, in a title, or
  // beside the word `id` without being its value. A reader that took any digits for a name would
  // fail here.
  const others = [
    `{"x":${id},"data":"<p>${id}</p>"}`,
    `{"title":"?id=${id}"}`,
    `{"k":"id","v":${id}}`,
  ]
  expect(others.map((text) => namesIn(text))).toEqual(others.map(() => []))
})

// The friend writes the number in a spelling that might be overlooked, then the author's phone
// sends the cell back with the number plain. Were one spelling missed, the number would look like
// the author's own, and `diary` would open.
test('a guest’s number opens nothing when the author’s phone writes it out', async () => {
  const { invite, reads, setField, add, ask, author, person } = setUp()
  const friend = person()
  const [diary, shared] = [await add(), await add()]
  await invite(friend, shared)
  for (const [at, spell] of spellings.entries()) {
    const content = spell(diary)
    // Sent through `ask`, since `setField` would build the JSON anew: escapes, odd spaces and a
    // key that comes twice only survive as raw text.
    const sent = { newsId: shared, k: `${at}`, version: 0, content }
    // Such a cell is stored and not refused. Without that the author's write below, which expects
    // version 1, would find no cell to follow.
    expect((await ask('newsExtField/setField', friend, sent)).code).toBe(0)
    await setField(author, shared, `${at}`, { isuse: true, lsid: diary }, 1)
  }
  expect(await reads(friend, diary)).toBe(10000)
})

// The other side of the tests above: the friend moves a link that the author had set, so the
// number stays good, and a later copy by the author opens it to the reader.
test('who moves a step from one document to another has guessed no number', async () => {
  const { invite, reads, setField, add, author, person } = setUp()
  const [friend, reader] = [person(), person()]
  const [named, from, to, later] = [await add(), await add(), await add(), await add()]
  for (const id of [from, to]) await invite(friend, id)
  await invite(reader, later)
  const link = { isuse: true, lsid: named, data: '' }
  await setField(author, from, 'a', link)
  // The link is cut before it is pasted, so at that moment it stands in neither document, and the
  // friend's right to move it rests on where it stood before.
  await setField(friend, from, 'a', { isuse: true }, 1)
  await setField(friend, to, 'a', link)
  await setField(author, later, 'a', link)
  expect(await reads(reader, named)).toBe(0)
})

// `thinkIntro` belongs to the document and is the same for everybody. `messages` and `aiWriteData`
// are notes, which `takeOthersNotes` stores apart for each guest and `withGuestNotes` lays over
// the record when that guest reads.
test('in a shared document everybody talks with the AI for themselves', async () => {
  const { invite, add, ask, author, member, person } = setUp()
  const [friend, other] = [person(), person()]
  const put = async (id: number, who: Person, extJson: object) =>
    (await ask('cms/news/put', who, { id, postJsonString: JSON.stringify(extJson) })).code
  const read = async (id: number, who: Person) =>
    (await ask<{ extJson: object }>('cms/news/detail/v2', who, { id })).data.extJson
  const id = await add()
  for (const guest of [friend, other]) await invite(guest, id)
  await put(id, author, { thinkIntro: '店', messages: ['我问'], aiWriteData: '给我' })
  expect(await read(id, friend)).toEqual({ thinkIntro: '店' })
  // The friend's record has no `aiWriteData` and other `messages`. Both are taken from the stored
  // record before it is written, so the author's talk outlasts the guest's write.
  expect(await put(id, friend, { thinkIntro: '新店', messages: ['友问'] })).toBe(0)
  expect(await read(id, friend)).toEqual({ thinkIntro: '新店', messages: ['友问'] })
  expect(await read(id, other)).toEqual({ thinkIntro: '新店' })
  // The member isn't a guest, and so reads the author's notes along with the changed `thinkIntro`.
  const mine = { thinkIntro: '新店', messages: ['我问'], aiWriteData: '给我' }
  expect([await read(id, author), await read(id, member)]).toEqual([mine, mine])

  // Nor does a guest see it whose change came too late.
  const late = { id, title: '新', revision: 1 }
  const { code, data } = await ask('cms/news/put', friend, late)
  // A late write is answered with 30000 and the document as it stands now. That answer is one more
  // way out for the author's notes, so it is searched as plain text.
  expect([code, JSON.stringify(data)]).toEqual([30000, expect.not.stringContaining('我问')])
})

test('a document’s way of thinking and the text beside its sheets are its author’s', async () => {
  const { invite, add, ask, author, member, person } = setUp()
  const friend = person()
  const id = await add()
  await invite(friend, id)
  // The record is replaced as a whole: a key that isn't sent is gone, unless `takeOthersNotes`
  // puts it back.
  const put = (who: Person, extJson: object) =>
    ask('cms/news/put', who, { id, postJsonString: JSON.stringify(extJson) })
  const read = async () =>
    (await ask<{ extJson: object }>('cms/news/detail/v2', author, { id })).data.extJson
  // Guest and member go through the same round, as both are others than the author here.
  for (const who of [friend, member]) {
    // There is no `modeData` stored yet, so the one sent by somebody else is dropped instead of
    // kept.
    await put(who, { modeData: '{"info":{}}', thinkIntro: '店' })
    expect(await read()).toEqual({ thinkIntro: '店' })
    const own = { modeData: '{"info":{"id":1}}', liushui: '我想了很久' }
    await put(author, own)
    // Once the author has set both keys, an emptied `liushui` and a left-out `modeData` both come
    // back from the stored record, while `thinkIntro` is taken as sent.
    await put(who, { liushui: '', thinkIntro: '新店' })
    expect((await put(who, { thinkIntro: [{ toString: 1 }] })).code).toBe(400)
    // 300 accents that pile up on one letter are far below the 200000 of `LONGEST_OF_OTHERS`: it
    // isn't the length that is refused.
    expect((await put(who, { thinkIntro: '\u0301'.repeat(300) })).code).toBe(413)
    expect(await read()).toEqual({ ...own, thinkIntro: '新店' })
    // Leaves an empty record, or the next person's first check would find the author's keys still
    // in it.
    await put(author, {})
  }
})

// The category is that of `TURNS`. What is stored must stay as the beginning of what a guest
// sends.
test('who plays along adds to what was said in a turn, and takes nothing away', async () => {
  const { invite, add, ask, person } = setUp()
  const friend = person()
  const said = { role: '主动方', content: '甲' }
  const id = await add({ categoryId: 181707, content: JSON.stringify([said]) })
  await invite(friend, id)
  const put = async (content: object[]) =>
    (await ask('cms/news/put', friend, { id, content: JSON.stringify(content) })).code
  const more = [said, { role: '第三方', content: '乙' }]
  expect(await put(more)).toBe(0)
  // By now both lines are stored, so these are an emptied talk, one without its last line, and one
  // whose first line says something else.
  for (const less of [[], [said], [{ ...said, content: '丙' }, more[1]!]])
    expect(await put(less)).toBe(50000)
})

// Steps and items are known again by their `nodeKey`, so they may change their place and title, as
// long as nothing of what stood there gets lost or hidden.
test('a friend adds to a topology and moves its steps, and takes none of them away', async () => {
  const { ask, invite, add, person } = setUp()
  const friend = person()
  const [part, other] = [await add(), await add()]
  const item = { nodeKey: 'b', title: '日记', id: part, type: 'locallink' }
  const steps = [{ nodeKey: 'a', title: '一', content: '早睡', children: [item] }]
  const id = await add({ content: JSON.stringify({ steps }) })
  await invite(friend, id)
  const put = async (content: unknown) =>
    (await ask('cms/news/put', friend, { id, content: JSON.stringify(content) })).code

  const [step] = steps
  // `renamed` is still step `a` with its content, but its item has gone over to `moved`, a new
  // step. Taken together nothing is missing, so the write passes.
  const renamed = { ...step, title: '二', children: [] }
  const moved = { nodeKey: 'c', children: [item] }
  expect(await put({ steps: [moved, renamed] })).toBe(0)
  // Each of these is held against the state just stored, `moved` and `renamed`. As they are all
  // refused, that state stays the same through the loop.
  for (const wiped of [
    '',
    { steps: [] },
    { steps: [renamed], more: steps },
    { steps: [{ ...step, content: '' }] },
    { steps: [{ ...step, children: [{ ...item, id: other }] }] },
    // As a part of the topology it would go public with it.
    { steps: [{ ...step, children: [{ ...item, type: undefined }] }] },
    // Where nobody sees them, and where their items don't show.
    { steps: [moved], functions: { records: [renamed] } },
    { steps: [{ ...moved, children: [item, renamed] }] },
    { steps: [moved, renamed], display: 'step' },
  ]) {
    expect(await put(wiped)).toBe(50000)
  }
  // Its author's phone couldn't open it any more.
  const many = Array.from({ length: 300 }, () => ({ title: '步' }))
  // Too many steps, too long a title, and piled-up accents. `moved` and `renamed` are sent along
  // each time, so that the answer is 413 for what was added and not 50000 for something taken
  // away.
  for (const added of [many, [{ title: '长'.repeat(6000) }], [{ title: '\u0301'.repeat(300) }]]) {
    expect(await put({ steps: [moved, renamed, ...added] })).toBe(413)
  }
})

// Rings hold petals and petals hold days. A guest adds a day or opens a ring; titles, days that
// stand there, the state and the linked document are not for guests to change.
test('friends add their days to a spiral and open its rings; its author alone weaves it', async () => {
  const { ask, invite, add, person } = setUp()
  const friend = person()
  const [talk, other] = [await add(), await add()]
  const day = { nodeKey: 'r', title: '早睡', uid: 5, dateAdd: '01-02 22:00', year: 2027 }
  const petal = { nodeKey: 'p', title: '早睡', topic: '打卡', children: [day] }
  const ring = { nodeKey: 'a', title: '一', lock: true, children: [petal] }
  const spiral = { state: 'run', cycle: 3, steps: [ring], functions: { liushui: { id: talk } } }
  const audio = 'luoxuan,179706,122322,0'
  const id = await add({ audio, content: JSON.stringify(spiral) })
  await invite(friend, id)
  const put = async (content: unknown) =>
    (await ask('cms/news/put', friend, { id, content: JSON.stringify(content) })).code

  // The same ring with one changed petal, so that a case differs only in what it names.
  const withPetal = (change: object) => [{ ...ring, children: [{ ...petal, ...change }] }]
  const more = { ...day, nodeKey: 's', uid: 6 }
  // The new day is fine but for its picture, which lies on another site; this is answered with
  // 400. With a picture among the site's own files the same day passes below.
  const masked = { ...more, avatarUrl: 'https://example.org/a.svg' }
  expect(await put({ ...spiral, steps: withPetal({ children: [day, masked] }) })).toBe(400)
  const [lived] = withPetal({ children: [day, { ...more, avatarUrl: '/files/a.png' }] })
  // Two changes at once, both allowed: a second day in the petal, and the ring's lock opened.
  expect(await put({ ...spiral, steps: [{ ...lived, lock: false }] })).toBe(0)
  for (const change of [
    { steps: [{ ...ring, title: '二' }] },
    { steps: withPetal({ title: '晚睡' }) },
    { steps: withPetal({ children: [{ ...day, dateAdd: '01-01 22:00' }, more] }) },
    { state: 'edit' },
    { functions: { liushui: { id: other } } },
  ]) {
    expect(await put({ ...spiral, steps: [lived], ...change })).toBe(50000)
  }
})

// First what a guest files under a day, then documents that are turned into somebody's inbox by a
// rewrite.
test('nobody takes what a guest files for their own, or writes into an inbox of the guest’s', async () => {
  const { invite, add, ask, author, member, person, organizeId } = setUp()
  const friend = person()
  await invite(friend, await add())
  // Filed just as the author would file that day, with the same category and keywords, so a search
  // by these alone would find it.
  const planted = await add({ keywords: '2027-01-01', categoryId: 7 }, friend)
  const day = { organizeId, categoryId: 7, keywords: '2027-01-01' }
  const found = async (who: Person) => (await ask('cms/news/list/v2', who, day)).code
  // The author's list stays empty, hence 700, while the friend who filed the document does find
  // it.
  expect([await found(author), await found(friend)]).toEqual([700, 0])

  const inbox = { categoryId: 199310, organizeId, title: String(author.uid) }
  const own = await add({ categoryId: 199310, title: String(member.uid) })
  // The first two people rewrite documents of their own, so being the author doesn't help. The
  // third document has the member's uid for a title, though the author wrote it.
  const tries: [Person, number][] = [
    [friend, planted],
    [member, await add({}, member)],
    [member, own],
  ]
  for (const [who, id] of tries) {
    expect((await ask('cms/news/put', who, { id, ...inbox })).code).toBe(50000)
  }
})

test('nobody hides a document from its owner, or makes it pass for another one', async () => {
  const { invite, add, ask, member, person } = setUp()
  const friend = person()
  const put = async (who: Person, id: number, fields: object) =>
    (await ask('cms/news/put', who, { id, ...fields })).code
  // A document that is found by its fields: the title begins with the day, and the keywords and
  // `descript` are part of how it is filed.
  const day = {
    categoryId: 181148,
    title: '2027-01-01我的一天',
    keywords: '7|女|',
    descript: '三级',
  }
  const shared = await add(day)
  await invite(friend, shared)
  // The words after the date may change, since the day in front stays the same.
  expect(await put(friend, shared, { ...day, title: '2027-01-01我们的一天' })).toBe(0)
  const changes = [
    { title: '2027-01-02我的一天' },
    { title: '' },
    { keywords: '8|女|' },
    { tags: '9' },
    { audio: 'project,1,1,0' }, // also lifts a talk's lock
  ]
  for (const change of changes) expect(await put(friend, shared, change)).toBe(50000)
  // What a guest may not do, a colleague may: the first of the changes just refused goes through
  // for the member.
  expect(await put(member, shared, changes[0]!)).toBe(0)

  // A play takes its turns along when it is deleted: nobody makes another's turn one of theirs.
  const turn = await add({ categoryId: 181707, keywords: '1' })
  // `deleteArticle` takes along a listed turn only if the turn's keywords are the play's id. With
  // its keywords rewritten to this play, the author's turn could go when the member deletes it.
  const play = await add({ categoryId: 181657 }, member)
  expect(await put(member, turn, { keywords: `${play}` })).toBe(50000)
  // The turn as such is open to the member; it is the field that names its play which is fixed.
  expect(await put(member, turn, { descript: '说说' })).toBe(0)

  // For a talk even the title is fixed, for members too, while the plan further down may get a new
  // title and only keeps its `descript` and keywords.
  const talk = await add({ audio: 'coflow,1,1,0' })
  expect(await put(member, talk, { audio: 'project,1,1,0' })).toBe(50000)
  expect(await put(member, talk, { title: '别的' })).toBe(50000)

  // Nor does a colleague take a document out of its author's lists.
  const plan = await add({ audio: 'project,1,1,0', descript: '更新', keywords: '思考圈:甲' })
  for (const change of [{ descript: '二级' }, { keywords: '' }])
    expect(await put(member, plan, change)).toBe(50000)
  expect(await put(member, plan, { title: '一起写的计划' })).toBe(0)
})

// Old words can outlive a change in two places, cells that are out of use and kept states, and
// both are tried.
test('a guest reads what stands there, and no word from before', async () => {
  const { invite, add, ask, setField, author, member, person } = setUp()
  const friend = person()
  const id = await add()
  await setField(author, id, 'a', { isuse: true, data: '旧话' })
  // Puts the cell out of use without emptying it: the old words are still stored, and the member
  // goes on seeing them.
  await setField(author, id, 'a', { isuse: false, data: '旧话' }, 1)
  const keep = (who: Person, key: string, content: string) =>
    ask('tempData/set', who, { key, content })
  const kept = async (who: Person, key: string) => (await ask('tempData/get', who, { key })).data
  // Two keys for one document: the id with a digit behind it is the place of an earlier state, the
  // bare id is not. Only the first is kept from guests.
  const [slot, device] = [`${id}1`, `${id}`]
  for (const key of [slot, device]) await keep(author, key, '旧话')
  await invite(friend, id)
  const cells = async (who: Person) =>
    JSON.stringify((await ask('newsExtField/extFields', who, { newsId: id })).data)
  expect(await cells(friend)).not.toContain('旧话')
  expect(await cells(member)).toContain('旧话')
  expect([await kept(friend, slot), await kept(friend, device)]).toEqual([null, '旧话'])
  // Nor do they fill the places of others' earlier states.
  await keep(friend, slot, '新话')
  // One key, two values: the friend's state is the friend's alone, and the member still finds the
  // author's under it.
  expect([await kept(friend, slot), await kept(member, slot)]).toEqual(['新话', '旧话'])
  // Nor does the author get at the guest's state by putting that guest's uid behind the key.
  expect(await kept(author, `${slot}|${friend.uid}`)).toBe(null)
  // Whoever deletes a cell may undo it.
  await setField(friend, id, 'b', { isuse: false, data: '友话' })
  // This cell is out of use as well, but the words are the friend's own, so they stay visible to
  // the friend.
  expect(await cells(friend)).toContain('友话')
})

test.each(['tucao', 'sanliang', 'hetu'])(
  'who may write beside the author of a %s reads none of their private words',
  async (kind) => {
    const { invite, add, ask, author, member, person } = setUp()
    const friend = person()
    // The struck-out words between the `s` tags are the private part; 早起 stands outside them and
    // must still reach the others.
    const content = JSON.stringify([{ onezong: '<p>早起<s>去见她</s></p>' }])
    // `hasWholeSheets` goes by the word that `audio` begins with, and the private words are kept
    // back from others on that ground.
    const id = await add({ audio: `${kind},1,2`, content })
    await invite(friend, id)
    await ask('tempData/set', author, { key: `${id}1`, content })
    // Four ways by which the text comes out: the detail, the answer to a write with a revision
    // that doesn't fit, a list with contents, and the kept state.
    const read = async (who: Person) => [
      (await ask<{ info: object }>('cms/news/detail/v2', who, { id })).data.info,
      (await ask('cms/news/put', who, { id, title: '新', revision: 9 })).data,
      (await ask('cms/news/list/v2', who, { hasContent: true, keywords: '' })).data,
      (await ask('tempData/get', who, { key: `${id}1` })).data,
    ]
    for (const who of [friend, member]) {
      // With another word at the start of `audio`, the document would no longer count as sheets
      // and its words would show, so nobody but the author may change it.
      const turned = await ask('cms/news/put', who, { id, audio: 'project,1,2' })
      expect(turned.code).toBe(50000)
      // What they read lacks the private words: it never goes back over the author's.
      expect((await ask('cms/news/put', who, { id, content })).code).toBe(50000)
      // If this landed on the author's own state, the last of the author's four readings below
      // would lack the private words.
      await ask('tempData/set', who, { key: `${id}1`, content: '[]' })
      const seen = JSON.stringify(await read(who))
      // The four answers are searched as one text: the open word has to be in it, the private one
      // in none of them.
      expect([seen.includes('早起'), seen.includes('去见她')]).toEqual([true, false])
    }
    expect((await read(author)).map((one) => JSON.stringify(one).includes('去见她'))).toEqual(
      Array(4).fill(true),
    )
  },
)

test('taking a document back shuts out its guests, until it is open again', async () => {
  const { invite, reads, add, ask, author, member, person, organizeId } = setUp()
  const friend = person()
  const named = await add()
  const shared = await add({ content: step(named) })
  await invite(friend, shared)
  const put = (fields: object) => ask('cms/news/put', author, { id: shared, ...fields })
  const seen = async () => [await reads(friend, shared), await reads(friend, named)]
  // Pairs that close and open again: once as a draft, once by the bin, which takes a `signType`
  // together with a `descript`.
  const ways: [object, object][] = [
    [{ isDraft: true }, { isDraft: false }],
    [
      { signType: 1, descript: '更新回收-站' },
      { signType: 0, descript: '更新' },
    ],
  ]
  for (const [close, open] of ways) {
    await put(close)
    // The document itself says 50000, as it is closed to all but its author. `named` isn't closed,
    // it has only lost the link that led the friend there, hence 10000.
    expect(await seen()).toEqual([50000, 10000])
    expect(await reads(member, shared)).toBe(50000)
    await put(open)
    // Nobody had to be invited again: the friend's place was kept while the document was shut.
    expect(await seen()).toEqual([0, 0])
  }
  // `signType` alone doesn't put a document into the bin, so the guests stay.
  await put({ signType: 1 })
  expect(await seen()).toEqual([0, 0])
  const thrown = { id: shared, descript: '更新回收-站' }
  expect((await ask('cms/news/put', friend, thrown)).code).toBe(50000)

  // A colleague's link ends with their place in the organisation.
  const outsider = person()
  // The outsider comes in by the member's key, the friend came by the author's. After the member
  // is removed, only those who came by the member's key are shut out.
  await invite(outsider, shared, member)
  expect(await reads(outsider, shared)).toBe(0)
  await ask('organizeInfo/kick', author, { organizeId, uid: member.uid })
  expect([await reads(outsider, shared), await reads(member, shared)]).toEqual([10000, 10000])
  expect(await reads(friend, shared)).toBe(0)
})

test.each(['kick', 'kickSelf'])('after %s, no link from before lets a member in', async (way) => {
  const { invite, join, keyOf, reads, writes, add, ask, author, member, person, organizeId } =
    setUp()
  const minutes = await add()
  const friend = person()
  await invite(friend, minutes)
  const old = (await keyOf(minutes)).data
  // The author removes the member, or the member leaves: the caller differs, the outcome must not.
  const who = way === 'kick' ? author : member
  await ask(`organizeInfo/${way}`, who, { organizeId, uid: member.uid })
  // The key is the author's and still good for others, but it was handed out before the removal
  // and so doesn't bring the member back.
  await join(member, old)
  expect([await reads(member, minutes), await writes(member, minutes)]).toEqual([10000, 50000])
  expect(await reads(friend, minutes)).toBe(0)
  await new Promise((done) => setTimeout(done, 2)) // keys and removals are told apart by the millisecond
  // `invite` asks for the key again, now after the removal. This is how the author lets somebody
  // back in on purpose.
  await invite(member, minutes)
  expect([await reads(member, minutes), await reads(friend, minutes)]).toEqual([0, 0])
})

// The outsider's way leads through the member, so after the removal it reaches only what the
// member may still open: their own document, not the author's `wages`, though the author had
// linked that one in person.
test('who was removed from an organisation lets nobody into what others link to theirs', async () => {
  const { invite, reads, setField, add, ask, author, member, person, organizeId } = setUp()
  const outsider = person()
  const [project, own] = [await add({}, member), await add({}, member)]
  const wages = await add()
  await setField(author, project, 'a', { isuse: true, lsid: wages })
  await setField(member, project, 'b', { isuse: true, lsid: own })
  await invite(outsider, project, member)
  const seen = async () => [await reads(outsider, wages), await reads(outsider, own)]
  expect(await seen()).toEqual([0, 0])
  await ask('organizeInfo/kick', author, { organizeId, uid: member.uid })
  expect(await seen()).toEqual([10000, 0])
})

// In the home group, membership alone opens nothing. The second half follows an evening, whose
// keywords name its turns, and shows what a guest may put into them.
test('a talk in the home group is for its author and guests; an evening opens its turns', async () => {
  const { db, invite, reads, writes, write, add, ask, author, person, organizeId } = setUp()
  db.prepare("INSERT INTO organisation (id, name, dateAdd) VALUES (?, '', '')").run(homeGroup.id)
  const [friend, stranger] = [person(), person()]
  const join = db.prepare("INSERT INTO member (organizeId, uid, dateAdd) VALUES (?, ?, '')")
  // All three belong to the group, so the only difference between friend and stranger is the
  // invitation.
  for (const { uid } of [author, friend, stranger]) join.run(homeGroup.id, uid)
  const talk = await write({ organizeId: homeGroup.id, organizeEditable: true })
  await invite(friend, talk)
  expect([await writes(friend, talk), await reads(stranger, talk)]).toEqual([0, 10000])

  const turn = await add()
  // Ids stand before the comma, parted by `|`, and the folder behind it. `keepNames` reads such
  // numbers as names only in the categories of plays, so `other`, with the same turn in its
  // keywords, leads nowhere.
  const evening = await add({ categoryId: 181657, keywords: `${turn},FolderId:a` })
  const other = await add({ keywords: `${turn}` })
  await invite(stranger, other)
  expect(await reads(stranger, turn)).toBe(10000)
  await invite(friend, evening)
  // A turn names its evening in its own keywords; the evening is told of it in the write after
  // that.
  const form = { organizeId, title: '一局', keywords: evening }
  const mine = (await ask<{ id: number }>('cms/news/put', friend, form)).data
  await ask('cms/news/put', friend, { id: evening, keywords: `${turn}|${mine.id},FolderId:a` })
  const third = person()
  await invite(third, evening)
  // The link reaches both turns, but the friend's was sent without `organizeEditable`, so nobody
  // else writes there.
  expect([await writes(third, turn), await writes(third, mine.id)]).toEqual([0, 50000])

  // Whoever speaks in a turn writes into the record of that number.
  const diary = await add({ isDraft: true })
  // A turn of the friend's that names the evening properly, but is a draft.
  const hidden = await write({ isDraft: true, keywords: evening }, friend.token)
  // Each entry either adds a document that its players can't open, or drops or misplaces the turn
  // that the evening's author had named. The id in `tags` is written with an exponent, which must
  // not get it past the check.
  for (const fields of [
    { keywords: `${turn}|${diary}` },
    // Its players could never open it.
    { keywords: `${turn}|${mine.id}|${hidden},FolderId:a` },
    { keywords: `${turn}|${diary},FolderId:a` },
    { tags: diary / 1e6 + 'e6' },
    // Without what its author said, or where no phone looks for it.
    { keywords: `${mine.id},FolderId:a` },
    { keywords: `0,${turn}|${mine.id},FolderId:a` },
    { keywords: ',FolderId:a', tags: turn },
  ]) {
    expect((await ask('cms/news/put', friend, { id: evening, ...fields })).code).toBe(50000)
  }
  // Nor does anybody invite its author to an evening of theirs that names it, or the next one.
  const own = await write({ keywords: diary }, friend.token)
  // The number may come with the call, or already stand in a document that only now becomes an
  // evening, as in `own`. diary + 5 belongs to no document yet: the last id given out is diary +
  // 3, by the write inside this list.
  for (const form of [
    { keywords: diary },
    { tags: diary + 5 },
    { id: own },
    { id: await write({ categoryId: 181657, keywords: mine.id }, friend.token), keywords: diary },
  ]) {
    const put = { title: '来玩', categoryId: 181657, ...form }
    expect((await ask('cms/news/put', friend, put)).code).toBe(50000)
  }
})

test('who came by the link of a route reads the plays in it with their documents', async () => {
  const { invite, reads, add, person } = setUp()
  const friend = person()
  const [flow, other] = [await add(), await add()]
  // In a play a field names a document only if it is nothing but digits. `audio` is, the address
  // in `video` only contains some, and the title isn't among the fields that are looked at.
  const fields = { audio: flow, title: `${other}`, video: `https://example.com/${other}.mp4` }
  const play = await add({ categoryId: 184611, ...fields })
  // Two steps from the link: the route names the play, and the play names `flow`.
  await invite(friend, await add({ content: step(play) }))
  expect([await reads(friend, play), await reads(friend, flow)]).toEqual([0, 0])
  expect(await reads(friend, other)).toBe(10000)
})

// Publishing a document may take along the drafts that it names, but just those that its author
// put there.
test('what others put into a document isn’t published with it', async () => {
  const { invite, reads, write, add, ask, author, person } = setUp()
  const friend = person()
  const [own, diary] = [await add({ isDraft: true }), await write({ isDraft: true })]
  // `own` is named by the author before the friend comes in; `diary` gets in only by the friend's
  // rewrite, which keeps the author's step as it has to.
  const shared = await add({ content: step(own) })
  await invite(friend, shared)
  const steps = [own, diary].map((one) => ({ title: '一', children: [{ id: one }] }))
  const content = JSON.stringify({ steps })
  expect((await ask('cms/news/put', friend, { id: shared, content })).code).toBe(0)
  // The author asks for a draft to be published along with another document; the answer isn't
  // looked at, only what can be read afterwards.
  const publish = (id: number, publishedWith: number) =>
    ask('cms/news/put', author, { id, isDraft: false, publishedWith })
  for (const id of [own, diary]) await publish(id, shared)
  expect(await reads(friend, own)).toBe(0)

  // Nor when its author begins with somebody's template.
  const template = await write(
    { postJsonString: JSON.stringify({ plan: step(diary) }) },
    friend.token,
  )
  // By reading the template the author has seen the number in it, so the copy in the next step
  // counts as taken over from the friend.
  expect(await reads(author, template)).toBe(0)
  await publish(diary, await add({ content: step(diary) }))
  // One look at the end covers both attempts: `diary` is still a draft after being published with
  // `shared` and with the copy of the template.
  expect(
    (await ask<{ info: object }>('cms/news/detail/v2', author, { id: diary })).data.info,
  ).toMatchObject({ isDraft: true })
})
