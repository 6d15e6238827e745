/*
 * Checks the size and place that `promoBox` gives a picture twice as wide as high.
 */
import { expect, it } from 'vitest'
import { promoBox } from './promoBox'

// On the phone, 390 - 80 = 310 is raised to 700, and left, (390 - 700) / 2 = -155, to 20.
it.each([
  ['fits', { width: 800, height: 600 }, { width: 720, height: 360, left: 40, top: 120 }],
  [
    'is bound by the height',
    { width: 2000, height: 500 },
    { width: 840, height: 420, left: 580, top: 40 },
  ],
  [
    'is larger than a phone',
    { width: 390, height: 844 },
    { width: 700, height: 350, left: 20, top: 247 },
  ],
])('a picture %s', (_, window, box) => {
  expect(promoBox(window, { width: 300, height: 150 })).toEqual(box)
})
