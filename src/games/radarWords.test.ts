/*
 * Checks how radar words get their numbers and how the edits of two phones are merged. Lists are
 * built with `numbered`, then handed to `mergedWords` as what was known, what was edited here and
 * what is stored.
 */
import { expect, test } from 'vitest'
import { mergedWords, numbered } from './radarWords'

test('new words are numbered after the old ones, emptied ones go', () => {
  const old = numbered([
    { title: '工作', weiduId: 1 },
    { title: ' ' },
    { title: '家', weiduId: 20 },
  ])
  expect(old.map(({ weiduId }) => weiduId)).toEqual([1, 20])
  // The highest number is 20, so counting goes on from 20 + 12 = 32, and the first new word gets
  // 33.
  const more = numbered([...old, { title: '钱' }, { title: '身体' }])
  expect(more.map(({ weiduId }) => weiduId)).toEqual([1, 20, 33, 34])
  const first = numbered([{ title: '工作', weiduId: 1 }, { title: '家' }, { title: '钱' }])
  expect(first.map(({ weiduId }) => weiduId)).toEqual([1, 14, 15])
})

test("another phone's word and chain survive an edit", () => {
  const known = numbered([{ title: '工作' }, { title: '家' }])
  const stored = [{ ...known[0]!, id: 77 }, known[1]!, ...numbered([{ title: '钱', weiduId: 40 }])]
  // Leaving out 家 deletes it, while 钱, unknown here, must stay.
  const mine = [{ ...known[0]!, title: '上班' }]
  expect(mergedWords(known, mine, stored).map(({ title, id }) => [title, id])).toEqual([
    ['上班', 77],
    ['钱', 0],
  ])
})

test.each([0, 1])(
  'words that two phones add at once all stay, and come once (%i before)',
  (count) => {
    const known = numbered([{ title: '工作' }]).slice(0, count)
    const theirs = numbered([...known, { title: '钱' }]).map((word) => ({ ...word, id: 77 }))
    const mine = numbered([...known, { title: '家' }, { title: '身体' }])
    // With none before, 家 and 钱 both got 13; the highest number is 14, so 家 moves to 13 + 14 = 27.
    const merged = mergedWords(known, mine, theirs)
    expect(merged.slice(count).map(({ title, id }) => [title, id])).toEqual([
      ['钱', 77],
      ['家', 0],
      ['身体', 0],
    ])
    expect(new Set(merged.map(({ weiduId }) => weiduId)).size).toBe(merged.length)
    expect(mergedWords(known, theirs, theirs)).toEqual(theirs)
  },
)
