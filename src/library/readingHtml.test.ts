/*
 * Pins that only a property's name goes, its value staying, while h2 becomes h3.
 */
import { expect, it } from 'vitest'
import { chapterHtml } from './readingHtml'

it('chapters leave their own sizes behind', () => {
  const html = '<h2 style="font-size: 9px">一</h2><p>二</p>'
  expect(chapterHtml(html)).toBe('<h3 style=": 9px">一</h3><p>二</p>')
})
