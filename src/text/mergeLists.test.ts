/*
 * Merges two edited copies of one list and checks the entries and their order. In the table each
 * letter is an entry, named by its JSON text; the last test names entries by id instead.
 */
import { expect, it } from 'vitest'
import { mergeLists } from './mergeLists'

// In the first row the walk through "abc" passes "b", the last old entry, so the place jumps
// behind "d" and "c" lands after it.
it.each([
  ['both write on', 'ab', 'abc', 'abd', 'abdc'],
  ['both begin', '', 'a', 'b', 'ba'],
  ['one takes out, one writes on', 'abc', 'ac', 'abcd', 'acd'],
  ['the other took out what stands here', 'abc', 'abcd', 'ac', 'acd'],
  ['one clears, what was new stays', 'abc', 'x', 'abcd', 'xd'],
  ['one moves, one adds', 'abc', 'cab', 'abdc', 'cabd'],
  ['the other moves, one adds', 'abc', 'axbc', 'cab', 'caxb'],
  ['what arrived without an answer comes once', 'ab', 'abcd', 'abc', 'abcd'],
  ['an end was put anew, and the other wrote on', 'ab', 'ac', 'abd', 'acd'],
  ['twins are two', 'aa', 'aaa', 'aab', 'aaba'],
])('%s', (_, before, mine, theirs, merged) => {
  expect(mergeLists([...before], [...mine], [...theirs]).join('')).toBe(merged)
})

it('an entry that one of them changed is changed', () => {
  const list = (a: string, b: string) => [
    { id: 1, text: a },
    { id: 2, text: b },
  ]
  // Each side changed a different id, so each entry is taken from whoever changed it.
  const merged = mergeLists(
    list('一', '二'),
    list('一', '贰'),
    list('壹', '二'),
    ({ id }) => `${id}`,
  )
  expect(merged).toEqual(list('壹', '贰'))
})
