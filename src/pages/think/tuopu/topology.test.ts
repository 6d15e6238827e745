/*
 * Checks `addressOf` against a table of partial items, each completed with a key and an empty
 * title, and then against two cases that don't begin with the app's own domain.
 */
import { expect, test } from 'vitest'
import { globalData } from '@/settings/globalData'
import { addressOf, type Item, type Step } from './topology'

test('the link of an item leads to what a tap on it opens', () => {
  // Its kind is the fallback for items that name none, so the first case leads to the project
  // page.
  const step: Step = { nodeKey: 's', title: '', moduletype: 'project' }
  const cases: [Partial<Item>, string][] = [
    [{ id: 7 }, '/pages/think/project?id=7'],
    [{ id: 7, moduletype: 'zuhe1' }, '/pages/think/zuhe?id=7'],
    [
      { id: 7, moduletype: 'article', cateId: 3, subMain: 'health' },
      '/pages/help/detail?id=7&cateId=3&subMain=health',
    ],
    [{ modetype: 1207102 }, '/pages/game/scene/drawbody'],
    [{ type: 'link', link: '/pages/game/index?name=relax' }, '/pages/game/index?name=relax'],
  ]
  for (const [item, path] of cases)
    expect(addressOf(step, { nodeKey: 'i', title: '', ...item })).toBe(globalData.h5Domain + path)
  const outside: Item = { nodeKey: 'i', title: '', type: 'link', link: 'https://example.com/a' }
  expect(addressOf(step, outside)).toBe('https://example.com/a')
  // An id of 0 means no document yet, hence no address.
  expect(addressOf(step, { nodeKey: 'i', title: '', id: 0 })).toBe('')
})
