/*
 * Patches one Markdown parser and compares the inline HTML it renders.
 */
import MarkdownIt from 'markdown-it'
import { expect, test } from 'vitest'
import { closeBold } from './chineseBold'

const markdown = closeBold(new MarkdownIt())

// In the first row "。" stands before the closing asterisks, and being no blank it lets them close
// although "然" follows directly.
test.each([
  ['**先付一次。**然后等', '<strong>先付一次。</strong>然后等'],
  ['他说**“好”**，就走了', '他说<strong>“好”</strong>，就走了'],
  ['**一。**二**三？**四', '<strong>一。</strong>二<strong>三？</strong>四'],
  ['*一*、2 * 3 * 4', '<em>一</em>、2 * 3 * 4'],
  ['snake_case_word **bold** a*b', 'snake_case_word <strong>bold</strong> a*b'],
])('%s', (written, shown) => {
  expect(markdown.renderInline(written)).toBe(shown)
})
