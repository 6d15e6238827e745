/*
 * Checks how stored texts are cut into words and which articles may supply them. The first tests
 * call the cutter directly with a small set of function words. The last one fills a database with
 * articles and asks over HTTP, as the writer and as an administrator.
 */
import { expect, test } from 'vitest'
import { insertArticle } from '../articles/articles.ts'
import { testServer } from '../testing.ts'
import { cutWords } from './words.ts'

const functionWords = new Set(['忽然', '几乎'])

// Text inside `s` is private and yields nothing, single characters such as 我 are dropped, and a
// repeated word counts once. The last case has its texts inside stored JSON.
test.each([
  ['<p>我忽然想起<b>外婆</b></p>', '想起|外婆', '忽然'],
  ['外婆<s data-author="7">秘密</s>外婆', '外婆', ''],
  ['[["题",{"data":"<p>柠檬<s>密码</s></p>"}]]||||{"a":"{\\"b\\":\\"几乎\\"}"}', '柠檬', '几乎'],
])('%s has its words', (text, tags, income) => {
  expect(cutWords([text], functionWords)).toEqual({ tags, income })
})

test('a long text without a stop is cut in time', () => {
  const began = performance.now()
  // That is 160,000 characters in one run, which the cutter gets in stretches of at most 60.
  cutWords(['没有停下来的时候'.repeat(20_000)], functionWords)
  expect(performance.now() - began).toBeLessThan(5000)
})

test('words come from what everybody may read, for administrators only, and nothing is written', async () => {
  const { db, app, person } = testServer()
  const [writer, admin] = [person(), person('管理', true)]
  const add = (title: string, more = {}) =>
    insertArticle(db, { uid: writer.uid, audio: 'zuhe,300203,122322,0', title, ...more })
  const id = add('柠檬', { dateAdd: '2027-01-01 09:00:00' })
  const own = { audio: 'zuhe,175350,122322,0', tags: '河|船', income: '忽然' }
  add('桥', { ...own, dateAdd: '2027-01-02 09:00:00' })
  // This draft, the discarded article and the one of an organisation lie within the dates asked
  // for, yet must not appear.
  add('草稿', { isDraft: 1, dateAdd: '2027-01-02 09:00:00' })
  const thrownAway = { signType: 1, descript: '更新回收-站' }
  add('旧物', { ...thrownAway, dateAdd: '2027-01-02 09:00:00' })
  add('公司', { organizeId: 5, dateAdd: '2027-01-02 09:00:00' })

  const ask = async ({ token }: { token: string }) => {
    // The end day is included: the route appends `~`, which sorts after the space before the time.
    const body = JSON.stringify({ dateAddBegin: '2027-01-01', dateAddEnd: '2027-01-02', token })
    const answer = await app.request('/getUserDatas', { method: 'POST', body })
    return (await answer.json()) as { result?: { data: { result: unknown[] } } }
  }
  expect((await ask(writer)).result).toBeUndefined()
  expect((await ask(admin)).result?.data.result).toEqual([
    { tags: '河|船', income: '忽然' },
    { tags: '柠檬', income: '' },
  ])
  expect(db.prepare('SELECT tags FROM article WHERE id = ?').pluck().get(id)).toBe('')
})
