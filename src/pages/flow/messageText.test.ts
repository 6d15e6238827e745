/*
 * Checks what a bubble shows against the words taken from it, for one's own messages and for the
 * AI's.
 */
import { expect, it } from 'vitest'
import type { FlowMessage } from './flowSession'
import { plainWords, shownText } from './messageText'

// Each row holds role, content, onlineContent, shown text and plain words. Tags within code and
// addresses in angles must not make an answer count as HTML.
it.each([
  ['my', 'a<b，1. # 二', '', 'a<b，1. # 二', 'a<b，1. # 二'],
  ['my', '<p>a&lt;b</p><p>二</p>', '', 'a<b\n二', 'a<b\n二'],
  ['ai', '**一**', '。二', '**一**。二', '**一**。二'],
  ['ai', '<p>一<br>二</p>', '', '<p>一<br>二</p>', '一\n二'],
  ['ai', '<think>想</think>**一**', '', '<think>想</think>**一**', '**一**'],
  [
    'ai',
    '`a<b`，`<br>`，<https://a.b>',
    '',
    '`a<b`，`<br>`，<https://a.b>',
    '`a<b`，`<br>`，<https://a.b>',
  ],
] as const)('%s: %s%s', (role, content, onlineContent, shown, words) => {
  const message = { id: '1', type: 'chat', role, content, onlineContent } as FlowMessage
  expect([shownText(message), plainWords(message)]).toEqual([shown, words])
})
