/*
 * Runs article HTML through the cleaner and the video link cutter and compares the results. A
 * string in a row must equal the whole cleaned text, while a pattern needs only to match.
 */
import { expect, test } from 'vitest'
import { cleanArticle, takeVideoLink } from './articleHtml'

test.each([
  ['only the first line goes', '<hr />a<hr />', 'a<hr />'],
  ['sizes of its own go', '<p style="font-size:9px;color:red">', '<p style=":9px;color:red">'],
  ['twice escaped text is read', 'a&amp;mdash;b&amp;lt;c', 'a—b<c'],
  ['the player fills the width', '<iframe src="//player.example/1">', /width="100%".*"https:/],
])('%s', (_, html, clean) => {
  const result = cleanArticle(html, 'player.example')
  if (typeof clean === 'string') expect(result).toBe(clean)
  else expect(result).toMatch(clean)
})

test('a link to a page of the video site gives its video and leaves the article', () => {
  const page = 'https://videos.example/x/page/abc123DEF45.html'
  const find = (html: string) => takeVideoLink(html, 'videos.example')
  expect(find(`<p>看<a href="${page}">${page}</a>吧</p>`)).toEqual({
    vid: 'abc123DEF45',
    rest: '<p>看吧</p>',
  })
  // A bare address has no closing tag to look for, so only the address itself is cut and the blank
  // before it stays.
  expect(find(`看 ${page}`)?.rest).toBe('看 ')
  expect(find('<a href="https://videos.example/">首页</a>')).toBeUndefined()
})
