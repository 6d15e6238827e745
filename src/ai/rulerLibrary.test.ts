/*
 * Runs the ruler library on made-up sources: `libraryOf` serves articles from a record and notes
 * in `asked` first the tag question, then the list query.
 */
import { expect, it } from 'vitest'
import { readTag, rulerLibrary } from './rulerLibrary'

const completion = (content: string) => JSON.stringify({ choices: [{ message: { content } }] })

function libraryOf(articles: Record<string, string>, tag = '个人成长') {
  const asked: unknown[] = []
  const library = rulerLibrary({
    tenant: 'reading',
    categoryId: 100072,
    // Fixed, so the draw repeats: of three articles it gives the third, then the second.
    random: () => 0.99,
    ask: async (txt) => {
      asked.push(txt)
      return completion(tag)
    },
    getKaiweiList: async (query, tenant) => {
      asked.push([tenant, query.tagsLike])
      return Object.keys(articles).map((id) => ({ id }))
    },
    getKaiweiDetail: async (id) => articles[id]!,
  })
  return { ...library, asked }
}

it('draws articles for the tag that fits the topic', async () => {
  const { chouBiaoChi, asked } = libraryOf({ 1: '<p>甲</p>', 2: '乙', 3: '丙' }, '沟通')
  expect(await chouBiaoChi('<b>和孩子说话</b>', 2)).toBe('[丙] [乙] ')
  expect(asked[0]).toMatch(/^用户写的主题是'和孩子说话'，/)
  expect(asked[1]).toEqual(['reading', '沟通'])
})

it('takes what there is when the library has less than asked for', async () => {
  expect(await libraryOf({ 1: '甲' }).chouBiaoChi('x', 3)).toBe('[甲] ')
  expect(await libraryOf({}).chouBiaoChi('x', 3)).toBe('')
})

// The second text names two tags, and the one that stands first in it wins; the third names none
// and gets the fallback.
it.each([
  ['创新文化', '创新文化'],
  ['我选“沟通”，不选健康。', '沟通'],
  ['都不合适', '个人成长'],
])('reads the tag in "%s"', (content, tag) => {
  expect(readTag(completion(content))).toBe(tag)
})

it('fails when the service refuses the topic', () => {
  // An error body has no choices, so there is no content to read.
  expect(() => readTag('{"error":{"message":"refused"}}')).toThrow('出错了，请重试')
})
