import { expect, test, vi } from 'vitest'
import { sql } from '../../server/db'
import { addComment } from '@/backend/operations'
import { newPost } from '@/records/newRecord'
import { sendOnce } from './sendOnce'
import { signedIn } from './signedIn.fixture'

test('what is sent again after a lost answer stands there once; said twice, it stands there twice', async () => {
  const { app, db, token } = signedIn()
  let isLost = false
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await app.request(url, init)
    if (isLost) throw new TypeError('Failed to fetch')
    return answer
  })
  const post = () => newPost('everybody', { title: '留言', content: '三段字没了' })
  const refId = (await newPost('everybody', { title: '文章' })).data.id
  const place = { refId, type: 3, pid: 0, content: '我也是' } as const
  const comment = () => sendOnce('comment', place, (once) => addComment({ token, ...place, once }))
  const counts = () =>
    ["article WHERE title = '留言'", 'comment'].map((rows) =>
      sql<number>(db, `SELECT count(*) FROM ${rows}`).pluck().get(),
    )

  for (const send of [post, comment]) {
    isLost = true
    expect((await send()).code).toBe(-1)
    isLost = false
    expect((await send()).code).toBe(0)
  }
  expect(counts()).toEqual([1, 1])
  await Promise.all([post(), comment()])
  expect(counts()).toEqual([2, 2])
})
