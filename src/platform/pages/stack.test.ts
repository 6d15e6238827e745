/*
 * Checks the functions that make one page stack out of another, with plain entries and no browser.
 * They return new stacks and leave the given one alone, so the cases can all branch off the same
 * `start`. Results are compared by id, which tells two pages of one route apart.
 */
import { describe, expect, it } from 'vitest'
import {
  alivePages,
  emptyStack,
  makeEntry,
  opened,
  redirected,
  relaunched,
  restored,
  tabSwitched,
  wentBack,
  type PageStack,
} from './stack'

/**
 * Entry paths have lost their leading slash: `/tab/home` is tested as `tab/home`.
 */
const isTab = (path: string) => path.startsWith('tab')
const entry = (id: number, address: string) => makeEntry(id, address)
const ids = ({ pages }: PageStack) => pages.map(({ id }) => id)

// Home, a document, and another document of the same route.
const start = opened(
  opened(relaunched(entry(1, '/tab/home'), true), entry(2, '/doc?id=a')),
  entry(3, '/doc?id=b'),
)

describe('page stack', () => {
  it.each<[string, PageStack, number[], number[]]>([
    ['two pages of one route are two pages', start, [1, 2, 3], [1, 2, 3]],
    ['back', wentBack(start, 1), [1, 2], [1, 2]],
    ['back by too many stops at the first page', wentBack(start, 9), [1], [1]],
    ['back by nothing or less stays', wentBack(start, -1), [1, 2, 3], [1, 2, 3]],
    ['redirect replaces the front', redirected(start, entry(4, '/x')), [1, 2, 4], [1, 2, 4]],
    ['another tab keeps the first', tabSwitched(start, entry(4, '/tab/my')), [4], [1, 4]],
    [
      'a tab opened before comes back as it was',
      tabSwitched(tabSwitched(start, entry(4, '/tab/my')), entry(5, '/tab/home')),
      [1],
      [1, 4],
    ],
    ['relaunch closes kept tabs too', relaunched(entry(4, '/x'), false), [4], [4]],
  ])('%s', (_, stack, pages, alive) => {
    expect(ids(stack)).toEqual(pages)
    // Kept tabs come first, then open pages that aren't among them: after the switch to tab 4,
    // page 1 lives on though only 4 is open.
    expect(alivePages(stack).map(({ id }) => id)).toEqual(alive)
  })

  it('keeps living pages and builds the others when the browser travels', () => {
    const shorter = wentBack(start, 1)
    const again = restored(shorter, start.pages, isTab)
    expect(ids(again)).toEqual([1, 2, 3])
    // Page 2 is still alive in `shorter`, so the very same object must return; page 3 is built
    // again from its address.
    expect(again.pages[1]).toBe(start.pages[1])
    expect(again.pages[2]!.query).toEqual({ id: 'b' })

    const reloaded = restored(emptyStack, start.pages, isTab)
    expect(ids(reloaded)).toEqual([1, 2, 3])
    expect(reloaded.tabs.map(({ id }) => id)).toEqual([1])
  })
})
