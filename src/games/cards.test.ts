/*
 * Checks how heads are mixed from groups of words and put on waiting sheets, and how stored cards
 * take in a draw or a new order.
 */
import { expect, test } from 'vitest'
import type { CategoryDetail } from '@/backend/operations'
import { inOrder, mixAndMatch, withDrawn, withHeads } from './cards'

// The empty group between the semicolons is dropped, and the two commas at the end come from two
// empty heads. An empty theme belongs to no group, so the first group draws a word, too.
test.each([
  ['小', 0, '红,小,天,,'],
  ['小', 0.99, '黄,小,地,,'],
  ['海', 0, '红,大,天,,'],
  ['', 0, '红,大,天,,'],
])('the theme "%s" stands among words of the other groups', (theme, chance, words) =>
  expect(mixAndMatch('红,黄;大,小;;天,地', theme, () => chance)).toBe(words),
)

const card = (title: string, pic = '牌背') => ({ cateId: 1, pic, title })

test('a card that another phone has drawn stays, wherever it was moved', () => {
  const deck = [card('人物'), card('时间')]
  const stored = [card('时间', '钟'), card('人物')]
  expect(withDrawn(stored, card('人物', '鱼'), deck)).toEqual([
    card('时间', '钟'),
    card('人物', '鱼'),
  ])
  // 时间 already shows 钟, which isn't its deck's picture, so the later 鱼 is ignored.
  expect(withDrawn(stored, card('时间', '鱼'), deck)).toEqual(stored)
})

test('cards are put in order with what was drawn for them meanwhile', () =>
  expect(inOrder([card('人物', '鱼'), card('时间')], ['时间', '人物'])).toEqual([
    card('时间'),
    card('人物', '鱼'),
  ]))

test('only sheets that wait for words get them as heads', () => {
  // `switchText` is a plain string among the sheets and must be passed over.
  const data = {
    switch: [{ '1': { qiceguang: '1', biaoti: '' }, '2': { biaoti: '旧' }, switchText: '' }],
  }
  const mode = { info: {}, extJson: { data: JSON.stringify(data) } } as unknown as CategoryDetail
  const [group] = JSON.parse(String(withHeads(mode, '红,小').extJson!.data)).switch
  expect([group['1'].biaoti, group['2'].biaoti]).toEqual(['红,小', '旧'])
  expect(withHeads({ info: {} } as CategoryDetail, '红')).toEqual({ info: {} })
})
