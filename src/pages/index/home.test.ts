/*
 * Pins down edge cases of the home page: the moment at which an advertisement wears out, the
 * address that is left of its link, and which tiles count as special.
 */
import { describe, expect, it } from 'vitest'
import { adTarget, pickAd } from './advertisement'
import { isSpecial, toolOf } from './homeGrid'

const DAY = 86_400_000

describe('the advertisement', () => {
  const shown = (days: string, ago: number) => [{ id: 1, stamp: 100 * DAY - ago, days }]

  // With 3 days, an age of 2 * DAY - 1 truncates to 1, and 1 + 1 is still below 3; one millisecond
  // more gives 3, which is worn out.
  it.each([
    ['1', 0, false],
    ['3', 2 * DAY - 1, true],
    ['3', 2 * DAY, false],
    ['', 90 * DAY, true],
  ])('with %s days, %d ms after its first showing', (days, ago, isPicked) => {
    // 0.99 times a list of one truncates to index 0; when no ad is left, that index gives
    // undefined.
    const ad = pickAd([{ id: 1 }], shown(days, ago), 100 * DAY, () => 0.99)
    expect(!!ad).toBe(isPicked)
  })

  it.each([
    ['/files/a.png', { picture: '/files/a.png' }],
    [
      'https://own/pages/help/detail?id%3D1＆cateId%3D0',
      { address: '/pages/help/detail?id=1&cateId=0' },
    ],
    ['https://elsewhere/x', { address: 'https://elsewhere/x' }],
  ])('leads from %s', (income, target) => {
    expect(adTarget(income, 'https://own')).toEqual(target)
  })
})

it('keeps a tile as a tool, a page as a link; special tiles not at all', () => {
  const item = { title: '日程', type: 'page', modeId: 7, path: '/pages/a/b' }
  expect(toolOf(item)).toEqual({
    title: '日程',
    type: 'link',
    subMain: '',
    modeId: '7',
    cateId: '',
    key: '',
    link: '/pages/a/b',
  })
  expect([item, { title: '日程' }, { title: '全工具', modeId: 7 }].map(isSpecial)).toEqual([
    false,
    true,
    true,
  ])
})
