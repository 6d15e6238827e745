/*
 * Tries how a title's HTML is parted into two lines, and how a text is cut to a slot's width,
 * number of lines and longest length.
 */
import { expect, it } from 'vitest'
import { matrixLines, wrapText } from './responseMatrix'

it.each([
  ['<p>冲击</p><p>模型</p>', ['冲击', '模型']],
  ['<p>冲击<br>模型</p>', ['冲击', '模型']],
  ['<ol><li>冲击</li><li>模型</li></ol>', ['冲击', '模型']],
  ['<p>冲击&amp;模型</p>', undefined],
])('finds the two lines of %s', (title, lines) => {
  expect(matrixLines(title)).toEqual(lines)
})

/**
 * Ten for a character: a width of 40 holds "a...", while "ab..." would need 50.
 */
const wide = (text: string) => text.length * 10

it.each([
  ['一二三四五', 20, 3, undefined, ['一二', '三四', '五']],
  ['规则改了，再想', 40, 3, undefined, ['规则改了，', '再想']],
  ['一二三四五六七八九', 50, 1, undefined, ['一二...']],
  ['abcdef', 100, 2, 4, ['abcd...']],
  ['abcdef', 40, 2, 4, ['a...']],
  ['', 100, 2, undefined, ['']],
])('%s fits into its place', (text, width, lines, longest, expected) => {
  expect(wrapText(text, { width, lines, longest }, wide)).toEqual(expected)
})
