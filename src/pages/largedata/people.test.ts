/*
 * Checks the text formats in which people, their days and searches are kept, mostly by tables of
 * cases: traits written into keywords and read back, groups placed in a comma text, and filters
 * turned into a query and into stored text.
 */
import { expect, test } from 'vitest'
import { formerPlace, recycleMark } from '@/records/recordActions'
import {
  chooseGroup,
  daysOf,
  emptyFilter,
  filterQuery,
  personKeywords,
  readFilter,
  readTraits,
  searchGroup,
  writeFilter,
} from './people'

test.each([
  { sex: '女', stage: '青年期（13-18岁）' },
  { sex: '', stage: '青年期（13-18岁）' },
  { sex: '', stage: '' },
])('traits come back, also out of the recycle bin: $sex $stage', (traits) => {
  const keywords = personKeywords('人群', traits)
  const mark = recycleMark({ descript: '一级', keywords, categoryId: 180969 })
  expect(formerPlace(mark)).toEqual({ descript: '一级', keywords, categoryId: 180969 })
  expect(readTraits(keywords)).toEqual(traits)
})

// Groups are compared as whole items: taking out 老师 leaves 大学老师 in place, although it contains the
// same characters.
test.each([
  ['', '职员', '', '职员，'],
  ['职员，', '老师', '职员', '老师，'],
  ['爱笑', '老师', '', '爱笑，老师，'],
  ['大学老师，老师，', '职员', '老师', '大学老师，职员，'],
  ['老师，', '老师', '', '老师，'],
])('"%s" and %s', (text, chosen, before, expected) => {
  expect(chooseGroup(text, chosen, before)).toBe(expected)
})

test.each([
  ['爱笑', '老师', '', '老师，'],
  ['职员，', '老师', '职员', '老师，'],
  ['爱笑，老师', '老师', '', '爱笑，老师，'],
])('a search for "%s" and then %s', (text, chosen, before, expected) => {
  expect(searchGroup(text, chosen, before)).toBe(expected)
})

test('days belong to one person, and the first record of a day is shown', () => {
  // Record 2 loses to record 1 on the same day, record 4 has no date, and record 3 belongs to
  // 12345678, which only the bar after the id tells apart from 1234567.
  const record = (id: number, title: string, keywords = '1234567|女|') => ({ id, title, keywords })
  const days = daysOf(1234567, [
    record(1, '2027-01-02我的一天'),
    record(2, '2027-01-02又一次'),
    record(3, '2027-01-03我的一天', '12345678|男|'),
    record(4, '我的一天'),
  ])
  expect([...days]).toEqual([['2027-01-02', 1]])
})

test.each([
  [{}, {}],
  [{ sex: '不限' }, {}],
  [{ sex: '男' }, { keywordsLike: '男|' }],
  [{ stage: stageOf() }, { keywordsLike: `|${stageOf()}` }],
  [
    { group: '职员，', name: '小思' },
    { tagsLike: '职员', income: '小思' },
  ],
  [
    { from: '2027-01-01', to: '2027-01-02' },
    { dateAddBegin: '2027-01-01', dateAddEnd: '2027-01-02' },
  ],
])('the search for %o', (given, query) => {
  const filter = { ...emptyFilter(), ...given }
  expect(filterQuery(filter)).toEqual(query)
  expect(readFilter(writeFilter(filter))).toEqual(filter)
})

/**
 * A function declaration is hoisted, so the table above can already call it.
 */
function stageOf() {
  return '学前期（4-8岁）'
}
