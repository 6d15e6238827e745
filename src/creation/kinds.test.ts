/*
 * Feeds sample answers to the kinds' `accepted` and `read` and checks what the page would conclude
 * from them.
 */
import { expect, test } from 'vitest'
import { avatar, film, picture, song, video, voice, type Kind } from './kinds'

test.each([
  [picture, { code: 0, jobId: '7' }, '7'],
  [picture, { code: 0 }, false],
  [picture, { code: 5, jobId: '7' }, false],
  [video, { task_id: '7' }, '7'],
  [video, { task: { error: 'busy' } }, false],
  [song, { code: 'success', data: '7' }, '7'],
  [song, { code: 'failed', data: '7', message: 'busy' }, false],
  [voice, { code: 200 }, true],
  [voice, { code: 500, msg: 'busy' }, false],
  [film, { code: 200 }, true],
  [film, {}, false],
  [avatar, {}, true],
])('the service that makes a $name says %j', ({ accepted }, result, means) => {
  // A refusal may come out as undefined or false; `|| false` folds both into one value for the
  // table.
  expect((accepted as Kind['accepted'])(result as never) || false).toBe(means)
})

test('a finished picture may lie only in what the service itself told', () => {
  // With neither `imageUrl` nor `thumbUrl` given, `read` falls back to `result.data[0].url` and
  // uses it for the thumb too.
  const told = { status: 'completed', result: { data: [{ url: 'a.png' }] } }
  expect(picture.read!(told as never).work).toEqual({ url: 'a.png', thumb: 'a.png' })
})
