/*
 * Checks what people other than its author get to read of a document. The first test hands texts
 * straight to readersText; the later ones set up a town of their own and go through its calls,
 * reading the same article with different tokens, so that the author's full view stands beside
 * what a reader gets. Codes tell the outcome there: 0 for success, 50000 for a refused draft, 700
 * where nothing is found.
 */
import { expect, test } from 'vitest'
import { testTown } from '../testing.ts'
import { readersText } from './readersView.ts'

const sheet = (title: string) => [{ sheettype: 'liushui', biaoti: title, jilu: [['', '']] }]
const group = (title: string) => JSON.stringify(sheet(title)).replaceAll('<', '\\u003c')
const words = ['算命']

test('readers get neither private words nor listed ones, whatever stands around them', () => {
  const read = (content: string) => readersText(content, 1, words)
  expect(read(`${group('<p>白<s>黑</s></p>')}||||${group('不算命')}||||567`)).toBe(
    `${JSON.stringify(sheet('<p>白*</p>'))}||||${group('不*')}||||567`,
  )
  expect(read('[{"算命":"a\\"算命"}]')).toBe('[{"算命":"a\\"*"}]')
  // Broken JSON is covered as well. The private run becomes one star and the listed word after it
  // another, hence "a**".
  expect(read('[算命,"<span>","a<s>b</s>算命","算命"]')).toBe('[*,"<span>","a**","*"]')
  expect(read('[{&quot;a&quot;:&quot;<s>黑</s>&quot;}]')).toBe('[{"a":"*"}]')
  const inner = JSON.stringify([{ a: '<s>黑</s>' }])
  expect(JSON.parse(read(JSON.stringify({ data: `${inner}||||${inner}` })))).toEqual({
    data: '[{"a":"*"}]||||[{"a":"*"}]',
  })
  expect(read('[{"a":"","b":"算命"}]')).toBe('[{"a":"","b":"*"}]')
  // After the optional <p> comes neither a quote nor a bracket, so this counts as no document and
  // keeps its struck words.
  expect(read('<p>一篇<s>旧</s>文章</p>')).toBe('<p>一篇<s>旧</s>文章</p>')
})

test('a shared copy of a private document holds what readers see, and nothing banned', async () => {
  const { db, call, author, stranger, write } = testTown()
  db.prepare('INSERT INTO bannedWord (word) VALUES (?)').run('赌博')
  const content = group('<p>白<s>黑</s></p>')
  const postJsonString = JSON.stringify({ modeData: '{}', messages: [{ content: '问' }] })
  const id = await write({ isDraft: true, title: '日记', content, postJsonString })
  const detail = (token: string) => call<Detail>('/7/cms/news/detail/v2', { id, token })
  interface Detail {
    info: { uid: number; content: string }
    extJson: object
  }
  const mine = await detail(author.token)
  expect(mine.data.info.content).toBe(content)
  expect((await detail(stranger.token)).code).toBe(50000)

  // Sends the author's own detail, private words and messages included: whatever the copy lacks
  // was taken out by the server.
  const share = (title: string) =>
    call('/7/tempData/set', {
      key: `${id}_share`,
      token: author.token,
      content: JSON.stringify({
        ...mine,
        data: { ...mine.data, info: { ...mine.data.info, title } },
      }),
    })
  expect(await share('赌博网站')).toMatchObject({ msg: '内容含有违法违规内容' })
  // The refused copy must not have been stored either.
  expect((await call('/7/tempData/get', { key: `${id}_share` })).code).toBe(700)
  expect((await share('日记')).code).toBe(0)
  const { data } = await call<string>('/7/tempData/get', { key: `${id}_share` })
  const copy = JSON.parse(data) as { data: Detail }
  expect(copy.data.info.uid).toBe(0)
  expect(copy.data.info.content).toContain('白*')
  expect(data).not.toMatch(/黑|问/)

  await write({ id, isDraft: false })
  const open = await detail(stranger.token)
  expect(open.data.info.content).toContain('白*')
  expect(open.data.extJson).toEqual({ modeData: '{}' })
  // Documents whose sheets lie in cells have no text of their own.
  await write({ id, content: ' ' })
  expect((await detail(stranger.token)).data.extJson).toEqual({ modeData: '{}' })
})

test('readers don’t see under which label an author keeps a document', async () => {
  const { call, author, member, organizeId, write } = testTown()
  const id = await write({ organizeId, audio: 'project,1,2,0', tags: '1000001,离职准备' })
  const album = await write({ audio: 'album,1,2,0', tags: '分层1', keywords: '专辑离职准备' })
  type Info = { tags: string; keywords: string }
  const read = async ({ token }: typeof author, of: number) =>
    (await call<{ info: Info }>('/7/cms/news/detail/v2', { id: of, token })).data.info
  expect((await read(author, id)).tags).toBe('1000001,离职准备')
  // Only leading numbers with their separators stay: "1000001," is kept, and the match ends at the
  // first letter of the label.
  expect((await read(member, id)).tags).toBe('1000001,')
  expect((await read(member, album)).keywords).toBe('专辑')
  const form = { organizeId, token: member.token }
  const list = await call<{ result: Info[] }>('/7/cms/news/list/v2', form)
  expect(list.data.result[0]!.tags).toBe('1000001,')
  const found = async ({ token }: typeof author) =>
    (await call('/7/cms/news/list/v2', { organizeId, tagsLike: '离职', token })).code
  // A search must not find the label for a member, or the hit itself would give it away.
  expect([await found(author), await found(member)]).toEqual([0, 700])
})
