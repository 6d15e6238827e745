/*
 * Checks that toPost copes with content of any form, and that posts of one article share their
 * counts.
 */
import { expect, it } from 'vitest'
import type { Article } from '@/backend/operations'
import { toPost } from './posts'

// In an object, a con that is no text becomes empty and media keeps only its strings.
it.each([
  ['{"con":"字太小","media":["/files/a.png"]}', '字太小', ['/files/a.png']],
  ['字太小', '字太小', []],
  ['{"con":{"a":1},"media":5}', '', []],
  ['{"con":"字太小","media":[null,{}]}', '字太小', []],
  ['[1]', '', []],
])('a board shows a post of any form: %s', (content, text, media) => {
  const post = toPost({ id: 1, uid: 1, dateAdd: '2027-01-01 10:00:00', content } as Article)
  expect([post.text, post.media.map(({ url }) => url)]).toEqual([text, media])
})

// The second call writes into the counts kept for id 2, which the listed post already holds.
it('a list that was read before shows the numbers that the page of a post has read since', () => {
  const article = { id: 2, uid: 1, dateAdd: '2027-01-01 10:00:00' } as Article
  const listed = toPost({ ...article, views: 3, commentNumber: 0, usefulNumber: 1 })
  toPost({ ...article, views: 4, commentNumber: 1, usefulNumber: 2 })
  expect(listed.counts).toEqual({ views: 4, comments: 1, likes: 2 })
})
