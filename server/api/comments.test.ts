/*
 * Tests comments under an article: their order and pages, what deletion leaves, who learns of them
 * and how many one person may send. `thread` sets up a town with an article by `author`, and
 * returns helpers bound to it: `add` writes as somebody, `list` reads as somebody or as a guest,
 * and `notices` looks into the message table directly. Comment ids from `add` serve as `pid` for
 * replies, so the order of the calls shapes the thread.
 */
import { expect, test } from 'vitest'
import { testTown } from '../testing.ts'

/**
 * `pid` is 0 for a comment that answers none, else the comment it is listed under.
 * `commentUserInfo` is missing where the writer is anonymous.
 */
interface Row {
  id: number
  pid: number
  uid: number
  content: string
  commentUserInfo?: { nick: string }
}

async function thread() {
  const town = testTown()
  const { db, call, author, member, stranger, write } = town
  db.prepare("INSERT INTO category (id, name, isBoard) VALUES (7, '意见反馈', 1)").run()
  // Puts `member` on the list of those who read the board's posts, behind another id; the test of
  // posts to the makers relies on it.
  db.prepare("INSERT INTO page (key, content) VALUES (1028, '5,' || ?)").run(member.uid)
  const id = await write({ title: '一次搬家', keywords: '我的作品｜风' })
  // Gives undefined when the answer carries no data, which is why callers assert the id with `!`
  // where they need one.
  const add = async (who: { token: string }, content: string, pid = 0, refId = id) =>
    (await call<{ id: number }>('/1/comment/add', { token: who.token, refId, pid, content })).data
      ?.id
  const list = async (who?: { token: string }, fields = {}) => {
    const token = who?.token ?? ''
    const answer = await call<{ result: Row[]; totalRow: number; totalPage: number }>(
      '/1/comment/list',
      { refId: id, token, ...fields },
    )
    return answer.data
  }
  // A message is stored with an owner; these are the copies that the receiver owns, oldest first.
  const notices = (uid: number) =>
    db
      .prepare('SELECT other, txt FROM message WHERE owner = ? AND uidReceive = ? ORDER BY id')
      .all(uid, uid)
  return { ...town, author, member, stranger, id, add, list, notices }
}

test('the newest comment comes first, with its replies under it', async () => {
  const { author, member, stranger, add, list, call } = await thread()
  const first = await add(member, '第一')
  const second = await add(stranger, '第二')
  const reply = await add(author, '答', first)
  await add(stranger, '答的答', reply)
  const contents = (rows: Row[]) => rows.map(({ content }) => content)

  const all = await list()
  expect(contents(all.result)).toEqual(['第二', '第一', '答', '答的答'])
  expect(all).toMatchObject({ totalRow: 4, totalPage: 1 })
  // Pages count top comments, not rows: with one per page, the second page holds the older comment
  // and both replies, three rows in all.
  expect(contents((await list(undefined, { page: 2, pageSize: 1 })).result)).toEqual([
    '第一',
    '答',
    '答的答',
  ])
  // 答的答 was sent with the reply's id as `pid`, yet is listed under the top comment: threads are
  // one level deep.
  expect(all.result.slice(2).map(({ pid }) => pid)).toEqual([first, first])

  // Takes the replies along, also those by others: of four rows one is left.
  await call('/1/comment/del', { token: member.token, id: first! })
  expect(await list()).toMatchObject({ totalRow: 1, result: [{ id: second }] })
})

test('what was answered to somebody stays when their account goes, and their heart doesn’t', async () => {
  const { db, id, author, member, stranger, add, list, call } = await thread()
  await call('/1/cms/news/useful', { id, token: member.token })
  await call('/1/cms/news/useful', { id, token: author.token })
  const first = await add(member, '第一')
  await add(author, '答', first)
  await add(stranger, '也答', first)
  await call('/1/user/delete', { token: member.token })
  const contents = (await list()).result.map(({ content }) => content)
  // The comment of the deleted account is gone, but its replies stay, unlike after `comment/del`.
  // They now stand newest first, as top comments do, where replies under a comment run oldest
  // first.
  expect([contents, (await list()).totalRow]).toEqual([['也答', '答'], 2])
  expect(db.prepare('SELECT usefulNumber FROM articleCount').pluck().get()).toBe(1)
})

test('a page of comments stays short, however much was said', async () => {
  const { db, id, author, add, list } = await thread()
  const head = await add(author, '一')
  // Written straight into the table, since the endpoint refuses a writer who sends too many.
  const say = db.prepare(
    "INSERT INTO comment (newsId, pid, uid, content, dateAdd) VALUES (?, ?, ?, ?, '')",
  )
  for (let count = 0; count < 60; count += 1) say.run(id, 0, author.uid, '头')
  // The number leads each text and 长 fills it up to 5000 characters, so `parseInt` can later tell
  // which replies were kept.
  for (let count = 0; count < 60; count += 1)
    say.run(id, head, author.uid, `${count}`.padEnd(5000, '长'))
  // A larger page size is cut to 50. The replies hang under the oldest comment, so none of them
  // appears on this first page.
  expect((await list(undefined, { pageSize: 10_000 })).result).toHaveLength(50)
  const { result } = await list(undefined, { page: 2, pageSize: 50 })
  // There are 61 top comments, so page two starts with the remaining 11, the last of them 一. Of
  // its 60 replies only the newest 20 follow, numbers 40 to 59.
  expect(result.slice(11).map(({ content }) => parseInt(content))).toEqual(
    Array.from({ length: 20 }, (_, at) => 40 + at),
  )
})

test('anonymous writers are named to nobody, also not by the notice', async () => {
  const { db, id, author, member, stranger, add, list, notices } = await thread()
  const hidden = await add(stranger, '匿 我也搬过三次')
  // The sign at the start of the text hides the writer even from the article's author; the writer
  // still finds the own uid.
  expect((await list(author)).result[0]).toMatchObject({ id: hidden, uid: 0 })
  expect(JSON.stringify(await list(author))).not.toContain('commentUserInfo')
  expect((await list(stranger)).result[0]!.uid).toBe(stranger.uid)
  // whose name holds the sign is answered, not hidden
  await add(member, '好||匿名的人', hidden)
  expect((await list(author)).result[1]!.uid).toBe(member.uid)
  const txt = `ping,${id}|你的反馈有新回复`
  // The notice names the author as its own sender, so it doesn't give the stranger away. Under an
  // open name, as in the next line, `other` is the one who answered.
  expect(notices(author.uid)).toEqual([{ other: author.uid, txt }])
  expect(notices(stranger.uid)).toEqual([{ other: member.uid, txt }])
  // what two people say under their names is told by the one who says it
  await add(author, '谢谢', await add(member, '好看'))
  // Neither the open comment nor the answer to it adds a notice: the author keeps the single one
  // from before.
  expect([notices(author.uid).length, notices(member.uid)]).toEqual([1, []])
  // and whoever answers finds nobody new among their friends or messages
  const known = db.prepare('SELECT friendUid FROM friend WHERE uid = ?').pluck().all(member.uid)
  const told = db.prepare('SELECT other FROM message WHERE owner = ?').pluck().all(member.uid)
  expect([known, told]).toEqual([[], []])
})

test('posts to the makers are read by them and their author alone', async () => {
  const { author, member, stranger, write, call, add } = await thread()
  const post = await write({ title: '反馈', categoryId: 7, content: '机密' })
  // Tries four ways to the same post: by id, by category, by title and through its comments.
  // Closing one of them would not be enough.
  const reads = async (who: { token: string }) => {
    const { token } = who
    const byId = await call('/7/cms/news/detail/v2', { token, id: post })
    const lists = await Promise.all([
      call('/7/cms/news/list/v2', { token, categoryId: 7 }),
      call('/7/cms/news/list/v2', { token, titleLike: '反馈' }),
      call('/7/comment/list', { token, refId: post }),
    ])
    return [byId, ...lists].map(({ code }) => code === 0)
  }
  expect(await reads(stranger)).toEqual([false, false, false, false])
  // Comes before the author and the member read, so that their comment list has a row to show.
  await add(member, '收到，这周修', 0, post)
  expect(await reads(author)).toEqual([true, true, true, true])
  expect(await reads(member)).toEqual([true, true, true, true])
})

test('nobody floods an author with comments and messages', async () => {
  const { id, author, stranger, call, notices } = await thread()
  const { token } = stranger
  const comment = { token, refId: id, content: '买粉加我' }
  // Sent all at once, so the limit has to hold for calls that overlap, too.
  await Promise.all(Array.from({ length: 60 }, () => call('/7/comment/add', comment)))
  const message = { token, uid: author.uid, content: '买粉加我' }
  await Promise.all(Array.from({ length: 60 }, () => call('/7/userIm/sendmessage', message)))
  // Comments and direct messages are counted together here: of 120 attempts, 40 reach the author.
  expect(notices(author.uid)).toHaveLength(40)
  expect((await call('/7/comment/add', comment)).code).toBe(429)
})
