/*
 * Feeds small texts to the HTML readers and compares what each makes of them. Several rows give
 * the same input to two readers, because their lists of steps differ in order.
 */
import { expect, test } from 'vitest'
import {
  cleanHtmlToText,
  decodeHtmlEntities,
  decodeReferences,
  extractTextFromHTML,
  formatTitle,
  isBlankHtml,
  stripHtmlTags,
  textToHtml,
} from './html'

// For "<p>x</p>&nbsp;" one reader turns the entity into a blank before trimming and loses it; the
// other trims first and keeps it. "&amp;quot;" loses its "&amp;" before quotes are looked for, so
// "quot;" remains.
test.each([
  // what the order of steps decides
  [decodeHtmlEntities, 'a&amp;b', 'ab'],
  [decodeHtmlEntities, '&amp;quot;', 'quot;'],
  [decodeHtmlEntities, '＆amp;', ''],
  [decodeHtmlEntities, undefined, ''],
  [formatTitle, 'rizez', '能量一圈'],
  [formatTitle, '  ', ''],
  [stripHtmlTags, ' <p>a&nbsp;b</p> <b', 'a&nbsp;b'],
  [extractTextFromHTML, '<p>a&nbsp;&amp;&nbsp;b</p>', 'a & b'],
  [extractTextFromHTML, '<p>x</p>&nbsp;', 'x'],
  [cleanHtmlToText, '<p>a&nbsp;&amp;&nbsp;b</p>', 'a & b'],
  [cleanHtmlToText, '<p>x</p>&nbsp;', 'x '],
  [decodeReferences, '&amp;#39;&#39;&#x4e00;&unknown;', "&#39;'一&unknown;"],
  [textToHtml, '<b>\r\n"&"', '&lt;b&gt;<br>&quot;&amp;&quot;'],
])('%o of %j', (read, text, expected) => {
  expect((read as (text: unknown) => string)(text)).toBe(expected)
})

test('HTML without text can still show something', () => {
  expect(['<p><br></p>', '&nbsp;', '<p><img src="a"></p>', 'a'].map(isBlankHtml)).toEqual([
    true,
    true,
    false,
    false,
  ])
})
