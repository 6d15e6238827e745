/*
 * Measures the text boxes of petals against the ring they lie in, then the letter size that texts
 * get in a box, and last how far a circle must grow for a long text.
 */
import { expect, test } from 'vitest'
import { fitCell, fitText, petalsOf, wideEnough, type Box } from './petals'

const overlap = (one: Box, other: Box) =>
  one.left < other.left + other.width &&
  other.left < one.left + one.width &&
  one.top < other.top + other.height &&
  other.top < one.top + one.height

test.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 14])(
  'the texts of %i petals stay on the circle, beside its centre and apart',
  (count) => {
    const boxes = petalsOf(count).map(({ box }) => box)
    expect(boxes).toHaveLength(count)
    for (const [at, { top, left, height, width }] of boxes.entries()) {
      const far = Math.hypot(
        Math.max(50 - left, left + width - 50),
        Math.max(50 - top, top + height - 50),
      )
      // An axis counts as zero where the box reaches across the centre on it.
      const near = Math.hypot(
        Math.max(left - 50, 0, 50 - left - width),
        Math.max(top - 50, 0, 50 - top - height),
      )
      expect(far).toBeLessThan(49)
      expect(near).toBeGreaterThan(13)
      // Past ten petals the boxes have one fixed size, whatever the count, so they are not held to
      // stay apart.
      if (count <= 10)
        expect(boxes.slice(at + 1).some((box) => overlap(boxes[at]!, box))).toBe(false)
    }
  },
)

test('letters get smaller before lines are left out', () => {
  const box = { top: 0, left: 0, height: 20, width: 20 } // 70 px each way
  const fit = (html: string, letter = 14) => fitText(html, box, 350, letter)
  expect(fit('先睡够')).toEqual({ size: 14, lines: 3, isWhole: true })
  expect(fit('先睡够', 22)).toMatchObject({ size: 22, isWhole: true })
  expect(fit('把每天晚上最后一个小时留给自己', 22)).toMatchObject({ size: 14, isWhole: true })
  // At 16 px a line has room for 4 letters, but the comma makes only 3 count: 11 letters then need
  // 4 lines, and 3 fit.
  expect(fit('想一想，再想一想，再说', 18)).toMatchObject({ size: 14 }) // no line begins with a comma
  expect(fit('把每天晚上最后一个小时留给自己')).toMatchObject({ size: 14, isWhole: true })
  expect(fit('<p>一件</p><p>两件</p><p>三件</p><p>四件</p>')).toMatchObject({ size: 12 })
  expect(fit('买菜'.repeat(40))).toMatchObject({ size: 11, isWhole: false })
})

test('a picture of circles holds long texts to their end', () => {
  const [petal] = petalsOf(3)
  const long = { cell: { html: '每天早上倒牛奶'.repeat(60), link: '/pages/x' }, box: petal!.box }
  expect(fitCell(long, 600).isWhole).toBe(false)
  // The circle grows by 100 px at a time from 600 until the text fits.
  const width = wideEnough([long], 600)
  expect(width).toBeLessThan(1500)
  expect(fitCell(long, width).isWhole).toBe(true)
})
