/*
 * Pins how a page address is rewritten for sharing: which parameters fall away, and how a copy's
 * name replaces the id.
 */
import { expect, it } from 'vitest'
import { copyAddress, sharedPath } from './shareLink'

// `groupKey` is written first, so an address's own key replaces the value but stays in front.
it.each([
  ['/pages/think/project?id=5&title=旧名&cateId=7', '', '/pages/think/project?id=5&cateId=7'],
  ['/pages/think/project?Title=a%26b&id=5', 'k1', '/pages/think/project?groupKey=k1&id=5'],
  ['/pages/think/tuopu?id=x&token=secret', '', '/pages/think/tuopu?id=x'],
  ['/pages/think/tuopu?id=x&binned=1', '', '/pages/think/tuopu?id=x'],
  // A link that somebody else shared keeps the key it came with.
  ['/pages/think/project?id=5＆groupKey=theirs', 'k1', '/pages/think/project?groupKey=theirs&id=5'],
])('%s is shared as %s %s', (address, key, shared) => {
  expect(sharedPath(address, key)).toBe(shared)
})

it('leads to a copy of a private document', () => {
  expect(copyAddress('/pages/think/zuhe?id=5&cateId=7', '5-x')).toBe(
    '/pages/think/zuhe?tempid=5-x&cateId=7',
  )
})
