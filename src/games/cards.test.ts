import { expect, test } from 'vitest'
import type { CategoryDetail } from '@/backend/operations'
import { mixAndMatch, withDrawn, withHeads } from './cards'

test.each([
  ['小', 0, '红,小,天,,'],
  ['小', 0.99, '黄,小,地,,'],
  ['海', 0, '红,大,天,,'],
  ['', 0, '红,大,天,,'],
])('the theme "%s" stands among words of the other groups', (theme, chance, words) =>
  expect(mixAndMatch('红,黄;大,小;;天,地', theme, () => chance)).toBe(words),
)

test('a card that another phone has drawn stays', () => {
  const card = (id?: number) => ({ cateId: 1, pic: String(id), title: '', id })
  const stored = [card(), card(5)]
  expect(withDrawn(stored, 0, card(7))).toEqual([card(7), card(5)])
  expect(withDrawn(stored, 1, card(7))).toEqual(stored)
})

test('only sheets that wait for words get them as heads', () => {
  const data = {
    switch: [{ '1': { qiceguang: '1', biaoti: '' }, '2': { biaoti: '旧' }, switchText: '' }],
  }
  const mode = { info: {}, extJson: { data: JSON.stringify(data) } } as unknown as CategoryDetail
  const [group] = JSON.parse(String(withHeads(mode, '红,小').extJson!.data)).switch
  expect([group['1'].biaoti, group['2'].biaoti]).toEqual(['红,小', '旧'])
  expect(withHeads({ info: {} } as CategoryDetail, '红')).toEqual({ info: {} })
})
