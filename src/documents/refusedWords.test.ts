/*
 * Checks that markWords wraps refused words in the text one sees, leaves attributes and entities
 * alone, and changes nothing in its own output.
 */
import { expect, it } from 'vitest'
import { markWords } from './refusedWords'

const marked = (word: string) =>
  `<span style="background-color: rgb(192, 0, 0); color: #fff;">${word}</span>`

it('refused words are marked where one sees them, and only once', () => {
  const html = '<p title="发票">代开发票，amp &amp; 发票</p>'
  // 发票 is also the end of 开发票, so the longer word has to win there.
  const words = ['发票', '开发票', 'amp', '']
  const once = markWords(html, words)
  expect(once).toBe(
    `<p title="发票">代${marked('开发票')}，${marked('amp')} &amp; ${marked('发票')}</p>`,
  )
  expect(markWords(once, words)).toBe(once)
})
