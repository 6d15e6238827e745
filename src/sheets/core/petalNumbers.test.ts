/*
 * Checks that a petal's number sign replaces the one already leading its text, or goes in after
 * any opening tags.
 */
import { expect, it } from 'vitest'
import { addXuhao, withNumber } from './petalNumbers'

it.each([
  ['内容', 3, '⒊内容'],
  ['⒉内容', 3, '⒊内容'],
  ['<p><b>⒊走10.5公里</b></p>', 1, '<p><b>⒈走10.5公里</b></p>'],
  ['<p>10.末</p>', 9, '<p>⒐末</p>'],
  ['<p><br></p>', 2, '<p><br></p>'],
  ['', 2, '⒉'],
])('%s as petal %i', (html, number, numbered) => {
  expect(addXuhao(html, number)).toBe(numbered)
})

it('a new text keeps its own first number', () => {
  // The leading 10. matches as a sign but is kept, so ⒉ goes before it.
  expect(withNumber('<p>10.5公里</p>', 2)).toBe('<p>⒉10.5公里</p>')
  expect(withNumber('<p>⒉走</p>', 2)).toBe('<p>⒉走</p>')
})
