/*
 * Checks which place newerPlace offers: a later one in the same text, at another chapter or
 * paragraph than the phone's own.
 */
import { expect, test } from 'vitest'
import { newerPlace, type ReadingPlace } from './readingPlace'

const place = (phone: string, at: number, chapter = '1', paragraph = 3, text = 'book-1') =>
  ({ text, phone, chapter, title: '', paragraph, at }) satisfies ReadingPlace
const own = place('mine', 10)

// The own place is at 10, so 9 is too old; of 12 and 14 the later wins, hence 'c'.
test.each([
  ['nobody else has read', [own], undefined],
  ['another phone stopped before', [place('old', 9, '2')], undefined],
  ['another phone read on', [place('old', 9), place('b', 12, '2'), place('c', 14, '3')], 'c'],
  ['another phone stands at the same paragraph', [place('b', 12)], undefined],
  ['another text was read', [place('b', 12, '2', 0, 'book-12')], undefined],
])('%s', (_, places, phone) => {
  expect(newerPlace(places, 'book-1', 'mine', own)?.phone).toBe(phone)
})

// Without `own` the phone isn't filtered out and whatever is later than 0 counts.
test('a phone without a place of its own finds the latest, also its own former one', () => {
  expect(newerPlace([own], 'book-1', 'new')?.phone).toBe('mine')
  expect(newerPlace([own], 'book-1', 'mine')?.phone).toBe('mine')
})
