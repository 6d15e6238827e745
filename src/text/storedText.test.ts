/*
 * Values must survive `writeStored` and `parseStored` unchanged, even HTML-escaped or joined to
 * others, and older records must still be readable.
 */
import { expect, test } from 'vitest'
import { escapeHtml } from './html'
import { parseStored, writeStored } from './storedText'

const typed = { text: '<b>"a" & \'b\'</b> &quot;c&quot; amp; font-size: 一||||二\n三\\' }

test('typed text comes back letter for letter, also when a server escaped it', () => {
  const stored = writeStored(typed)
  expect(stored).not.toMatch(/[&<>]/)
  expect(parseStored(stored)).toEqual(typed)
  expect(parseStored(escapeHtml(stored))).toEqual(typed)
})

test('a typed separator does not split the text that holds it', () => {
  const parts = [typed, typed].map((value) => writeStored(value, '||||')).join('||||')
  expect(parts.split('||||').map((part) => parseStored(part))).toEqual([typed, typed])
})

// Reading stops at the first parse: the first row is decoded once, which leaves its inner `&lt;`
// as text.
test.each([
  ['escaped once', '{&quot;a&quot;:&quot;1 &amp;lt; 2&quot;}', { a: '1 &lt; 2' }],
  ['escaped twice', '<p>{&amp;quot;a&amp;quot;:1}</p>', { a: 1 }],
  ['with bare line breaks', '{"a":"1\n2"}', { a: '1\n2' }],
  ['a record already', { a: 1 }, { a: 1 }],
  ['no JSON', '你好', undefined],
  ['nothing', '', undefined],
])('reads old records: %s', (_, text, value) => {
  expect(parseStored(text)).toEqual(value)
})
