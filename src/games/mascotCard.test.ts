/*
 * Checks how a mascot's words are stored, how an answer is split into points, and how the card is
 * sized and its front written.
 */
import { expect, test } from 'vitest'
import { cardSize, drawMascotCard, readPoints, readWords, writeWords } from './mascotCard'

test('a meaning that was typed before the name is still there', () => {
  const words = { name: '', meaning: '慢慢来||也很好' }
  expect(readWords(writeWords(words))).toEqual(words)
  expect(readWords('')).toEqual({ name: '', meaning: '' })
})

test('three points are found however the AI sets its lines', () => {
  const answer =
    '## 一、稳\n它不急。\n\n**二、暖**\n它记得\n每个人。\n\n三、远\n它看得远。\n\n多出来的一点'
  // The fourth part is cut off, and lines within a part are joined without a blank.
  expect(readPoints(answer)).toEqual([
    { title: '一、稳', text: '它不急。' },
    { title: '二、暖', text: '它记得每个人。' },
    { title: '三、远', text: '它看得远。' },
  ])
  expect(readPoints('只有一行')).toEqual([{ title: '只有一行', text: '' }])
})

test('a card is upright in any window', () => {
  // A window wider than high counts as 9:16, and 1299 / (9 / 16) rounds to 2309.
  expect(cardSize({ width: 1600, height: 900 })).toEqual({ width: 1299, height: 2309 })
  expect(cardSize({ width: 390, height: 844 }).height).toBeGreaterThan(2800)
})

test('the front has room for all of what the mascot stands for', () => {
  const meaning = '走慢一点也会到。'.repeat(5)
  const rows: string[] = []
  const pen = {
    font: '',
    // Each character is as wide as the font size, so at 54 px a row of 1139 px holds 21 and the 40
    // characters need more than one.
    measureText: (text: string) => ({ width: text.length * Number(/(\d+)px/.exec(pen.font)![1]) }),
    fillText: (text: string) => rows.push(text),
  }
  // Whatever the pen lacks reads as a function that does nothing; assignments still reach it, so
  // measureText sees the current font.
  const others = { get: (own: object, name: string) => Reflect.get(own, name) ?? (() => {}) }
  const canvas = { width: 1299, height: 2309, getContext: () => new Proxy(pen, others) }
  const picture = { naturalWidth: 9, naturalHeight: 16 } as HTMLImageElement
  drawMascotCard(canvas as unknown as HTMLCanvasElement, picture, { name: '龟', meaning })
  expect(rows.join('')).toBe(`龟${meaning}`)
})
