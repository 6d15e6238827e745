/*
 * Checks how each kind keeps its own history and which kind a page starts with.
 */
import { expect, test } from 'vitest'
import { chosenKind, forgotten, kinds, recorded, type SearchHistory } from './searchHistory'

// The first eleven texts drop a; the second c then moves to the front instead of appearing twice,
// and the blank changes nothing.
test('the newest text stands first, once, and the eleventh pushes out the oldest', () => {
  let history: SearchHistory = { 商品: ['书'] }
  for (const text of [...'abcdefghijk', 'c', ' ']) history = recorded(history, '工具', text)
  expect(history.工具?.join('')).toBe('ckjihgfedb')
  expect(forgotten(history, '工具', 'k').工具).toHaveLength(9)
  expect(forgotten(history, '工具')).toEqual({ 工具: [], 商品: ['书'] })
})

test.each([
  [['商品', '素养'], '商品'],
  [['', '素养'], '素养'],
  [['a model of the AI'], '工具'],
  [[], '工具'],
])('%j starts with %s', (wishes, kind) => {
  expect(chosenKind(kinds, ...wishes)).toBe(kind)
})
