/*
 * Holds the diagrams' tables and pure functions against each other: layouts against slot lists,
 * text sizes against places, drawn words against typed ones, and stored text against what is read
 * from it. Where chance matters, the tests pass in their own number source, so each run gives the
 * same words. Shapes are built with `newShape` and filled with `typed` or `randSet`, as plain
 * values without a page.
 */
import { expect, it } from 'vitest'
import { fitText, hetuLayout, layouts, roomOf, ziweiLayout } from './diagramLayouts'
import { diagrams, newShape, palaceCounts, randSet, typed } from './diagrams'
import {
  hetuFields,
  newHetu,
  readHetu,
  type DiagramType,
  type HetuContent,
} from '@/documents/hetuContent'

const types = Object.keys(diagrams) as DiagramType[]
const words = { xu: ['忽然', '仍然', '也许'], shi: ['山', '灯', '桥'] }
/** The same numbers each time, spread over their range. */
const numbers = (step = 0.37) => {
  // With the usual step it yields 0.37, 0.74, 0.11 and so on: below 1 each time, as `Math.random`
  // does.
  let last = 0
  return () => (last = (last + step) % 1)
}

it('all places of a diagram lie inside it, one for each of its slots', () => {
  for (const type of types) {
    const { width, height, places } = layouts[type]
    // Slots and places are matched by index across two files, so adding a slot means adding a
    // place as well.
    expect(places).toHaveLength(diagrams[type].slots.length)
    for (const { x, y, ...place } of places)
      expect(x >= 0 && y >= 0 && x + place.width <= width && y + place.height <= height).toBe(true)
  }
})

it('a sentence in a narrow bar stands in lines that leave some room', () => {
  const bar = layouts.hetu.places[1]!
  // The bar is 40 wide and 250 high, the font 20. At 20 and 18 only one sign fits a line, and 15
  // lines are too high. At 16 two fit, which makes 8 lines of 19.2, about 154 of the 225 allowed.
  const size = fitText('想起夏天院子里的蝉鸣和井水西瓜', bar, layouts.hetu.font)
  expect(2 * size).toBeLessThan(bar.width * roomOf(bar))
})

it('boards are as wide as the window lets them be', () => {
  const { places, centre, marks } = ziweiLayout(367.5)
  // A palace is (367.5 - 50) / 4 = 79.375 wide, so the second column starts at 99.375, rounded
  // down to 99.
  expect([...new Set(places.map(({ x }) => x))]).toEqual([10, 99, 188, 278])
  expect(centre!.width).toBe(168.75)
  expect(marks!.map(({ text }) => text).join()).toBe('6,7,8,9,5,10,4,11,3,2,1,12')
  const [top, left] = hetuLayout(337.5).places
  expect([top!.x, top!.width, left!.y, left!.height]).toEqual([84.375, 168.75, 84.375, 168.75])
})

it('chance fills what nobody typed, again and again', () => {
  for (const type of types) {
    const shape = newShape(type, 'a')
    const own = { ...shape, data: shape.data.with(1, typed(shape.data[1]!, '我的')) }
    const once = randSet(own, words, numbers())!
    // Another step gives other numbers; with the same ones the second draw could equal the first
    // and prove nothing.
    const twice = randSet(once, words, numbers(0.71))!
    expect([once.data[1]!.text, twice.data[1]!.text]).toEqual(['我的', '我的'])
    expect(twice).not.toEqual(once)
    // Palaces of ziwei may get no word at all, so empty texts are right there.
    if (type !== 'ziwei') expect(once.data.every(({ text }) => text)).toBe(true)
  }
  // Place 8 of hetu is filled by 'xs': an empty word first, then a solid one, joined by a
  // full-width comma.
  const centre = randSet(newShape('hetu', 'a'), words, numbers())!.data[8]!.text.split('，')
  expect([words.xu.includes(centre[0]!), words.shi.includes(centre[1]!)]).toEqual([true, true])
  expect(randSet(newShape('hetu', 'a'), { xu: [], shi: [] })).toBeUndefined()
  // A source that stays at 0 asks for an empty palace each time; after three the count starts from
  // one.
  expect(palaceCounts(12, () => 0).filter((count) => !count)).toHaveLength(3)
})

it('short documents are read as they were stored, and new ones begin empty', () => {
  const begin = () => newHetu('guorizi')
  expect(readHetu(' ', begin).luoxuan).toHaveLength(9)
  // Even a text this short must count as stored, not be taken for a blank one and replaced by a
  // new beginning.
  const emptied = JSON.stringify({ title: '', shape: [], imagine: Array(9).fill('') })
  expect(emptied.length).toBeLessThan(100)
  expect(readHetu(emptied, begin).imagine.join('')).toBe('')
})

it('typed words can be found by their kind, and leave a label where it is', () => {
  const shape = newShape('beidou', 'a')
  const filled = (text: string): HetuContent => {
    // The first slot stays empty. That leaves three filled slots of each kind, 270 signs of 90
    // each, which is more than the 199 that are kept.
    const data = shape.data.map((slot, at) => typed(slot, at ? text : ''))
    return { ...newHetu('hetu'), shape: [{ ...shape, data }] }
  }
  const long = filled('字'.repeat(90))
  const { tags, video, status2 } = hetuFields(long, { tags: '', content: '' })
  expect([tags.length, video.length, status2]).toEqual([199, 199, 1])
  const content = JSON.stringify(long)
  // These tags are the ones that came from the stored content, so they follow the new words; a
  // label that differs from them stays.
  expect(hetuFields(filled('河'), { tags, content }).tags).toMatch(/^河\|/)
  expect(hetuFields(filled('河'), { tags: '工作', content }).tags).toBe('工作')
})
