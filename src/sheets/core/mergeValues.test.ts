/*
 * Pins how two edits of one stored value are joined, as tables of the value before, mine, theirs
 * and the expected result. The first cases pass no sent texts. The later ones add texts that left
 * without an answer, which can change the source that both sides are compared with.
 */
import { expect, it } from 'vitest'
import { mergeValues } from './mergeValues'

it.each<[string, unknown, unknown, unknown, unknown]>([
  [
    'one side changed',
    { a: '1', b: '' },
    { a: '1', b: '二' },
    { a: '1', b: '' },
    { a: '1', b: '二' },
  ],
  ['both, in other places', ['', '', ''], ['甲', '', ''], ['', '', '乙'], ['甲', '', '乙']],
  ['both in one text', '', '猫', '狗', '狗 猫'],
  ['one text grew from the other', '猫', '猫和狗', '猫和', '猫和狗'],
  ['both went on from one text', '猫', '猫和狗', '猫和鱼', '猫和鱼和狗'],
  ['a key that is new on both sides', {}, { a: 1 }, { b: 2 }, { b: 2, a: 1 }],
  ['a key that one side took out', { a: 1, b: 2 }, { b: 2 }, { a: 1, b: 3 }, { b: 3 }],
])('%s', (_, before, mine, theirs, merged) => {
  expect(mergeValues(before, mine, theirs)).toEqual(merged)
})

it('entries come and go on both sides, and words in those that stay are joined', () => {
  const entry = (k: string, ...data: string[]) => ({ k, data })
  const before = [entry('a', '', ''), entry('b', '')]
  const mine = [entry('a', '山', ''), entry('b', ''), entry('c', '水')]
  // Theirs lacks 'b', which mine left as it was, so it goes; 'c' is new in mine and stays.
  const theirs = [entry('a', '', '灯')]
  expect(mergeValues(before, mine, theirs)).toEqual([entry('a', '山', '灯'), entry('c', '水')])
})

it.each([
  ['the other phone went on from it', '山', '山水', '山灯', '山水灯'],
  ['it never arrived', '山', '山水', '灯', '灯 山水'],
  ['it never arrived, and theirs is like it', '去爬山', '去爬山', '去公园', '去公园 去爬山'],
  ['it was taken back here', '山', '', '山', ''],
])('a text whose answer was lost: %s', (_, sent, mine, theirs, merged) => {
  expect(mergeValues({ a: [''] }, { a: [mine] }, { a: [theirs] }, [{ a: [sent] }])).toEqual({
    a: [merged],
  })
})

it('of several texts whose answers were lost, an earlier one may have arrived', () => {
  const sent = [{ a: ['山'] }, { a: ['山水'] }]
  // Theirs equals the first sent value, so mine is returned whole.
  expect(mergeValues({ a: [''] }, { a: ['山水'] }, { a: ['山'] }, sent)).toEqual({ a: ['山水'] })
  // '山灯' holds '山' but not '山水', so the earlier text is the source, and '水' and '灯' both count as
  // added.
  expect(mergeValues({ a: [''] }, { a: ['山水'] }, { a: ['山灯'] }, sent)).toEqual({
    a: ['山水灯'],
  })
})
