/*
 * Checks who is told of a comment, in which order, and with which tag and text.
 */
import { expect, it } from 'vitest'
import { commentNotices } from './commentNotices'

const [author, writer, other] = [7, 8, 9]

// Two zeros still count as answers, so the author isn't told, and then the 0 entry is deleted. A
// writer named twice is one key of the map.
it.each([
  { on: 'a work', answered: [], told: [author] },
  { on: 'a work', answered: [writer, other], told: [writer, other] },
  { on: 'a work', answered: [0, 0], told: [] },
  { on: 'a document', answered: [writer, writer], told: [writer, author] },
  { on: 'a document', answered: [author], told: [author] },
])('on $on an answer to $answered is told to $told', ({ on, answered, told }) => {
  const title = on === 'a document' ? '搬家' : undefined
  const notices = commentNotices({ id: 5, uid: author, title }, answered)
  expect([...notices.keys()]).toEqual(told)
  const toAuthor = title ? ['5', '有人回复了你的分享【搬家】'] : ['ping,5', '你的反馈有新回复']
  if (told.includes(author)) expect(notices.get(author)).toEqual(toAuthor)
})
