import { expect, test } from 'vitest'
import { testTown } from '../testing.ts'

test('temp data is for those who write the article its key names; share copies are open', async () => {
  const { call, author, stranger, write } = testTown()
  const id = await write({ isDraft: true })
  const set = (key: string, token = author.token) =>
    call('/7/tempData/set', { key, content: ' {"a":1} ', token })
  const get = async (key: string, token = '') => {
    const { code, data } = await call('/7/tempData/get', { key, token })
    return code === 0 ? data : code
  }
  for (const suffix of ['', '1', '-20270101', '_share']) {
    const key = id + suffix
    expect((await set(key, stranger.token)).code).toBe(50000)
    expect((await set(key)).code).toBe(0)
    expect(await get(key, author.token)).toBe(' {"a":1} ')
    expect([suffix, await get(key, stranger.token)]).toEqual([
      suffix,
      suffix === '_share' ? ' {"a":1} ' : 50000,
    ])
  }
  // A document that was thrown away takes its copies along, and brings them back.
  for (const [mark, answer] of [
    ['更新回收-站', 700],
    ['更新', ' {"a":1} '],
  ] as const) {
    await write({ id, descript: mark, signType: 1 })
    expect(await get(`${id}_share`, stranger.token)).toBe(answer)
  }
  // Where no document is, nobody has noted what a copy leads to.
  expect((await set('template_share')).code).toBe(404)
  // Once it is published, its readers still don't see what stood there before.
  await write({ id, isDraft: false })
  expect([await get(`${id}1`, stranger.token), await get(`${id}1`)]).toEqual([50000, 50000])
  // Whoever tries one key after the other soon waits, and a reader elsewhere doesn't.
  const look = async (article: number, address: string) =>
    (await call('/7/tempData/get', { key: `${article}_share` }, address)).code
  for (let guess = 1; guess <= 30; guess++) await look(id + guess, '203.0.113.9')
  expect([await look(id, '203.0.113.9'), await look(id, '203.0.113.10')]).toEqual([429, 0])
  // A class that opened a link which has ended still signs in.
  const login = { mobile: '13800000000', pwd: '?' }
  expect((await call('/kestweb/user/m/login', login, '203.0.113.9')).code).not.toBe(429)
  // What somebody left under an id in advance isn't handed to the article that gets it.
  await set(`${id + 1}`, stranger.token)
  await write({ isDraft: true })
  expect(await get(`${id + 1}`, author.token)).toBe(700)
})

test('the author alone says that a phone writes in sheets that nobody else writes', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const shown = async (audio: string) => {
    const key = await write({ organizeId, organizeEditable: true, audio })
    await call('/7/tempData/set', { key, content: 'temp', token: member.token })
    return (await call('/7/tempData/get', { key, token: author.token })).code
  }
  expect([await shown('luoxuan,1,1,0'), await shown('zuhe,1,1,0')]).toEqual([0, 700])
})
