/*
 * Sends posts, comments, albums and applications to the server's app over a line that can lose the
 * answers, then counts the rows in its database. A repeat after a lost answer must find the first
 * row, while the same text sent after an answer is a new one.
 */
import { expect, test, vi } from 'vitest'
import { sql } from '../../server/db'
import { addComment, yuyueItemPublish } from '@/backend/operations'
import { newOnce, newPost } from '@/records/newRecord'
import { rewrite } from '@/records/rewrite'
import { handIn } from './handIn'
import { sendOnce } from './sendOnce'
import { signedIn } from './signedIn.fixture'

/** Somebody whose line can lose the answers. */
function onALine() {
  const { app, ...person } = signedIn()
  const line = { isLost: false }
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // The server handles the request before the line breaks, so the row is there although the
    // sender sees a failure.
    const answer = await app.request(url, init)
    if (line.isLost) throw new TypeError('Failed to fetch')
    return answer
  })
  return { ...person, line }
}

test('what is sent again after a lost answer stands there once; said twice, it stands there twice', async () => {
  const { db, token, line } = onALine()
  const post = () => newPost('everybody', { title: '留言', content: '三段字没了' })
  const refId = (await newPost('everybody', { title: '文章' })).data.id
  const place = { refId, type: 3, pid: 0, content: '我也是' } as const
  // The same `place` gives the same storage key, under which `sendOnce` finds the name of the
  // unanswered try.
  const comment = () => sendOnce('comment', place, (once) => addComment({ token, ...place, once }))
  const counts = () =>
    ["article WHERE title = '留言'", 'comment'].map((rows) =>
      sql<number>(db, `SELECT count(*) FROM ${rows}`).pluck().get(),
    )

  for (const send of [post, comment]) {
    line.isLost = true
    expect((await send()).code).toBe(-1)
    line.isLost = false
    expect((await send()).code).toBe(0)
  }
  expect(counts()).toEqual([1, 1])
  // Both were answered above, which made `sendOnce` drop the comment's name: this one goes out
  // under a new name and adds a row.
  await Promise.all([post(), comment()])
  expect(counts()).toEqual([2, 2])
})

test('an album made again after a lost answer keeps what was written in it since; an application is one', async () => {
  const { db, token, line } = onALine()
  const album = () => newOnce('author', { title: '专辑' })
  const yuyueId = (await yuyueItemPublish({ token, title: '申请' })).data.id
  const apply = () => handIn({ yuyueId, extJsonStr: '{"心得":"一百字"}' })
  line.isLost = true
  await album()
  await apply()
  line.isLost = false
  // The sender never got this id, as the answer was lost; the table has it.
  const id = sql<number>(db, "SELECT id FROM article WHERE title = '专辑'").pluck().get()!
  await rewrite(id, { content: '别的手机写的' })
  expect(await album()).toMatchObject({ code: 0, data: { id, content: '别的手机写的' } })
  expect((await apply()).code).toBe(0)
  expect(sql<number>(db, 'SELECT count(*) FROM entry').pluck().get()).toBe(1)
})
