/*
 * Checks both placement functions with tables of cases, each giving a window, a position and the
 * result worked out from rows 38 px high. At 390 px `phone` counts as narrow, `wide` at 1200 px
 * doesn't, and that decides which rule for the sides applies.
 */
import { describe, expect, it } from 'vitest'
import { placeMenu, placeSubMenu } from './menuPlace'

const phone = { width: 390, height: 800 }
const wide = { width: 1200, height: 800 }

describe('context menu', () => {
  it.each([
    ['at the touch', wide, { x: 300, y: 200 }, false, { x: 300, y: 200 }],
    [
      'pulled in from the right and the bottom',
      wide,
      { x: 1190, y: 790 },
      false,
      { x: 995, y: 610 },
    ],
    ['on a phone beside the middle, left', phone, { x: 50, y: 100 }, true, { x: 5, y: 100 }],
    ['on a phone beside the middle, right', phone, { x: 300, y: 100 }, true, { x: 195, y: 100 }],
    [
      'on a phone without sub-menus at the touch',
      phone,
      { x: 50, y: 100 },
      false,
      { x: 50, y: 100 },
    ],
    [
      'never above a low window',
      { width: 390, height: 100 },
      { x: 5, y: 90 },
      false,
      { x: 5, y: 0 },
    ],
  ])('opens %s', (_, window, point, hasChildren, place) => {
    // Four rows keep five row heights free, so the lowest y is 800 - 5 * 38 = 610; the furthest x
    // is 1200 - 205 = 995. With children on the phone, x is 195 - 190 = 5 or 195.
    expect(placeMenu(window, 4, point, hasChildren)).toEqual(place)
  })

  it.each([
    [
      'beside its row',
      wide,
      { x: 100, y: 100 },
      2,
      3,
      { side: 'right', offset: 0, maxHeight: 114 },
    ],
    [
      'to the left at the right edge',
      wide,
      { x: 900, y: 0 },
      0,
      3,
      { side: 'left', offset: 0, maxHeight: 114 },
    ],
    [
      'shifted up near the bottom',
      wide,
      { x: 0, y: 700 },
      1,
      4,
      { side: 'right', offset: -162, maxHeight: 152 },
    ],
    [
      'never above the window',
      wide,
      { x: 0, y: 700 },
      0,
      30,
      { side: 'right', offset: -690, maxHeight: 780 },
    ],
    [
      'on the free half of a phone',
      phone,
      { x: 195, y: 0 },
      0,
      2,
      { side: 'left', offset: 0, maxHeight: 76 },
    ],
  ])('opens a sub-menu %s', (_, window, menu, index, count, place) => {
    // Row 1 of a menu at 700 starts at 738 and leaves 62 px for 152, hence -152 - 10 = -162.
    // Thirty rows stop at 10 - 700 = -690, which is 10 px below the top edge.
    expect(placeSubMenu(window, menu, index, count)).toEqual(place)
  })
})
