/*
 * Tests articles through the HTTP operations: storing, rights, listing, banned words, counters,
 * squares, badges, tenants, favourites and names. Each test starts from its own testTown, which
 * supplies the people, their tokens and a write helper, so nothing carries over between tests.
 * Rows are put straight into the database where a test needs categories, pages or dates that it
 * must control. Most checks compare answer codes or titles, and titles are chosen so that a
 * failure shows which article was meant.
 */
import { expect, test } from 'vitest'
import { homeGroup } from '../../src/settings/deployment.ts'
import { insertArticle } from '../articles/articles.ts'
import { sql } from '../db.ts'
import { testTown } from '../testing.ts'

/**
 * content is optional because a list leaves it out unless hasContent is sent.
 */
interface Listed {
  result: { id: number; title: string; content?: string }[]
  totalRow: number
}

const list = '/7/cms/news/list/v2'
const put = '/7/cms/news/put'
const detail = '/7/cms/news/detail/v2'

test('a rewrite changes only the fields sent, and texts come back as stored', async () => {
  const { call, author, write } = testTown()
  // In the inner object "z" stands before "b" on purpose: the text is compared below as a string,
  // so a store that sorted keys would fail, which toEqual wouldn't notice.
  const extJson = '{"应变矩阵":"0","打卡":"1","a":{"z":1,"b":[1,2]}}'
  const id = await write({
    title: " '); DROP TABLE article; -- ",
    content: ' ',
    descript: '&lt;更新&gt;\r\n',
    isDraft: true,
    paixu: -1700000000,
    pics: '/a.png,/b.png',
    postJsonString: extJson,
  })
  // The first article of a fresh database gets this id, so the numbering starts at a fixed value
  // and not at 1.
  expect(id).toBe(3900001)
  const read = () =>
    call<{ info: Record<string, unknown>; extJson: unknown }>(detail, { id, token: author.token })
  const before = (await read()).data
  expect(before.info).toMatchObject({
    uid: author.uid,
    title: " '); DROP TABLE article; -- ",
    content: ' ',
    descript: '&lt;更新&gt;\r\n',
    isDraft: true,
    paixu: -1700000000,
  })
  expect(JSON.stringify(before.extJson)).toBe(extJson)

  // uid and dateAdd are sent along but must have no effect: the comparison below allows only
  // revision, numberExt2 and dateUpdate to differ. dateUpdate is copied from the answer because
  // its value depends on the clock.
  await write({ id, numberExt2: 1, uid: 5, dateAdd: '2000-01-01' })
  const starred = (await read()).data
  expect(starred).toEqual({
    ...before,
    info: { ...before.info, revision: 2, numberExt2: 1, dateUpdate: starred.info.dateUpdate },
  })

  // An empty text and false count as values that were sent, so they overwrite, while the title
  // that is absent stays.
  await write({ id, descript: '', isDraft: false, postJsonString: '{"b":2}' })
  const { info, extJson: replaced } = (await read()).data
  expect([info.descript, info.isDraft, info.title]).toEqual(['', false, before.info.title])
  // The new JSON replaces the old object whole; merging would have left the keys of the first one.
  expect(replaced).toEqual({ b: 2 })
  expect((await call(put, { token: author.token, id, postJsonString: '{"b"' })).code).toBe(400)
  // An id that is no number must not pass for a missing one, or the call would create a new
  // article.
  expect((await call(put, { token: author.token, id: 'undefined' })).code).toBe(404)
})

test('who reads, writes and deletes which article', async () => {
  const { call, author, member, stranger, organizeId, write } = testTown()
  // The kinds differ in three things: whether the article is a draft, whether it lies in the
  // organisation, and whether members may edit it there. A draft stays closed to members even with
  // organizeEditable set.
  const kinds = {
    draft: { isDraft: true, organizeId, organizeEditable: true },
    shared: { isDraft: false, organizeId, organizeEditable: true },
    shown: { isDraft: false, organizeId, organizeEditable: false },
    open: { isDraft: false },
  }
  // For each kind: the codes of reading and of writing, for member, stranger and nobody.
  const expected = {
    draft: [50000, 50000, 50000, 50000, 50000, 2000],
    shared: [0, 10000, 10000, 0, 50000, 2000],
    shown: [0, 10000, 10000, 50000, 50000, 2000],
    open: [0, 0, 0, 50000, 50000, 2000],
  }
  // The order of the tokens is the order of the expected codes, three for reading and then three
  // for writing. In "shared" the member gets 0 both times, the stranger 10000 and 50000, and a
  // caller without a token 10000 and 2000.
  const tokens = [member.token, stranger.token, '']
  for (const [kind, fields] of Object.entries(kinds)) {
    const id = await write({ title: kind, categoryId: 5, ...fields })
    const codes = []
    // The calls run one after another so that the codes line up with the expected ones.
    for (const token of tokens) codes.push((await call(detail, { id, token })).code)
    for (const token of tokens) codes.push((await call(put, { id, token, video: 'x' })).code)
    expect([kind, codes]).toEqual([kind, expected[kind as keyof typeof expected]])
    // The right to edit doesn't include the right to delete: the member is refused even for
    // "shared". All four articles therefore still exist when the lists are read below.
    expect((await call('/7/cms/news/del', { id, token: member.token })).code).toBe(50000)
  }
  const seen = async (token: string) => {
    const { data } = await call<Listed>(list, { token, categoryId: 5, orderBy: 'older' })
    return data.result.map(({ title }) => title)
  }
  expect(await seen(author.token)).toEqual(['draft', 'shared', 'shown', 'open'])
  // "open" could be read by its id above, yet it is missing here: being readable and being listed
  // are separate rules.
  expect(await seen(member.token)).toEqual(['shared', 'shown'])
  expect((await call(put, { token: stranger.token, title: 'x', organizeId })).code).toBe(50000)
})

test('what strangers wrote is listed only where people publish for everybody', async () => {
  const { db, call, person, author, stranger, write } = testTown()
  // Category 1 is private and category 2 public. The articles below combine both with lying inside
  // or outside the home group.
  db.prepare('INSERT INTO category (id, isPublic) VALUES (1, 0), (2, 1)').run()
  const organizeId = homeGroup.id
  db.prepare("INSERT INTO organisation (id, name, dateAdd) VALUES (?, '公共家园', '')").run(
    organizeId,
  )
  const join = db.prepare("INSERT INTO member (organizeId, uid, dateAdd) VALUES (?, ?, '')")
  // Author and stranger both join the group, so what the stranger sees beyond a visitor comes from
  // membership alone.
  for (const { uid } of [author, stranger]) join.run(organizeId, uid)

  // The last article is inserted directly and has no uid. It is listed for everybody although its
  // category 1 isn't public.
  const ids = [
    await write({ title: '家事', categoryId: 1 }),
    await write({ title: '家园里的家事', categoryId: 1, organizeId }),
    await write({ title: '作品', categoryId: 2 }),
    await write({ title: '家园里的作品', categoryId: 2, organizeId }),
    insertArticle(db, { title: '站内文章', categoryId: 1 }),
  ]
  const seen = async (token: string, fields = {}) => {
    const { data } = await call<Listed | null>(list, { token, orderBy: 'older', ...fields })
    // A list without results has null as data, which becomes undefined here and is what
    // toBeUndefined checks.
    return data?.result.map(({ title }) => title)
  }
  expect(await seen('')).toEqual(['作品', '站内文章'])
  expect(await seen(person().token)).toEqual(['作品', '站内文章'])
  // Membership adds the group's article in the public category, but not the one in category 1.
  // Asking for the author's uid and that category by name, as the next call does, doesn't reveal
  // it either.
  expect(await seen(stranger.token)).toEqual(['作品', '家园里的作品', '站内文章'])
  expect(await seen(stranger.token, { uid: author.uid, categoryId: 1 })).toBeUndefined()
  expect(await seen(author.token)).toHaveLength(5)
  // Whoever has the link opens it all the same.
  expect((await call(detail, { id: ids[0]! })).code).toBe(0)
  // What its author threw away is nobody else's any more.
  await write({ id: ids[2]!, signType: 1, descript: '更新回收-站' })
  // The article thrown away was the only one a visitor saw in category 2, so just the one without
  // an author remains.
  expect(await seen('')).toEqual(['站内文章'])
})

test('list filters and orders', async () => {
  const { db, call, author, member } = testTown()
  // Categories 10, 11 and 12 form a chain of parent and child, and 20 stands apart. Only 10 is
  // public.
  sql(
    db,
    'INSERT INTO category (id, pid, isPublic) VALUES (10, 0, 1), (11, 10, 0), (12, 11, 0), (20, 0, 0)',
  ).run()
  // Writing past the operations lets each article have a fixed dateAdd. Titles are single letters,
  // so an expected result with its order fits in one short string.
  const add = (title: string, dateAdd: string, more = {}) =>
    insertArticle(db, { uid: author.uid, title, dateAdd, categoryId: 10, ...more })
  // A, B and C sit on the edges of 8 July: one second before it, its first second and its last.
  // The date filters below must tell them apart.
  add('A', '2024-07-07 23:59:59', { keywords: '3900012,50%', numberExt2: 1 })
  add('B', '2024-07-08 00:00:00', { categoryId: 12, descript: '更新', tags: '家庭,a_b' })
  add('C', '2024-07-08 23:59:59', { categoryId: 20, isDraft: 1, audio: 'zuhe,1,2,0' })
  // Whoever pins their own work doesn't lead everybody's.
  add('D', '2024-07-09 00:00:00', { categoryId: 11, paixu: -15, content: '正文 Plan' })
  // E belongs to another person and is the only one with "Plan" in its keywords; D has the word
  // only in its content. The search for "plan" must find E alone, whatever the case of the
  // letters.
  add('E', '2024-07-10 00:00:00', { uid: member.uid, paixu: -9, keywords: 'Plan' })

  // A category includes what lies below it: 10 gives E, D, B and A, 11 gives D and B, 12 only B.
  // Pages are cut after sorting, so page 2 of size 2 from EDCBA is CB. Both dates of a range are
  // included: 8 July to 8 July gives C and B, and without a begin A joins them.
  const cases: [Record<string, string | number | boolean>, string][] = [
    [{}, 'EDCBA'],
    [{ orderBy: 'newer' }, 'EDCBA'],
    [{ orderBy: 'older' }, 'ABCDE'],
    [{ orderBy: 'newer', page: 2, pageSize: 2 }, 'CB'],
    [{ page: 4, pageSize: 2 }, ''],
    [{ page: '1e308' }, ''],
    [{ categoryId: 10 }, 'EDBA'],
    [{ categoryId: 11 }, 'DB'],
    [{ categoryId: 12, title: '' }, 'B'],
    [{ categoryId: 0 }, ''],
    [{ categoryId: 'x' }, ''],
    [{ uid: author.uid }, 'DCBA'],
    [{ organizeId: 0 }, 'EDCBA'],
    [{ uid: 'undefined' }, ''],
    [{ uid: author.uid, numberExt2: 0 }, 'DCB'],
    [{ numberExt2: 1 }, 'A'],
    [{ numberExt2: '' }, 'EDCBA'],
    [{ descript: '更新' }, 'B'],
    [{ descript: ' ' }, ''],
    [{ audio: 'zuhe,1,2,0' }, 'C'],
    [{ isDraft: true }, 'C'],
    [{ isDraft: false, organizeEditable: false }, 'EDBA'],
    [{ organizeEditable: true }, ''],
    [{ keywordsLike: '3900012' }, 'A'],
    [{ keywordsLike: '%' }, 'A'],
    [{ tagsLike: 'a_b' }, 'B'],
    [{ titleLike: 'a' }, 'A'],
    [{ k: 'plan' }, 'E'],
    [{ k: "' OR 1=1 --" }, ''],
    [{ dateAddBegin: '2024-07-08', dateAddEnd: '2024-07-08' }, 'CB'],
    [{ dateAddEnd: '2024-07-08' }, 'CBA'],
    [{ orderBy: 'id; DROP TABLE article' }, 'EDCBA'],
    [{ orderBy: '__proto__' }, 'EDCBA'],
  ]
  // Unusable values split into two groups. A category "x" or uid "undefined" finds nothing, while
  // an empty numberExt2, organizeId 0 or an unknown orderBy leaves the plain list. "%" and "_"
  // must be taken literally in searches: "%" finds only A, whose keywords contain "50%", where a
  // wildcard would match more.
  for (const [filter, titles] of cases) {
    const answer = await call<Listed>(list, { token: author.token, ...filter })
    const found = answer.code === 0 ? answer.data.result.map(({ title }) => title).join('') : ''
    // An empty list answers 700 and not 0. The filter is part of both sides so that a failure
    // names its case.
    expect([filter, answer.code, found]).toEqual([filter, titles ? 0 : 700, titles])
  }
  const { data } = await call<Listed>(list, { token: author.token, pageSize: 2 })
  // totalRow counts all five matches although the page holds two.
  expect([data.totalRow, data.result[0]?.content]).toEqual([5, undefined])
  const full = await call<Listed>(list, { token: author.token, title: 'D', hasContent: true })
  expect(full.data.result[0]?.content).toBe('正文 Plan')
})

test('banned words are refused where others could read them', async () => {
  const { db, call, author, write, organisation, organizeId } = testTown()
  sql(db, "INSERT INTO bannedWord VALUES ('赌博网站'), ('代考')").run()
  const text = { title: '计划', content: '<p>代考，赌博网站</p>' }
  // The refusal names each banned word that was found, not just the first one met.
  const refused = { code: 40001, msg: '内容含有违法违规内容', data: ['代考', '赌博网站'] }
  expect(await call(put, { token: author.token, ...text })).toEqual(refused)
  const id = await write({ ...text, isDraft: true })
  expect(id).toBeGreaterThan(0)
  // Only id and isDraft are sent, so the check has to look at the stored title and content;
  // looking at the sent fields alone would let the draft through.
  expect(await call(put, { token: author.token, id, isDraft: false })).toEqual(refused)
  const answer = await call<{ info: { isDraft: boolean } }>(detail, { id, token: author.token })
  // The refused call must leave the stored article as it was, still a draft.
  expect(answer.data.info.isDraft).toBe(true)
  // So is what lies in an organisation without other members, until it is moved to others.
  const alone = await write({ ...text, organizeId: organisation(author.uid) })
  expect(alone).toBeGreaterThan(0)
  // Moving counts as publishing: the text hasn't changed, but it would now have other readers.
  expect(await call(put, { token: author.token, id: alone, organizeId })).toEqual(refused)
})

test('comments, likes and views are counted', async () => {
  const { call, author, stranger, write } = testTown()
  const id = await write({ title: '公开' })
  const { token } = stranger
  const added = await call<{ id: number }>('/kestweb/comment/add', {
    token,
    refId: id,
    type: 3,
    pid: 0,
    content: '<b>好</b>',
  })
  await call('/kestweb/cms/news/useful', { token, id, isUseful: true })
  // Reading counts as a view, so the two calls of this helper account for the two views expected
  // at the end.
  const read = async () => {
    const answer = await call<{ info: object }>(detail, { id, token })
    return answer.data.info
  }
  expect(await read()).toMatchObject({ commentNumber: 1, usefulNumber: 1 })
  expect(await call('/kestweb/comment/list', { refId: id, type: 3 })).toMatchObject({
    data: {
      result: [{ uid: stranger.uid, content: '<b>好</b>', commentUserInfo: { nick: '测试' } }],
    },
  })
  const del = (by: string) => call('/kestweb/comment/del', { token: by, id: added.data.id })
  // Writing the article gives no right over comments under it; the author is refused and the
  // comment's own writer succeeds. The refusal comes first, while the comment still exists.
  expect((await del(author.token)).code).toBe(10000)
  expect((await del(token)).code).toBe(0)
  // The same call as before, with isUseful true again, takes the like back: usefulNumber goes from
  // 1 to 0.
  await call('/kestweb/cms/news/useful', { token, id, isUseful: true })
  expect(await read()).toMatchObject({ commentNumber: 0, usefulNumber: 0, views: 2 })
})

test('who may publish into a square stands on its page', async () => {
  const { db, call, author, stranger, write } = testTown()
  // Category 3 lies in square 2, which points to page 77, and category 5 lies in square 4, which
  // doesn't. Category 1 is above both and is no square.
  db.exec(`INSERT INTO category (id, pid, type, key) VALUES
    (1, 0, '', ''), (2, 1, 'square', '77'), (3, 2, '', ''), (4, 1, 'square', ''), (5, 4, '', '')`)
  // The page names the author's uid in its running text, and that mention is what grants the
  // right.
  db.prepare("INSERT INTO page (key, title, content) VALUES (77, '', ?)").run(`老师 ${author.uid}`)
  const [mine, theirs] = [await write({ title: 'a' }), await write({ title: 'b' }, stranger.token)]
  const move = async (id: number, categoryId: number, { token }: { token: string }) =>
    (await call('/7/cms/news/put', { token, id, categoryId })).code
  expect(await move(mine, 3, author)).toBe(0)
  // The stranger isn't named on page 77 and is refused in category 3, but gets into category 5,
  // whose square doesn't depend on that page.
  expect(await move(theirs, 3, stranger)).toBe(50000)
  expect(await move(theirs, 5, stranger)).toBe(0)
  // Whoever lost the right still writes in what stands there, and takes it back.
  db.prepare("UPDATE page SET content = '' WHERE key = 77").run()
  // With the page emptied, the article already in category 3 may be saved there again and may
  // leave for 1. Coming back is a new entry and is refused, so the order of these three moves
  // matters.
  expect(await move(mine, 3, author)).toBe(0)
  expect(await move(mine, 1, author)).toBe(0)
  expect(await move(mine, 3, author)).toBe(50000)
})

test('works bear the badge that their author has, and nobody speaks for the site', async () => {
  const { db, call, author, write } = testTown()
  // Category 102512 may exist already, hence the OR IGNORE. Category 9 is its child, so the rule
  // is tried below the category as well as in it.
  db.exec('INSERT OR IGNORE INTO category (id, pid) VALUES (102512, 0), (9, 102512)')
  const badge = { audio: 'true', status2: 2 }
  // Two ways lead to a badge: one article is created in the category, the other claims its badge
  // outside and is moved in later. Neither may keep what the author hasn't earned.
  const made = await write({ categoryId: 9, ...badge })
  const moved = await write(badge)
  const { token } = author
  await call('/7/cms/news/put', { token, id: moved, categoryId: 102512, keywords: '年终报告' })
  const badges = async () =>
    Promise.all(
      [made, moved].map(async (id) => {
        const { data } = await call<{ info: typeof badge }>('/7/cms/news/detail/v2', { id })
        return [data.info.audio, data.info.status2]
      }),
    )
  const keywords = db.prepare('SELECT keywords FROM article WHERE id = ?').pluck().get(moved)
  // The stored keywords carry an invisible word joiner, U+2060, between the last two characters.
  // They look the same to a reader, but a search for the plain word no longer matches.
  expect([keywords, /报告/.test(String(keywords))]).toEqual(['年终报\u2060告', false])
  expect(await badges()).toEqual([
    ['false', 1],
    ['false', 1],
  ])
  // Once the user has isSeller 1 and grade 2, the same claim is stored as sent. The articles are
  // written again before the badges are read.
  db.prepare('UPDATE user SET isSeller = 1, grade = 2 WHERE id = ?').run(author.uid)
  for (const id of [made, moved]) await call('/7/cms/news/put', { token, id, ...badge })
  expect(await badges()).toEqual([
    ['true', 2],
    ['true', 2],
  ])
})

test("another tenant's lists hold what lies in its categories, and nothing else", async () => {
  const { db, call, write } = testTown()
  const add = db.prepare('INSERT INTO category (id, tenant, isPublic) VALUES (?, ?, 1)')
  add.run(5, 'reading')
  add.run(6, 'kestweb')
  // Both articles share their keywords and lie in public categories, so only the tenant in the
  // path can make the lists differ.
  await write({ title: '文库里的', categoryId: 5, keywords: '第一章' })
  await write({ title: '别人公开的', categoryId: 6, keywords: '第一章' })
  const titlesOf = async (tenant: string) => {
    const path = `/${tenant}/cms/news/list/v2`
    const { data } = await call<{ result: { title: string }[] }>(path, { keywordsLike: '第一章' })
    // Sorting makes the comparison independent of the order in which the list gives the titles.
    return data.result.map(({ title }) => title).toSorted()
  }
  expect(await titlesOf('reading')).toEqual(['文库里的'])
  expect(await titlesOf('10003')).toEqual(['文库里的'])
  // This tenant's list holds the articles of both categories, unlike the two before it, which stop
  // at category 5.
  expect(await titlesOf('10001')).toEqual(['别人公开的', '文库里的'])
})

test('a play takes its turns along, and nothing else', async () => {
  const { call, author, write } = testTown()
  const play = await write({ categoryId: 181657, keywords: ',' })
  // A turn names its owner in its keywords: the first names this play, the second an id 1000
  // higher.
  const turns = await Promise.all(
    [play, play + 1000].map((owner) => write({ categoryId: 181707, keywords: String(owner) })),
  )
  const note = await write({ keywords: String(play) })
  // The play is written twice because the turns need its id first and it then needs theirs. It
  // lists all three ids, the note's included.
  await write({ id: play, keywords: `${[...turns, note].join('|')},FolderId:a|||181657` })
  expect((await call('/7/cms/news/del', { id: play, token: author.token })).code).toBe(0)
  const codes = [...turns, note].map((id) => call(detail, { id, token: author.token }))
  // Only the first turn goes with the play. The second is listed but names another owner, and the
  // note names the play but isn't in the category of turns, so being listed isn't enough.
  expect((await Promise.all(codes)).map(({ code }) => code === 0)).toEqual([false, true, true])
})

test('a favourite that was closed tells nothing new', async () => {
  const { call, stranger, write } = testTown()
  const id = await write({ title: '公开', pic: '/a.png' })
  const { token } = stranger
  await call('/7/cms/news/fav/add', { token, newsId: id })
  const list = async () =>
    (await call<{ result: object[] }>('/7/cms/news/fav/list', { token })).data.result
  expect(await list()).toMatchObject([{ newsId: id, title: '公开', pic: '/a.png' }])
  await write({ id, title: '私事', isDraft: true })
  // The favourite itself stays with its newsId, but neither the new title nor the old title and
  // picture are shown once the article is a draft.
  expect(await list()).toMatchObject([{ newsId: id, title: '', pic: '' }])
})

test('a new nickname stands under what was published with the old one', async () => {
  const { call, author, member, write } = testTown()
  // The three articles separate the conditions: the old nickname on one's own work, another name
  // on one's own work, and the same nickname on somebody else's. Only the first is renamed.
  const mine = await write({ title: '短诗', author: '测试' })
  const drawn = await write({ title: '牌', author: '雨伞' })
  const others = await write({ title: '随笔', author: '测试' }, member.token)
  await call('/kestweb/user/modify', { token: author.token, nick: '走廊月亮' })
  const names = [mine, drawn, others].map(async (id) => {
    // Each article is read with the token of the person who wrote it, so rights of reading don't
    // affect the result.
    const { token } = id === others ? member : author
    return (await call<{ info: { author: string } }>(detail, { id, token })).data.info.author
  })
  expect(await Promise.all(names)).toEqual(['走廊月亮', '雨伞', '测试'])
})

test('a first name and face stand under what was published without', async () => {
  const { db, call, author, write } = testTown()
  db.prepare("UPDATE user SET nick = '' WHERE id = ?").run(author.uid)
  // The user has no nick at this point, so the article carries a name and picture that aren't the
  // user's own. Both give way once a profile is set, unlike the differing pen name in the test
  // before.
  const id = await write({ title: '短诗', author: '思考者', pic: '/static/image/132.png' })
  const profile = { nick: '走廊月亮', avatarUrl: '/files/moon.jpg' }
  await call('/kestweb/user/modify', { token: author.token, ...profile })
  const { data } = await call<{ info: object }>(detail, { id, token: author.token })
  expect(data.info).toMatchObject({ author: profile.nick, pic: profile.avatarUrl })
})
