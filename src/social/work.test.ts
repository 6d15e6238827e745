/*
 * Follows the sheets of a writing into what lists and readers see: summary, cover, keywords and
 * blocks. The sheet helper puts the HTML into the first column, the one that is read.
 */
import { expect, it } from 'vitest'
import { coverOf, summaryOf, workKeywords, writingOf } from './work'
import { writingBlocks } from './writingBody'

const sheet = (html: string, more = {}) => ({ jilu: [[html, '']], type: 'type1', ...more })

// The blank first sheet is skipped, and Latin letters, spaces and tags drop out of the second. A
// cover's src must start with a single slash, so only the third sheet gives one.
it('a work is told by its first words and its first uploaded picture', () => {
  const sheets = [
    sheet('<p></p>'),
    sheet('<p>Hi，老表 <img src="https://elsewhere/a.png"></p>'),
    sheet('<p><img width="226" height="151" src="/files/b.jpg" alt=""></p>'),
  ]
  expect(summaryOf(sheets)).toBe('，老表...')
  expect(coverOf(sheets)).toBe('/files/b.jpg')
  expect([summaryOf([]), coverOf([sheet('x')])]).toEqual(['', ''])
  expect(summaryOf([sheet('字'.repeat(60))])).toBe(`${'字'.repeat(50)}...`)
})

// Commas typed in age and duty become full-width, so the id stays the fourth field.
it('a work leads back to its writing, whatever its author says of themselves', () => {
  const keywords = workKeywords('40,', '木工,瓦工', 5000123)
  expect(writingOf(keywords)).toBe('5000123')
  expect(writingOf(`置顶${keywords}`)).toBe('5000123')
  for (const none of ['', '0']) expect(writingOf(`我的作品｜思考,0,,${none}`)).toBe('')
})

// The split takes the video out of its paragraph, so the pieces around it keep loose p tags.
it('readers see headings, texts and videos, and pictures in full width', () => {
  const picture = '<p><img src="/files/b.jpg" width="226" height="151"></p>'
  const blocks = writingBlocks([
    sheet(`<p>看</p><p>video ='a1234567890'</p>${picture}`, { biaoti: '存量' }),
    sheet('<p><br></p>', { biaoti: '空' }),
    sheet('<p>无题</p>', { biaoti: 'hideme' }),
  ])
  expect(blocks).toEqual([
    { kind: 'heading', text: '存量', colour: '#158417' },
    { kind: 'text', html: '<p>看</p><p>' },
    { kind: 'video', vid: 'a1234567890' },
    { kind: 'text', html: '</p><p><img src="/files/b.jpg"></p>' },
    { kind: 'text', html: '<p>无题</p>' },
  ])
})
