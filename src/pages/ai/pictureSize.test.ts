/*
 * Checks the size of each shape at each level against a written table.
 */
import { expect, test } from 'vitest'
import { levels, pictureSize, shapes } from './pictureSize'

test('sizes keep the shape and the number of pixels, in whole blocks', () => {
  const sizes = shapes.map(({ ratio }) =>
    levels.map(({ pixels }) => Object.values(pictureSize(ratio, pixels)).join('×')),
  )
  // One row per shape, one column per level. Each side is a multiple of 16: 1216 is 76 × 16.
  expect(sizes).toEqual([
    ['1216×864', '2416×1728', '3408×2432'],
    ['1024×1024', '2048×2048', '2880×2880'],
    ['880×1184', '1776×2368', '2496×3328'],
    ['1184×880', '2368×1776', '3328×2496'],
    ['768×1360', '1536×2736', '2160×3840'],
    ['1360×768', '2736×1536', '3840×2160'],
  ])
})
