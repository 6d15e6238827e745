/*
 * Checks the two promises of useSearch that depend on timing and failure: a late answer never
 * replaces a newer one, and a failed search isn't shown as an empty one.
 */
import { expect, it, vi } from 'vitest'
import { searches, type Found } from './searches'
import { useSearch } from './useSearch'

const found = (title: string): Found[] => [{ key: title, title, note: '', open: () => {} }]

it('shows what the last search found, though an earlier one answers later', async () => {
  const { search, list, searchDone } = useSearch()
  // Filled with the resolver of the first promise, so the test decides when the first search is
  // answered.
  let answerFirst: (rows: Found[]) => void = () => {}
  vi.spyOn(searches, '工具')
    .mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
    .mockResolvedValueOnce(found('second'))
  const first = search('first')
  await search('second')
  // The first answer arrives after the second search is finished, and must be dropped.
  answerFirst(found('first'))
  await first
  expect(list.value).toMatchObject([{ title: 'second' }])
  expect(searchDone.value).toBe(true)
})

it('never says that nothing was found when nobody answered', async () => {
  const { search, searchDone, failed } = useSearch()
  vi.spyOn(searches, '工具').mockRejectedValueOnce(new Error('refused'))
  await search('anything')
  expect([searchDone.value, failed.value]).toEqual([false, true])
})
