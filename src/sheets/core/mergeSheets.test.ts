/*
 * Checks that words sent without an answer are not doubled when they did arrive, that a chance
 * match is not taken for an arrival, and that plain compositions survive the way through HTML and
 * back.
 */
import { expect, it } from 'vitest'
import { joinPlain, joinWords } from './mergeSheets'

// Of what was sent the last text arrived without an answer, and another phone went on from there.
it.each([
  [
    'between its words',
    '<p>甲10</p><p>乙099丙061</p>',
    ['<p>甲108</p><p>乙099甲112甲113丙061</p>'],
    '<p>甲108</p><p>乙099乙107乙111甲112甲113丙061</p>',
  ],
  [
    'before and behind them',
    '<p>丙011</p>',
    ['<p>丙011</p><p>甲013，</p>', '<p>丙011</p><p>甲013，甲023，</p>'],
    '<p>丙011丙014丙024丙025</p><p>甲013，甲023，丙026，</p>',
  ],
  [
    'with a space for its tab',
    '<p>甲003\t</p><p>乙005，</p>',
    ['<p>甲003 </p><p>乙005，乙010\t</p>'],
    '<p>甲003 </p><p>乙005，乙010 甲008；甲012，</p>',
  ],
  [
    'into several lines, and before and behind them',
    '<p>早上，</p><p>晚上，</p>',
    ['<p>早上，写信；</p><p>晚上，去看老师，早睡</p>'],
    '<p>早上，写信；</p><p>晚上，吃面，去看老师，早睡，晚安</p><p>明天</p>',
  ],
])('words that arrived stand once where another phone wrote %s', (_, before, sent, theirs) => {
  // Mine is the last text sent, so it has nothing new to add and theirs must come back unchanged.
  expect(joinWords(before, theirs, sent.at(-1)!, sent)).toBe(theirs)
})

it('a half-typed number that stands in another one by chance did not arrive', () => {
  // 甲00 is found in 甲003, but a digit follows it there, so `before` stays the source and 甲005 is
  // still added.
  const before = '<p>甲003；</p>'
  const sent = ['<p>甲003；甲00</p>']
  expect(joinWords(before, '<p>乙甲003；</p>', '<p>甲003；甲005</p>', sent)).toBe(
    '<p>乙甲003；甲005</p>',
  )
})

// Columns: before, theirs, mine, joined.
it.each([
  ['', '团圆', '开场白', '团圆\n开场白'],
  ['妈妈在切菜。', '妈妈在切菜。爸爸进来。', '开场：妈妈在切菜。', '开场：妈妈在切菜。爸爸进来。'],
  ['一\n\n3 < 5 & 7', '零\n一\n\n3 < 5 & 7', '一\n\n3 < 5 & 7\n\n完', '零\n一\n\n3 < 5 & 7\n\n完'],
])('a composition written on two phones stays plain words', (before, theirs, mine, both) => {
  expect(joinPlain(before, theirs, mine)).toBe(both)
})
